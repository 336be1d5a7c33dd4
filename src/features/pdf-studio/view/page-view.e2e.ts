/*
 * Drives the running app through its page view: paging and thumbnails, page selection, zooming and
 * fitting, and the look of thin lines. Each test opens a generated PDF through the PdfStudio
 * driver, acts on the page and checks what the bar, the thumbnails or the page area then show.
 * Steps within a test build on one another, so the page, selection and zoom left by one are where
 * the next begins.
 */
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';

test('a long document shows its first page at once, and is paged through by bar, field and thumbnails', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const label = page.locator('#eHudPageLabel');
  const cards = page.locator('#thumbs .th');
  await studio.open(await numberedPdf('report.pdf', 500));
  await expect(page.locator('#esz')).toHaveText(/ KB · 500 pages$/);
  await expect(label).toHaveText('Page 1 / 500');
  await expect(page.locator('#eInfoDim')).toHaveText('216×279 mm (8.5×11.0")');

  // A thumbnail counts as drawn once its top left pixel is opaque; a canvas nobody has painted has
  // alpha 0 there.
  const isDrawn = (index: number) =>
    cards
      .nth(index)
      .locator('canvas')
      .evaluate((canvas: HTMLCanvasElement) => canvas.getContext('2d')?.getImageData(0, 0, 1, 1).data[3] === 255);
  await expect.poll(() => isDrawn(3)).toBe(true);
  // The last card is far out of sight and must still be blank: thumbnails are drawn as they are
  // needed, not all on opening.
  expect(await isDrawn(499)).toBe(false);

  await app.press('#eHudLast');
  await expect(cards.last()).toBeInViewport();
  await expect.poll(() => isDrawn(499)).toBe(true);

  await label.click();
  await app.answer({ n: 5 });
  await expect(page.locator('#ePg')).toHaveValue('5');
  // The jump left page 5 selected alone. Shift on the second card extends that to pages 2 to 5,
  // and Control on the third takes page 3 out again.
  await cards.nth(1).click({ modifiers: ['Shift'] });
  await cards.nth(2).click({ modifiers: ['Control'] });
  await expect(page.locator('#thumbs .sel')).toHaveText(['Page 2', 'Page 4', 'Page 5']);

  await page.locator('#ePg').fill('9999');
  await page.keyboard.press('Enter');
  await expect(label).toHaveText('Page 500 / 500');
  await expect(page.locator('#ePg')).toHaveValue('500');
});

test('the page on screen is the one selected after a click that slips, and a menu names the others', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf', 4));
  // Lets go 8 pixels to the right of the press and 2 below it, a slip that must still count as a
  // click and not as a drag.
  const slipOn = async (index: number) => {
    const card = await page.locator('#thumbs .th').nth(index).boundingBox();
    if (!card) throw new Error('The card is out of sight');
    const press = { x: card.x + 40, y: card.y + 40 };
    await app.drag([press, { x: press.x + 8, y: press.y + 2 }]);
  };
  await slipOn(2);
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 3 / 4');

  await app.press('[data-op=selEven]');
  await studio.click({ x: 300, y: 400 }, { button: 'right' });
  await expect(page.locator('.menu')).toContainText('2 pages selected');
  await expect(page.locator('.menu')).toContainText('Delete 2 pages');
  await page.keyboard.press('Escape');
  // Pages 2 and 4 are still selected, so this slip starts on a card of a multiple selection.
  await slipOn(3);
  await expect(page.locator('#eHudPageLabel'), 'the other page stays where it is').toHaveText('Page 4 / 4');
});

test('zooming keeps the point under the pointer, and a fitted page follows the window', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const list = page.locator('#eZoomPreset');
  await studio.open(await numberedPdf('sheet.pdf'));
  await list.selectOption('2');
  // A letter page is 612 points wide, and 72 points make 96 pixels: 612 × 4/3 × 2 = 1632.
  await expect(page.locator('#ecv')).toHaveCSS('width', '1632px');

  const spot = { x: 300, y: 400 };
  const before = await studio.toWindow(spot);
  await studio.hover(spot);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await page.keyboard.up('Control');
  // One turn of the wheel takes 200% to 224%, which is no preset, so the list must also offer the
  // custom value.
  await expect(page.locator('#eZoomBadge')).toHaveText('224%');
  await expect(list).toHaveValue('2.24');
  const after = await studio.toWindow(spot);
  expect(Math.hypot(after.x - before.x, after.y - before.y)).toBeLessThan(2);

  await page.locator('#eview').evaluate((view) => view.scrollTo(view.scrollWidth, view.scrollHeight));
  // Just inside the far corner of the page, which measures 612 by 792 points.
  const corner = await studio.toWindow({ x: 610, y: 790 });
  const onPage = page.evaluate(({ x, y }) => document.elementFromPoint(x, y)?.closest('#ewrap') != null, corner);
  expect(await onPage, 'no panel lies over the corner of the page').toBe(true);

  await app.press('#eZoomBadge');
  await expect(list).toHaveValue('page');
  await page.setViewportSize({ width: 980, height: 600 });
  await expect(page.locator('#ecv')).toBeInViewport({ ratio: 1 });
  expect(await page.locator('#eview').evaluate((view) => view.scrollHeight - view.clientHeight)).toBe(0);
});

test('equal hairlines of the page and of its markups are shown equally dark, wherever they fall', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  // Steps of 12.37 points, from 50 to 532.43, put the lines at varying fractions of a pixel, so
  // that some would suffer if shrinking skipped pixels.
  const places = Array.from({ length: 40 }, (_, i) => 50 + 12.37 * i);
  const ruled = await numberedPdf('ruled.pdf', 1, (document) => {
    for (const x of places) document.getPage(0).drawLine({ start: { x, y: 300 }, end: { x, y: 500 }, thickness: 0.4 });
  });
  await studio.open(ruled);
  await page.evaluate((xs) => {
    for (const x of xs) window.QE.addAnn({ t: 'line', x1: x, y1: 550, x2: x, y2: 650, color: '#000000', size: 0.4 });
  }, places);
  const shown = await page.locator('#ewrap').screenshot();
  // The heights are measured from the top. The PDF counts y from the bottom, so the middle of its
  // lines, 400, lies at 792 - 400 = 392; the markups count downwards, and their middle is 600.
  const inks = await page.evaluate(
    async ({ png, shares, heights }) => {
      const picture = await createImageBitmap(new Blob([new Uint8Array(png)]));
      const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
      context?.drawImage(picture, 0, 0);
      return heights.map((height) =>
        shares.map((share) => {
          // Sums the ink over seven pixels around each line, so a line spread over neighbouring
          // pixels counts in full. Opaque white adds nothing.
          const across = context?.getImageData(share * picture.width - 3, height * picture.height, 7, 1).data ?? [];
          return [...across].reduce((ink, channel) => ink + 255 - channel, 0);
        }),
      );
    },
    { png: [...shown], shares: places.map((x) => x / 612), heights: [392 / 792, 600 / 792] },
  );
  // The faintest line of a row must hold more than half the ink of the darkest; one that vanished
  // would come out near 0.
  for (const row of inks) expect(Math.min(...row)).toBeGreaterThan(Math.max(...row) / 2);

  await page.keyboard.press('Control+Shift+n');
  await expect(page.locator('#eov'), 'a black markup on the night display').toHaveCSS('filter', /^invert/);
});
