/** Files that are spoilt or hostile, and open all the same. */
import { testPoint } from '#engines/cam/fixtures/boards';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { type App, expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';
import { barePdf, COPPER, cut, DXF_A, endlessPdf, PDF_A, PDF_B, textFile } from './files';
import { compareDropped, dialog } from './roads';

/**
 * Put into HTML unescaped, the quotes and `>` would end an attribute and its tag, so the picture
 * would become an element there as well as in plain content.
 */
const MARKUP = `"'><img src=x onerror=alert(1)>`;
/** A net's name has 14 columns. */
const SHORT_MARKUP = '<img src=x>';

/** The names are on screen, as text. */
async function expectInert({ page }: App, place: string, text = MARKUP): Promise<void> {
  // Waiting for the text comes first: a count of zero pictures would also hold on a page that does
  // not show the name yet. Both checks ignore case, so a place that shows names in capitals is
  // covered.
  await expect(page.locator(place)).toContainText(text, { ignoreCase: true });
  await expect(page.locator('img[src=x i]')).toHaveCount(0);
}

test('a damaged file that opens says what is missing', async ({ app, page }) => {
  const { compared, failed } = await openPair(app, PDF_A, barePdf('endless.pdf', { side: 999_999_999 }));
  // The fault belongs to the page and not to the file: the pair opens, and page 1 is listed with
  // its reason.
  expect({ compared, failed }).toEqual({
    compared: [],
    failed: [{ page: 1, problem: expect.stringContaining('too large') }],
  });

  // Turns the circle D11 into a polygon with 999999999 corners, and D12 into a macro that holds
  // another such polygon and a rectangle 1e308 wide. The comparison with the plain copper must
  // still finish and find regions.
  const endlessPolygons = COPPER.replace('D11C,0.06', 'D11P,0.06X999999999').replace(
    '%ADD12R,0.075X0.075',
    '%AMSTAR*5,1,999999999,0,0,0.07,0*21,1,1e308,1,0,0,0*%%ADD12STAR',
  );
  await compareDropped(
    app,
    [textFile('revA.gtl', COPPER), textFile('revB.gtl', endlessPolygons)],
    '#cam-pre-start-cmp',
  );
  expect(await page.evaluate(() => window.CMP.cur?.regions.length)).toBeGreaterThan(0);

  // Four fifths of the drawing are left, enough to open, so the loss has to be told in the toast.
  await new DxfStudio(app).open(cut('cut.dxf', DXF_A, 0.8));
  await expect(app.toast).toContainText('cut off');
});

test('a page that is never done drawing can be cancelled, and the others work on', async ({ app, page }) => {
  const veil = page.locator('#busy');
  await app.showView('edit');
  await app.drop([endlessPdf('endless.pdf')], 'body');
  // The click waits for the button to appear, so the drawing is under way when it is cancelled.
  await page.locator('#qv-lc').click();
  await expect(app.toast).toContainText('Could not draw the page');
  await expect(veil).toBeHidden();
  await page.keyboard.press('PageDown');
  await expect
    .poll(() => page.locator('#ecv').evaluate((canvas: HTMLCanvasElement) => canvas.width))
    .toBeGreaterThan(0);

  // Nobody can draw on the page before while it is still in sight.
  await page.keyboard.press('PageUp');
  await expect(page.locator('#ewrap')).toBeHidden();
  await page.keyboard.press('PageDown');
  // Nothing was cancelled this time: moving to the blank second page must be enough to bring the
  // page area back, although the first was still being drawn.
  await expect(page.locator('#ewrap')).toBeVisible();

  await page.keyboard.press('PageUp');
  await page.locator('#qv-lc').click();
  // After a cancel the page area returns on the failed page itself, and the status line says what
  // happened.
  await expect(page.locator('#ewrap')).toBeVisible();
  await expect(page.locator('#est')).toContainText('Could not draw the page');
});

test('a page whose comparison was cancelled is listed as not compared, and tried again when it is next shown', async ({
  app,
  page,
}) => {
  // Both files have an endless first page and a blank second one, so page 1 can only be cancelled
  // while page 2 can be compared.
  await app.choose([endlessPdf('a.pdf'), endlessPdf('b.pdf')], () => app.press('#rib-openA'));
  const cancel = page.locator('#qv-lc');
  await cancel.click();
  const failed = [{ page: 1, problem: 'Drawing it took long and was cancelled.' }];
  expect(await settled(app)).toMatchObject({ compared: [], failed });
  await page.keyboard.press('PageDown');
  // Page 1 stays listed as failed while page 2 joins the compared ones.
  await expect.poll(() => settled(app)).toMatchObject({ compared: [2], failed });
  await page.keyboard.press('Home');
  // This click is the check: it succeeds only if the button comes back, which means that page 1 is
  // being compared again.
  await cancel.click();
});

test('markup in the names of files, layers and nets stays text', async ({ app, page }) => {
  await openPair(app, { ...PDF_A, name: `${MARKUP}.pdf` }, PDF_B);
  await expectInert(app, '#view-compare');

  const netlist = `P  UNITS CUST 0\n${testPoint(SHORT_MARKUP, 'U1', '1', 10_000, 10_000)}\n999\n`;
  await compareDropped(app, [textFile(`${MARKUP}.gtl`, COPPER), textFile('nets.ipc', netlist)], '#cam-pre-start-cmp');
  await page.evaluate(() => window.ACT.netTracer());
  await expectInert(app, 'dialog[open]', SHORT_MARKUP);
  await page.keyboard.press('Escape');
  await page.evaluate(() => window.ACT.bomLocator());
  await dialog('button:has-text("Import BOM CSV")')(app, [textFile('bom.csv', `U1,${SHORT_MARKUP},1k,0603,1,1`)]);
  await expectInert(app, '#qv-bom-modal', SHORT_MARKUP);
  await page.keyboard.press('Escape');

  // Group code 8 names an entity's layer, so the lines added after the circle's record put it on a
  // layer named with the markup.
  const marked = plateFile(`${MARKUP}.dxf`, { more: [`${record('CIRCLE', '10=9 20=9 40=3')}8\n${MARKUP}\n`] });
  await app.drop([DXF_A, marked], '#vp');
  await expectInert(app, '#qv-dxf-precompare-modal');
  await app.press('#dxf-pre-start');
  await settled(app);
  await app.showView('dxf');
  await expectInert(app, '#view-dxf');
  // An exported file has no elements on the page to count, so its text is searched instead.
  const svg = await app.saved(() => page.evaluate(() => window.ACT.dxfExportSVG()));
  expect(svg.text).not.toMatch(/<img/i);

  await new PdfStudio(app).open({ ...PDF_A, name: `${MARKUP}.pdf` });
  await expectInert(app, '#etabs');
});
