/** The markup tools on sheets that are fitted from a board or a DXF drawing. */
import { distance, type Point } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { encodeUtf8 } from '#core/text';
import { boardToRaster, fitBoard } from '#engines/cam';
import { record } from '#engines/dxf/fixtures/dxf-text';
import type { OSNAPManager } from '#engines/measure';
import { type App, expect, test } from '#tests/driver';
import { clickSheet, dragSheet, openPair, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { generateSampleGerberCopper } from '../../src/features/cam-workbench/sample/board';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';

/**
 * Pixels are RGBA from 0 to 255. Opaque black is what a redaction box leaves, and all zeros means
 * that the overlay drew nothing there.
 */
const BLACK = [0, 0, 0, 255];
const CLEAR = [0, 0, 0, 0];

/** What an export would draw over a pixel of the sheet. */
const overlayAt = (app: App, point: Point): Promise<number[]> =>
  app.page.evaluate(({ x, y }) => {
    // A new canvas is transparent, so what is read back comes from the overlay alone and not from
    // the board or drawing beneath it.
    const context = document.createElement('canvas').getContext('2d');
    // Moving the origin by minus the point brings that sheet pixel to 0,0, so a single pixel can
    // be read however large the sheet is.
    context?.translate(-x, -y);
    window.drawOverlayToSheetCanvas(context);
    return [...(context?.getImageData(0, 0, 1, 1).data ?? [])];
  }, point);

async function redactAround(app: App, { x, y }: Point): Promise<void> {
  await app.press('#rib-redact');
  // The drag runs from 120 px above and left of the point to 120 px below and right, which puts
  // the point in the middle of a box 240 px wide.
  await dragSheet(
    app,
    [-120, 120].map((reach) => ({ x: x + reach, y: y + reach })),
  );
  await expect(app.toast).toHaveText('Placed Redaction Box.');
}

/** A plate with a line that runs out to this x. */
const reaching = (name: string, x: number) =>
  plateFile(name, { more: [record('LINE', `8=OUTLINE 10=100 20=0 11=${x} 21=0`)] });

/** The hole is 10 mm across. The snap lists it as a centre followed by points of the rim. */
const holeOnSheet = (app: App) =>
  app.page.evaluate(() => {
    const { features }: OSNAPManager = Reflect.get(window.QV_MEASURE, 'osnap');
    // The neighbour has to share the centre's y, so the two points lie on a level line and their
    // distance is the radius: 5 mm, or 5 / 25.4 * 1000 = 196.850 mils.
    const at = features.findLastIndex(({ type, y }, index) => type === 'center' && features[index + 1]?.y === y);
    return { centre: features[at], rim: features[at + 1] };
  });

test('net pins and redactions stay on their pads when a bottom layer is shown from either side', async ({ app }) => {
  const bytes = encodeUtf8(generateSampleGerberCopper());
  const files = ['pcb_revA.gbl', 'pcb_revB.gbl'].map((name) => ({ name, bytes }));
  await app.choose(files, () => app.press('#rib-cam-compare'));
  await app.press('#cam-pre-start-cmp');
  await expect(app.toast).toContainText('Compared 1 CAM Layer(s)', { timeout: 60_000 });
  await settled(app);
  const bounds = await app.page.evaluate(() => window.CAMState.activeSharedBoundsInches);
  if (!bounds) throw new Error('No board is shown.');
  // Takes a point of the board at x = 1 to its pixel on the sheet. The same pad has one place when
  // the layer is mirrored and another when it is not, and the test looks at both.
  const pad = (y: number, mirrored: boolean) =>
    transformPoint(boardToRaster(fitBoard(bounds), 300, { mirrored }), { x: 1, y });

  // The pin is at 1, 1 on the board, the point that pad(1, ...) works out for the sheet.
  await app.page.evaluate(() => Object.assign(window.CAMState, { highlightedNodes: [{ net: 'GND', xIn: 1, yIn: 1 }] }));
  expect(await overlayAt(app, pad(1, true))).not.toEqual(CLEAR);
  expect(await overlayAt(app, pad(1, false))).toEqual(CLEAR);

  // The box goes to y = 1.5, away from the pin at y = 1, so that black found there comes from the
  // redaction and not from the highlight.
  await redactAround(app, pad(1.5, true));
  await app.page.evaluate(() => {
    // Up to here the bottom layer was shown mirrored. Once that is off and the layers are drawn
    // again, the box has to leave its old pixels clear and cover the pad where it is now.
    window.CAMState.autoMirrorBottom = false;
    return window.reRenderActiveCAMLayers();
  });
  await settled(app);
  expect([await overlayAt(app, pad(1.5, false)), await overlayAt(app, pad(1.5, true))]).toEqual([BLACK, CLEAR]);
});

test('side by side, each DXF drawing snaps to its own geometry', async ({ app }) => {
  // Both holes have their centre at 150, 30 and differ in radius alone, so the measured length
  // tells which drawing a click snapped to.
  const withHole = (name: string, radius: number) =>
    plateFile(name, { more: [record('CIRCLE', `8=HOLES 10=150 20=30 40=${radius}`)] });
  await app.drop([withHole('a.dxf', 10), withHole('b.dxf', 11)], '#vp');
  await app.page.click('#dxf-pre-start');
  await settled(app);
  await app.page.evaluate(() => window.UIRibbon.setCompareMode('side'));
  // The points come from a single snap list. Adding the width of one sheet to x gives the same
  // spot in the right-hand drawing.
  const { centre, rim, width } = await app.page.evaluate(() => {
    const { features }: OSNAPManager = Reflect.get(window.QV_MEASURE, 'osnap');
    const at = features.findLastIndex(({ type }) => type === 'center');
    return { centre: features[at], rim: features[at + 1], width: window.CMP.cur?.W ?? 0 };
  });
  await app.press('#rib-dist');
  // The right-hand drawing is measured first, hence the order of the labels: 11 mm is 433.071 mils
  // for Rev B, then 10 mm is 393.701 mils for Rev A.
  for (const x of [width, 0]) {
    await clickSheet(app, { ...centre, x: centre.x + x });
    await clickSheet(app, { ...rim, x: rim.x + x });
  }
  expect(await app.page.evaluate(() => window.QV_MEASURE.annotations.map(({ label }) => label))).toEqual([
    '433.071 mils',
    '393.701 mils',
  ]);
});

test('a measurement begun before a new Rev B goes on from the same place of the drawing', async ({ app }) => {
  // The button must be gone before the wait for the comparison. The helper runs twice because a
  // new Rev B brings the set-up dialog up again.
  const startSetUp = async () => {
    await app.page.click('#dxf-pre-start');
    await expect(app.page.locator('#dxf-pre-start')).toBeHidden();
    await settled(app);
  };
  await app.drop([reaching('a.dxf', 400), reaching('b.dxf', 200)], '#vp');
  await startSetUp();
  await app.press('#rib-dist');
  await clickSheet(app, (await holeOnSheet(app)).centre);
  // This plate runs out to x = -600, so the sheet has to be fitted anew and the hole lands on
  // other pixels while the measurement is half done.
  await app.choose([reaching('c.dxf', -600)], () => app.press('#rib-openB'));
  await startSetUp();
  // The rim is looked up again on the new sheet. The distance comes out as the radius only if the
  // first point was carried over to the new fit.
  await clickSheet(app, (await holeOnSheet(app)).rim);
  await expect(app.toast).toHaveText('Measured Distance: 196.850 mils');
});

test('a DXF is measured at its own scale and a PDF is not; redaction and calibration follow a new fit', async ({
  app,
}) => {
  // The two reach out to opposite sides, so they take less room once they are centred on each other.
  await app.drop([reaching('a.dxf', 400), reaching('b.dxf', -200)], '#vp');
  await app.page.click('#dxf-pre-start');
  await settled(app);
  const hole = await holeOnSheet(app);
  await app.press('#rib-dist');
  await clickSheet(app, hole.centre);
  await clickSheet(app, hole.rim);
  await expect(app.toast).toHaveText('Measured Distance: 196.850 mils');

  await app.press('#rib-calibrate');
  await clickSheet(app, hole.centre);
  await clickSheet(app, hole.rim);
  // Declares the radius just measured as 196.850 mils to be 2000 mils, a value that the drawing's
  // own scale could not give.
  await app.answer({ val: 2000, unit: 'mils' });

  await redactAround(app, hole.centre);
  await app.press('#qv-off-tool-btn');
  await app.page.evaluate(() => {
    window.DXFState.alignmentMode = 'center';
    return window.UIRibbon.reRenderActiveDXFLayers();
  });
  await settled(app);
  const { centre, rim } = await holeOnSheet(app);
  // The box reaches 120 px from its middle. With a smaller move the hole could still lie under a
  // box that had stayed behind, and the check for black would prove nothing.
  expect(centre.x - hole.centre.x).toBeGreaterThan(500);
  expect(await overlayAt(app, centre)).toEqual(BLACK);
  // The radius has another length in pixels after the new fit, so the calibration must be scaled
  // along with it to give 2000 mils again.
  expect(
    await app.page.evaluate((radius) => window.QV_MEASURE.calibrator.formatDistance(radius), distance(centre, rim)),
  ).toBe('2000.000 mils');

  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{}]));
  // A DXF that is open in DXF Studio, but not compared, must not lend its scale to the two PDFs.
  await new DxfStudio(app).open(plateFile('unrelated.dxf'));
  await app.showView('compare');
  await app.press('#rib-dist');
  await settled(app);
  expect(await app.page.evaluate(() => window.CMP.names)).toEqual({ A: 'a.pdf', B: 'b.pdf' });
  // At 3.33 mils to a pixel an inch of 1000 mils takes 300 px. Neither the calibration to 2000
  // mils nor the scale of the DXF may show here.
  await expect(app.page.locator('#qv-cal-txt')).toHaveText('Units: mil (IPC English) · 3.33 mils/px');
});
