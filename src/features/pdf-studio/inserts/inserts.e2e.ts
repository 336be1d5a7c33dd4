/*
 * Drives the editor in a browser through the whole life of an insert: tables, equations, frames
 * and saved blocks are placed, edited, undone and, for a table, saved. Each test goes through the
 * toolbar and keyboard, then checks the records that the app holds, the status line or the saved
 * PDF. The steps within a test build on each other, so the coordinates of a later click depend on
 * the sizes and places asserted before it. Assertions on records poll where the insert may still
 * be waiting for its fonts.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';
import { checkPdf, colourAt, renderPage } from '../fixtures/readers';

/**
 * The records of the first page, whichever page is shown; an empty list while that page has none.
 */
const recordsOf = (page: Page) => page.evaluate(() => window.QE.E.ann[0] ?? []);
/**
 * Finds cells on the page and in Table Studio alike, since both use the same fields. A locator
 * must match one element, so an assertion fails if both editors show that cell at once.
 */
const cellOf = (page: Page, row: number, col: number) => page.locator(`[data-r="${row}"][data-c="${col}"]`);

test('a table is typed into on the page, undone, resized and saved as it stands', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await app.press('#eInsertTableBtn');
  await page.keyboard.type('Bore');
  // A click beside the modal keeps it, and the caret; Escape leaves the cell, not the modal.
  await page.mouse.click(4, 300);
  await expect(cellOf(page, 1, 0)).toBeFocused();
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => document.fonts.check('1em "STIX Two Math"', 'Ω'));
  await page.click('#tbl-insert-btn');
  await expect(page.locator('#qv-inline-table-box')).toBeVisible();
  // The editor on the page opens with the cell's text selected, so typing "Shaft" next replaces
  // "Bore" instead of adding to it.
  await expect(cellOf(page, 1, 0)).toBeFocused();
  expect(await recordsOf(page)).toMatchObject([{ x: 54, y: 90, w: 444, h: 116 }]);

  await page.keyboard.type('Shaft');
  await page.click('#qv-inline-tbl-ok');
  await expect(studio.status).toHaveText('Updated 4×4 table on PDF page — click any cell anytime to edit.');
  await app.press('#eUndo');
  await expect(studio.status).toHaveText('Undone: Edit table cells');

  // This lands in the last cell: 190 is 100 below the table's top, in the fourth row of 28. Tab
  // there adds a fifth row and goes to its first cell, which Escape then gives up.
  await studio.click({ x: 450, y: 190 });
  await expect(cellOf(page, 1, 0)).toHaveValue('Bore');
  await page.keyboard.press('Tab');
  await expect(cellOf(page, 4, 0)).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(studio.status).toHaveText('Cancelled table edit.');

  // Pulls the lower right corner 222 points to the left, which halves a width of 444. The columns
  // come to 4 × 55 = 220, and the margin around the grid, which is not scaled, adds 4 to make 224.
  await studio.drag({ x: 502, y: 210 }, { x: 280, y: 210 });
  expect(await recordsOf(page)).toMatchObject([
    { w: 224, h: 116, tableSpec: { rows: 4, colWidths: [55, 55, 55, 55] } },
  ]);

  // Row 1, column 0. The new column goes in at its right and takes the focus, so "H7" is typed
  // into column 1 and has to be there still when Table Studio takes over. Deleting a column there
  // brings the five back to four.
  await studio.click({ x: 80, y: 130 });
  await page.click('[data-tbl-act=add-col]');
  await page.keyboard.type('H7');
  await page.click('[data-tbl-act=studio]');
  await expect(cellOf(page, 1, 1)).toHaveValue('H7');
  await page.click('#tbl-del-col');
  await page.click('#tbl-insert-btn');
  await expect(studio.status).toContainText('Updated 4×4 table');

  // Moved by its bar, and saved with the editor still open.
  await studio.click({ x: 80, y: 130 });
  await page.fill('#qv-inline-tbl-hdr-col', '#ff0000');
  await page.getByText('Table (4×4)').hover();
  await page.mouse.down();
  await studio.hover({ x: 300, y: 400 });
  await page.mouse.up();
  // The zeros give x and y a number even when nothing is selected, as spreading null adds nothing.
  const { x, y } = await page.evaluate(() => ({ x: 0, y: 0, ...window.QE.E.sel }));
  // The bar stands above the table, so a bar dropped at 400 leaves the table's top lower than
  // that.
  expect(y).toBeGreaterThan(400);
  const { path } = await studio.saveAs();
  checkPdf(path);
  // A point 20 across and 6 down from the corner is inside the header row. Pure red gives 255 − 0,
  // which shows that the colour not yet committed reached the file.
  const [red, , blue] = colourAt(renderPage(path, 1), Math.round(x + 20), Math.round(y + 6));
  expect(red - blue).toBeGreaterThan(240);
  // The move became an undo step when the drag began and the cell edit only on commit, so they
  // come back in reverse order.
  for (const step of ['Edit table cells', 'Move table']) {
    await app.pressKeys('Control+z');
    await expect(studio.status).toHaveText(`Undone: ${step}`);
  }
  expect(await recordsOf(page)).toMatchObject([{ x: 54, y: 90 }]);
});

test('an equation keeps the text being typed, and is edited again in one undo step', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('text');
  await studio.click({ x: 200, y: 300 });
  await page.keyboard.type('Area ');
  await page.keyboard.press('Alt+=');
  await page.fill('#eq-tex-input', String.raw`\pi r^2`);
  await page.click('#eq-insert-text-btn');
  await page.click('#qv-inline-eq-btn');
  await page.fill('#eq-tex-input', '+b');
  // With the caret moved in front of "+b", the fraction button puts its TeX first.
  await page.keyboard.press('Home');
  await page.getByRole('button', { name: 'a/b Fraction' }).click();
  await page.click('#eq-insert-2d-btn');
  // The first equation joins the text being typed as plain characters; the second becomes a record
  // of its own.
  const placed = [{ text: 'Area π r²' }, { equation: String.raw`\frac{a}{b}+b` }];
  await expect.poll(() => recordsOf(page)).toMatchObject(placed);

  await studio.chooseTool('select');
  await studio.click({ x: 220, y: 335 }, { clickCount: 2 });
  await page.selectOption('#eq-preset-sel', { label: 'Maxwell–Faraday Equation' });
  await page.getByRole('button', { name: '✓ Update 2D Equation on Page' }).click();
  await expect.poll(() => recordsOf(page)).toMatchObject([{}, { equation: expect.stringContaining('∇ × E') }]);
  await app.press('#eUndo');
  await expect.poll(() => recordsOf(page)).toMatchObject(placed);
});

test('a frame that waits for its fonts is placed on the page that was shown', async ({ app, page }) => {
  await new PdfStudio(app).open(await numberedPdf('plan.pdf', 2));
  // Keeps the fonts on their way until the test says so. The listener is added at once, not when a
  // font is asked for, so the event cannot be missed.
  await page.evaluate(() => {
    const arrived = new Promise((resolve) => addEventListener('arrived', resolve, { once: true }));
    document.fonts.check = () => false;
    document.fonts.load = () => arrived.then(() => []);
  });
  await app.press('#eGdtBtn');
  await page.click('#gdt-insert-btn');
  await page.keyboard.press('PageDown');
  await page.evaluate(() => dispatchEvent(new Event('arrived')));
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 2');
  // The page shown by now is the second, but the frame is in the list of the first.
  expect(await recordsOf(page)).toMatchObject([{ layer: 'Mechanical' }]);
});

test("Compare's buttons place a frame and a saved block on a new sheet", async ({ app, page }) => {
  // No document has been opened here, so the insert has to make its own sheet first.
  await app.press('#rib-gdt');
  await page.click('#gdt-insert-btn');
  await expect.poll(() => recordsOf(page)).toMatchObject([{ x: 90, y: 140, h: 37, layer: 'Mechanical' }]);
  await new PdfStudio(app).click({ x: 110, y: 158 }, { clickCount: 2 });
  await page.selectOption('#gdt-mod', '');
  // A lone space counts as no datum: it is stored as an empty string, while the untouched datum B
  // stays.
  await page.fill('#gdt-dc', ' ');
  await page.click('#gdt-insert-btn');
  await expect.poll(() => recordsOf(page)).toMatchObject([{ gdtSpec: { modifier: '', datumB: 'B', datumC: '' } }]);

  await app.press('#eBlockLibBtn');
  await page.fill('#bl-custom-name', '<b>QC</b>');
  await page.fill('#bl-custom-sym', 'PASS REV 2');
  await page.click('#bl-save-custom');
  await page.click('#bl-close-btn');
  await app.showView('compare');
  await app.press('#rib-sym-lib');
  // The name is found as literal text, which holds only if its tags are shown and not turned into
  // markup.
  await page.getByText('<b>QC</b>').click();
  await expect.poll(() => recordsOf(page)).toMatchObject([{}, { x: 90, y: 130, w: 136, h: 52, layer: 'QA' }]);
});
