/*
 * Drives the markup tools in a running app, with drawings made on the spot. A test opens a pair of
 * sheets, clicks or drags at sheet pixels, and then compares toasts, records read from
 * `window.QV_MEASURE`, or exported bytes. Sketches are given in points and clicks in raster
 * pixels, so at 300 dpi a factor of 300 / 72 lies between them. The steps within a test build on
 * each other: undo, numbering and calibration depend on what was done before.
 */
import { execFileSync } from 'node:child_process';
import type { Point, Rect } from '#core/geometry';
import { DXFParser } from '#engines/dxf';
import { type App, expect, test } from '#tests/driver';
import {
  auditText,
  clickSheet,
  dragSheet,
  hoverSheet,
  mostGreenIn,
  openFiles,
  openPair,
  settled,
  sheetToWindow,
  shownRegions,
} from '#tests/driver/compare';
import { pdfPageTexts } from '#tests/pdf-text';
import { drawing, type SheetSketch } from '../compare/fixtures/drawings';

const at = (x: number, y: number): Point => ({ x, y });

/** A view in which whole sheet pixels can be clicked exactly. */
const showAt = (app: App, k: number) =>
  app.page.evaluate((zoom) => {
    Object.assign(window.CMP.view, { x: 20, y: 10, k: zoom });
    window.applyView();
  }, k);

/** Sheets of 1500 by 1000 pixels, unless a sketch says otherwise. */
async function open(app: App, a: SheetSketch[] = [{}], b = a): Promise<void> {
  // With one sketch list given, both revisions are alike and show no differences.
  await openPair(app, await drawing('a.pdf', a), await drawing('b.pdf', b));
  await showAt(app, 0.5);
}

async function clickAll(app: App, points: readonly Point[]): Promise<void> {
  for (const point of points) await clickSheet(app, point);
}

async function chooseDpi(app: App, dpi: number): Promise<void> {
  await (await app.reach('#rib-dpi')).selectOption(String(dpi));
  await settled(app);
}

const records = (app: App) => app.page.evaluate(() => window.QV_MEASURE.annotations);
const labels = async (app: App) => (await records(app)).map(({ label }) => label);
const badgeNumbers = (app: App) => app.page.evaluate(() => window.QV_MEASURE.tally.items.map(({ number }) => number));

/** Whether every pixel of each rectangle is black in the exported image. */
async function blackInExport(app: App, rects: Rect[]): Promise<boolean[]> {
  await settled(app);
  const { bytes } = await app.saved(() => app.page.evaluate(() => window.ACT.savePng()));
  return app.page.evaluate(
    async ([png, areas]) => {
      const image = await createImageBitmap(new Blob([new Uint8Array(png)]));
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d');
      context?.drawImage(image, 0, 0);
      // The data runs red, green, blue, alpha, so each fourth byte must be 255 and the others 0. A
      // transparent pixel therefore does not pass as black.
      const isBlack = (value: number, index: number) => value === (index % 4 === 3 ? 255 : 0);
      // The comparison with `true` turns a missing context into a failure.
      return areas.map(({ x, y, w, h }) => context?.getImageData(x, y, w, h).data.every(isBlack) === true);
    },
    [[...bytes], rects] as const,
  );
}

test.describe('on a dense screen', () => {
  test.use({ deviceScaleFactor: 2 });

  test('a length reads true in either unit, at every dpi and on a capped page', async ({ app }) => {
    // The second page is 7200 points or 100 inches wide, which would make 30,000 px at 300 dpi, so
    // its raster gets a lower one.
    await open(app, [{}, { size: [7200, 720] }]);
    // One pixel at 300 dpi is 1000 / 300 = 3.33 mils.
    await expect(app.page.locator('#qv-cal-txt')).toHaveText('Units: mil (IPC English) · 3.33 mils/px');
    await app.press('#rib-dist');
    await expect(app.page.locator('#qv-active-tool-name')).toContainText('Active: Distance · Right-click');
    await clickAll(app, [at(200, 200), at(500, 200)]);
    // 300 px at 300 dpi are one inch.
    await expect(app.toast).toHaveText('Measured Distance: 1000.000 mils');

    await chooseDpi(app, 600);
    // At 600 dpi the end placed at (500, 200) lies at (1000, 400). The pointer is a few pixels
    // off, so the text shows the snapped place: 1000 / 600 inch is 1666.7 mils or 42.33 mm.
    await hoverSheet(app, at(1006, 404));
    await expect(app.page.locator('#pos')).toHaveText(
      'X: 1666.7 mil, Y: 666.7 mil (42.33, 16.93 mm) · 25% [OSNAP: ENDPOINT]',
    );
    await app.page.evaluate(() => window.ACT.cZoomIn());
    await expect(app.page.locator('#pos')).toContainText('· 31%');
    await app.page.evaluate(() => window.ACT.cZoomOut());
    // Starts from the snapped end at (1000, 400), so the length is exactly 600 px, again one inch.
    await dragSheet(app, [at(1006, 404), at(1000, 1000)]);

    await app.press('#cHudNextPg');
    await settled(app);
    await showAt(app, 2);
    const dpi = await app.page.evaluate(() => window.CMP.cur?.dpi ?? 0);
    expect(dpi).toBeLessThan(100);
    // As many pixels as the page has dpi, which is one inch whatever the cap came to.
    await clickAll(app, [at(100, 100), at(100 + dpi, 100)]);
    await app.press('#qv-cal-badge');
    expect(await labels(app)).toEqual(['25.40 mm', '25.40 mm', '25.40 mm']);
    // The undo takes off the last length and leaves the millimetres, so switching units is no undo
    // step.
    await app.press('#rib-c-undo');
    expect(await labels(app)).toEqual(['25.40 mm', '25.40 mm']);
  });
});

test('a calibration governs every measurement until Rev A is replaced', async ({ app }) => {
  const badge = app.page.locator('#qv-cal-txt');
  await open(app);
  await app.press('#rib-circle-find');
  // Three points of a circle about (700, 300) with a radius of 100 px. It is measured before the
  // calibration, which has to relabel it: 200 px at 10 px per mm are 20 mm.
  await clickAll(app, [at(700, 200), at(800, 300), at(700, 400)]);
  await app.press('#rib-calibrate');
  await clickAll(app, [at(200, 200), at(400, 200)]);
  await expect(app.dialog.locator('[name=val]')).toBeFocused();
  await app.answer({ val: 20, unit: 'mm' });
  await expect(app.toast).toHaveText('Scale Calibrated: 200.0 px = 20 mm');
  await expect(badge).toHaveText('Units: mm (IPC Metric) · 0.100 mm/px [Calibrated]');

  await app.press('#rib-area');
  // 100 by 50 px are 10 by 5 mm, so the area is 50 mm² and the perimeter 30 mm.
  await dragSheet(app, [at(200, 600), at(300, 650)]);
  await app.press('#rib-angle');
  await clickAll(app, [at(500, 600), at(400, 600), at(400, 700)]);
  await app.press('#rib-poly');
  await clickAll(app, [at(600, 800), at(700, 800), at(900, 800)]);
  // Takes back the point at (900, 800) alone. The double click then ends the line at (700, 900),
  // which leaves 100 + 100 px, or 20 mm.
  await app.pressKeys('Control+z');
  await clickSheet(app, at(700, 900), { clickCount: 2 });
  expect(await labels(app)).toEqual([
    '⌀ 20.00 mm (R: 10.00 mm)',
    '50.00 mm² (P: 30.00 mm)',
    '∠ 90.00°',
    'Σ = 20.00 mm',
  ]);

  await chooseDpi(app, 600);
  await app.press('#rib-calibrate');
  // Twice the pixels at twice the dpi are the same stretch of the sheet, so the dialog offers 20
  // again.
  await clickAll(app, [at(400, 400), at(800, 400)]);
  await expect(app.dialog.locator('[name=val]')).toHaveValue('20');
  await app.answer({ val: 2, unit: 'in' });
  await app.press('#rib-calibrate');
  await clickAll(app, [at(400, 400), at(800, 400)]);
  // The 2 inches of the last calibration come back in mils.
  await expect(app.dialog.locator('[name=val]')).toHaveValue('2000');
  // 400 px at 600 dpi are 2/3 of an inch on the sheet.
  await app.answer({ scale: '1:3', unit: 'in' });
  await expect(app.toast).toHaveText('Scale Calibrated: 400.0 px = 2 in');

  // Replacing Rev B leaves the calibration in force; replacing Rev A further down ends it.
  await openFiles(app, [await drawing('c.pdf', [{}])], 'B');
  await expect(badge).toContainText('[Calibrated]');
  expect(await auditText(app)).toContain('Calibrated: sizes on every page are 3 x those at the native 1:1 scale');
  const report = await app.saved(() => app.press('#rib-export-pdf'));
  expect((await pdfPageTexts(report.bytes))[0]).toContain('Calibrated: sizes on every page');
  const { path } = await app.saved(() => app.press('#rib-export-qa-zip'));
  const { entities } = new DXFParser(String(execFileSync('unzip', ['-p', path, '*.dxf']))).parse();
  const border = entities.find(({ layer }) => layer === 'SHEET_BORDER');
  // The sheet is 1500 px at 300 dpi, or 5 inches, wide. Three times that is 15 inches, which is
  // 15,000 mils in the DXF.
  expect(border).toMatchObject({ points: expect.arrayContaining([[expect.closeTo(15_000, 0), 0, 0]]) });
  await openFiles(app, [await drawing('d.pdf', [{}])], 'A');
  // Back to the native scale, at the 600 dpi that is still chosen: 1000 / 600 = 1.67 mils.
  await expect(badge).toHaveText('Units: mil (IPC English) · 1.67 mils/px');
  expect(await labels(app), 'they belong to the drawing that they were placed on').toEqual([]);
  await expect(app.toast).toContainText('The calibration ended with its drawing', { timeout: 15_000 });
});

test('a calibration of Rev B, opened alone, lasts beside Rev A and ends with its drawing', async ({ app }) => {
  const badge = app.page.locator('#qv-cal-txt');
  const calibrated = async (name: string) => {
    await openFiles(app, [await drawing(name, [{}])], 'B');
    await app.press('#rib-calibrate');
    await clickAll(app, [at(200, 200), at(400, 200)]);
    await app.answer({ val: 20, unit: 'mm' });
    await expect(badge).toContainText('[Calibrated]');
  };
  await calibrated('b.pdf');
  // Rev B is the only drawing here, so its replacement ends the calibration that was made on it.
  await openFiles(app, [await drawing('c.pdf', [{}])], 'B');
  await expect(badge).not.toContainText('[Calibrated]');
  await calibrated('d.pdf');
  // Rev A arrives beside a Rev B that stays, and the calibration outlives that.
  await openFiles(app, [await drawing('a.pdf', [{}])], 'A');
  await expect(badge).toContainText('[Calibrated]');
});

test('what was begun keeps its place when another resolution or page arrives', async ({ app }) => {
  await open(app, [{}, {}]);
  const { mouse } = app.page;
  const arrive = async (dpi: number) => {
    // Set by script, as this runs while a dialog waits for its answer or the mouse button is held
    // down.
    await app.page.evaluate((value) => {
      const field = document.querySelector<HTMLSelectElement>('#rib-dpi');
      if (field) field.value = String(value);
      field?.dispatchEvent(new Event('change', { bubbles: true }));
    }, dpi);
    await settled(app);
  };
  // Leaves the button down, so that the resolution can change in the middle of a drag.
  const press = async (tool: string, point: Point) => {
    await app.press(tool);
    const { x, y } = await sheetToWindow(app, point);
    await mouse.move(x, y);
    await mouse.down();
  };
  const release = async (point: Point) => {
    const { x, y } = await sheetToWindow(app, point);
    await mouse.move(x, y, { steps: 3 });
    await mouse.up();
  };

  await app.press('#rib-calibrate');
  // Picked at 300 dpi and answered at 150. The 300 px are one inch of the sheet, which now stands
  // for 100 mm; the 150 px measured next are one inch as well.
  await clickAll(app, [at(200, 200), at(500, 200)]);
  await arrive(150);
  await app.answer({ val: 100, unit: 'mm' });
  await app.press('#rib-dist');
  await clickAll(app, [at(100, 100), at(250, 100)]);
  await expect(app.toast).toHaveText('Measured Distance: 100.00 mm');

  await app.press('#rib-leader');
  await clickAll(app, [at(300, 300), at(350, 350)]);
  await arrive(300);
  await app.answer({ text: 'M4' });
  // Pressed at 300 dpi and released at 150, where (150, 450) is the place that is (300, 900) at
  // 300 dpi.
  await press('#rib-redact', at(200, 800));
  await arrive(150);
  await release(at(150, 450));
  await press('#rib-pen', at(400, 200));
  await arrive(300);
  await release(at(900, 400));
  // Leaves out the distance, and brings the first and last point of the others to 300 dpi by the
  // dpi that each record carries.
  const extents = (await records(app)).slice(1).map((record) => {
    const pts = 'pts' in record ? record.pts : [];
    return [pts[0], pts[pts.length - 1]].flatMap(({ x, y }) => [x, y]).map((side) => (side * 300) / (record.dpi ?? 0));
  });
  expect(extents.map((ends) => ends.map(Math.round))).toEqual([
    [600, 600, 700, 700],
    [200, 800, 300, 900],
    [800, 400, 900, 400],
  ]);

  await app.press('#rib-dist');
  // The first end lies on page 1. The click on page 2 must not complete it, so the count stays at
  // the four records from before.
  await clickSheet(app, at(400, 700));
  await app.press('#cHudNextPg');
  await settled(app);
  await clickSheet(app, at(800, 700));
  expect(await records(app)).toHaveLength(4);
});

test('Done, Cancel and Rewind keep to the save points, also across an undo', async ({ app }) => {
  await open(app, [{}, {}]);
  await app.press('#rib-pin');
  await clickAll(app, [at(200, 200), at(400, 400)]);
  // Done moves the save point behind both pins, so there is nothing left to rewind and a later
  // Cancel stops at them.
  await app.press('#qv-finish-tool-btn');
  await expect(app.toast).toContainText('Saved 2 part(s) at checkpoint');
  await app.press('#qv-rewind-tool-btn');
  await expect(app.toast).toHaveText('Nothing to rewind.');
  await clickSheet(app, at(600, 600));
  await app.press('#qv-cancel-tool-btn');
  expect(await records(app)).toHaveLength(2);
  await app.press('#qv-rewind-tool-btn');
  await expect(app.toast).toHaveText('↺ Rewind — Restored part back onto drawing!');

  // The pin that Rewind brought back is uncommitted again, so this Cancel removes it together with
  // the new one.
  await clickSheet(app, at(800, 800));
  await app.press('#qv-cancel-tool-btn');
  expect(await labels(app)).toEqual(['Pin #1', 'Pin #2']);
  await app.pressKeys('Control+z');
  expect(await labels(app)).toEqual(['Pin #1', 'Pin #2', 'Pin #3', 'Pin #4']);

  await app.page.keyboard.press('Escape');
  await expect(app.toast).toHaveText('Exited active tool.');
  // Undoing the Cancel also restored which pins are uncommitted, and Escape did not commit them.
  expect(await app.page.evaluate(() => window.QV_MEASURE.uncommittedAnns)).toHaveLength(2);
  // The five steps back are pin 4, the Rewind, the first Cancel, pin 3 and pin 2. Done and Escape
  // are no steps of their own.
  for (let step = 0; step < 5; step++) await app.press('#rib-c-undo');
  expect(await records(app)).toMatchObject([{ label: 'Pin #1' }]);
  expect(await app.page.evaluate(() => window.qvToolCancel())).toBe(false);

  await app.press('#rib-pin');
  // One pin on either page since the save point: Cancel takes both, and a single Rewind brings
  // both back.
  await clickSheet(app, at(200, 800));
  await app.press('#cHudNextPg');
  await settled(app);
  await clickSheet(app, at(200, 800));
  await app.press('#qv-cancel-tool-btn');
  expect(await labels(app), 'on all pages').toEqual(['Pin #1']);
  await app.press('#qv-rewind-tool-btn');
  expect(await records(app)).toMatchObject([{ page: 1 }, { page: 1 }, { page: 2 }]);
});

test('Backspace takes back what was placed last on the page shown, whatever was cancelled before', async ({ app }) => {
  const counts = () =>
    app.page.evaluate(() => [window.QV_MEASURE.annotations, window.QV_MEASURE.tally.items].map(({ length }) => length));
  await open(app, [{}, {}]);
  await app.press('#rib-pin');
  await clickAll(app, [at(200, 200), at(400, 400)]);
  // Leaves two cancelled pins behind, which Backspace must not bring back in place of taking off
  // the badge.
  await app.press('#qv-cancel-tool-btn');
  await clickSheet(app, at(600, 600));
  await app.press('#rib-tally');
  await clickSheet(app, at(800, 600));
  await app.pressKeys('Backspace');
  expect(await counts()).toEqual([1, 0]);
  await app.press('#cHudNextPg');
  await settled(app);
  // The badge was placed on page 1, so there is nothing to do on this one.
  await app.pressKeys('Backspace');
  await expect(app.toast).toHaveText('Nothing to rewind.');
  await app.press('#cHudPrevPg');
  await settled(app);
  // The badge went last on this page, so a second Backspace puts it back and leaves the pin alone.
  await app.pressKeys('Backspace');
  expect(await counts()).toEqual([1, 1]);

  await app.press('#rib-poly');
  await clickAll(app, [at(200, 200), at(400, 200), at(400, 400)]);
  // The presses take the last point off, put it back and take it off again, which leaves two of
  // three.
  await app.pressKeys('Backspace', 'Backspace', 'Backspace');
  const points = () => app.page.evaluate(() => window.QV_MEASURE.points.length);
  expect(await points()).toBe(2);
  await app.pressKeys('Control+z');
  expect(await points()).toBe(3);
  // Cancel drops both the unfinished line and the uncommitted parts. The first undo returns the
  // parts and the second the points.
  await app.press('#qv-cancel-tool-btn');
  await app.pressKeys('Control+z');
  expect([await points(), await counts()], 'in two steps').toEqual([0, [1, 1]]);
  await app.pressKeys('Control+z');
  expect(await points()).toBe(3);
  await app.pressKeys('Escape', 'Control+z');
  expect(await counts()).toEqual([1, 0]);

  await app.press('#rib-fai-balloon');
  await clickSheet(app, at(300, 800));
  await app.answer();
  await app.pressKeys('Backspace');
  // The cancelled pins had the numbers 1 and 2, and those are not given out again.
  expect(await labels(app), 'the balloon, and not the pin before it').toEqual(['Pin #3']);
});

test('the eraser renumbers badges and cuts strokes; a miss costs no undo step', async ({ app }) => {
  await open(app);
  await app.press('#rib-tally');
  await clickAll(app, [at(200, 200), at(400, 260), at(600, 600)]);
  await app.press('#rib-pen');
  await app.page.locator('#rib-mk-op').clear();
  await app.page.keyboard.type('50', { delay: 20 });
  await dragSheet(app, [at(200, 800), at(1000, 800)]);
  await app.press('#rib-eraser');
  // Hits the second badge, so the third moves up to number 2 and leaves no gap.
  await clickSheet(app, at(400, 260));
  expect(await badgeNumbers(app)).toEqual([1, 2]);
  await app.page.locator('#rib-mk-eraser-mode').selectOption('brush');
  // One flick, both ends of which lie far from the stroke.
  await hoverSheet(app, at(600, 700));
  await app.page.mouse.down();
  await hoverSheet(app, at(600, 900));
  await app.page.mouse.up();
  expect(await records(app)).toMatchObject([{ opacity: 0.5 }, { opacity: 0.5 }]);
  // Nothing lies here. If the miss were recorded, the undo below would name the wrong step or
  // leave two strokes.
  await clickSheet(app, at(1200, 200));

  await app.press('#qv-off-tool-btn');
  await hoverSheet(app, at(200, 200));
  await app.page.locator('#qv-note-hover-card').getByText('Edit Note').click();
  await app.answer({ text: ' M3 screw ' });
  await app.press('#rib-c-undo');
  await expect(app.toast).toHaveText('Undone: Erase markup');
  expect(await records(app)).toHaveLength(1);
  // The note was edited after the erasing, yet the undo passes over the edit and its trimmed text
  // stays.
  expect(await app.page.evaluate(() => window.QV_MEASURE.tally.items[0].label)).toBe('M3 screw');
});

test('notes are placed, edited and deleted, and a stamp carries the fingerprint of its own page', async ({ app }) => {
  // The square makes the pixels of page 2 differ from those of page 1, and with them the
  // fingerprint.
  await open(app, [{}, { squares: [at(100, 100)] }]);
  await app.press('#rib-rev-cloud');
  await app.page.locator('#rib-mk-revtxt').fill('Δ C');
  await app.page.locator('#rib-mk-swatches [data-col="#2563eb"]').click();
  await dragSheet(app, [at(200, 200), at(400, 300)]);
  await app.press('#rib-leader');
  await clickAll(app, [at(600, 200), at(800, 300)]);
  await app.answer({ text: 'Deburr' });
  await app.press('#rib-fai-balloon');
  await clickSheet(app, at(1000, 600));
  await app.answer({ req: '12.5 ±0.05' });
  await app.press('#qv-off-tool-btn');
  await clickSheet(app, at(1000, 600), { clickCount: 2 });
  await app.answer({ req: '12.5 ±0.1' });
  // Halfway along the leader from (600, 200) to (800, 300), so its line can be hit as well as its
  // text.
  await clickSheet(app, at(700, 250), { clickCount: 2 });
  await app.answer({ text: 'Deburr all edges' });
  // The blue was picked with the cloud tool in hand; the leader comes out in another colour.
  expect(await records(app)).toMatchObject([
    { revText: 'Δ C', color: '#2563eb' },
    { label: 'Deburr all edges', color: '#ef4444' },
    { label: 'FAI #1: 12.5 ±0.1' },
  ]);
  await clickSheet(app, at(1000, 600), { button: 'right' });
  await app.page.getByText('Delete this markup').click();
  expect(await records(app)).toHaveLength(2);

  // The page is turned after the stamp tool is chosen. The stamp has to carry the page it is
  // placed on, not the one on which the tool was picked up.
  for (const turn of ['#cHudNextPg', '#cHudPrevPg']) {
    await app.press('#rib-stamp-app');
    await app.press(turn);
    await settled(app);
    await clickSheet(app, at(700, 700));
    await settled(app);
  }
  const stamps = (await records(app)).filter((record) => record.kind === 'stamp');
  // The second round ended on page 1, so `CMP.cur` is that page here.
  const firstPageHash = await app.page.evaluate(() =>
    window.MeasureEngine.computeDocumentSHA256(window.CMP.cur?.A.data),
  );
  expect(stamps.map(({ page, docHash }) => [page, docHash === firstPageHash])).toEqual([
    [2, false],
    [1, true],
  ]);
});

test('a redaction is black in every export and in the loupe, however the sheet is shown', async ({ app }) => {
  await open(app);
  await (await app.reach('#rib-mode')).selectOption('side');
  await showAt(app, 0.25);
  await app.press('#rib-redact');
  // Side by side, Rev B begins at x = 1500, so this drag covers x from 200 to 400 on its sheet.
  await dragSheet(app, [at(1700, 200), at(1900, 300)]);
  await expect(app.toast).toHaveText('Placed Redaction Box.');
  const box = { x: 200, y: 200, w: 200, h: 100 };
  // The box must be black on both sheets. The third rectangle lies below it and shows that the
  // export is not black all over.
  expect(await blackInExport(app, [box, { ...box, x: 1700 }, { ...box, y: 400 }])).toEqual([true, true, false]);

  await app.pressKeys('l');
  await hoverSheet(app, at(300, 250));
  const inLoupe = () =>
    app.page.locator('#qv-hud').evaluate((hud: HTMLCanvasElement) => {
      // Reads a spot a little off the pointer, which lies inside the loupe.
      const { x, y } = window.QV_MEASURE.cursorScreen;
      return [...(hud.getContext('2d')?.getImageData(x + 20, y + 20, 1, 1).data ?? [])];
    });
  await expect.poll(inLoupe).toEqual([0, 0, 0, 255]);

  await (await app.reach('#rib-mode')).selectOption('paper');
  await app.page.evaluate(() => window.rotateCompareSlot('AB', 90));
  await chooseDpi(app, 150);
  // A clockwise turn takes (x, y) to (1000 - y, x), so the box spans x from 700 to 800 and y from
  // 200 to 400. At 150 dpi these are halved. The second rectangle is where the box would lie
  // unturned.
  const turned = { x: 350, y: 100, w: 50, h: 100 };
  expect(await blackInExport(app, [turned, { x: 100, y: 100, w: 100, h: 50 }])).toEqual([true, false]);
});

test('the label of a measurement covers no difference in a report', async ({ app }) => {
  // 100.8 points are 420 px at 300 dpi, so the measured line starts at the left edge of the
  // square.
  await open(app, [{}], [{ squares: [{ x: 100.8, y: 100.8 }] }]);
  await app.press('#rib-dist');
  await clickAll(app, [at(420, 515), at(502, 515)]);
  const { bytes } = await app.saved(() => app.press('#rib-export-pdf'));
  // Beside the letters, where the label would be darker than the difference.
  expect(await mostGreenIn(app, bytes, { x: 440, y: 494, w: 40, h: 2 })).toBeGreaterThan(100);
});

test('ignored areas and markups go with the sheets that are turned, also on pages of another size', async ({ app }) => {
  // In points: 115 and 75 are about 479 and 313 px, inside the ignored area drawn below. The
  // second square stays outside it and remains the one difference.
  const [date, hole] = [at(115, 75), at(75, 105)];
  const sheets: SheetSketch[] = [{}, { size: [240, 360] }];
  await open(
    app,
    sheets,
    sheets.map((sheet) => ({ ...sheet, squares: [date, hole] })),
  );
  await app.press('#rib-ignore');
  await dragSheet(app, [at(440, 270), at(620, 410)]);
  await app.press('#rib-fai-balloon');
  await clickSheet(app, at(320, 450));
  await app.answer({ req: '10 ±0.1' });
  // Put on the same spot as the balloon, so both marks must give equal places after each turn.
  await app.press('#rib-tally');
  await clickSheet(app, at(320, 450));
  await settled(app);

  /** The middles of the differences on both pages, of the balloon and of the badge, in points. */
  const places = () =>
    app.page.evaluate(() => {
      const { annotations, tally } = window.QV_MEASURE;
      const pages = [...window.CMP.scans.values()].sort((p, q) => p.n - q.n);
      const middles = pages.map(({ regions }) => regions.map(({ x, y, w, h }) => [x + w / 2, y + h / 2]));
      const marks = [...annotations, ...tally.items].map((mark) => ('x' in mark ? [mark.x, mark.y] : []));
      return [...middles, marks].map((list) => list.map((place) => place.map((v) => Math.round((v * 72) / 300))));
    });
  const upright = await places();
  const [[[x, y]], onSecond, [balloon]] = upright;
  // The area was drawn on page 1, but hides the same square on page 2.
  expect(onSecond).toEqual([[x, y]]);

  // Turns the sheets while page 2 is shown, so the marks on page 1 have to follow unseen.
  await app.press('#rib-next-page');
  await (await app.reach('#rib-target-rev')).selectOption('AB');
  await app.press('#rib-rot-cw');
  await settled(app);
  // Page 1 is 240 points high and page 2 is 360, so a clockwise turn takes (x, y) to (240 - y, x)
  // on one and (360 - y, x) on the other.
  const turned = [240 - balloon[1], balloon[0]];
  expect(await places()).toEqual([[[240 - y, x]], [[360 - y, x]], [turned, turned]]);

  // One rectangle no longer fits both pages after the turn, so the area is listed by page.
  await expect(app.page.locator('#left-out')).toContainText('Ignore area on page 1');

  const session = await app.saved(() => app.press('#rib-session-save'));
  await app.press('#rib-rot-ccw');
  await settled(app);
  expect(await places()).toEqual(upright);
  // Turned back, it is a single area for all pages again, marked by a page of null.
  expect(await app.page.evaluate(() => window.CMP.ignore.map(({ page }) => page))).toEqual([null]);
  // Each of the two turns is its own undo step: the first undo returns to the turned sheets, the
  // second to the upright ones.
  await app.press('#rib-c-undo');
  await settled(app);
  expect(await places()).toEqual([[[240 - y, x]], [[360 - y, x]], [turned, turned]]);
  await app.press('#rib-c-undo');
  await settled(app);
  expect(await places()).toEqual(upright);

  await app.choose([session], () => app.press('#rib-session-load'));
  await expect(app.toast).toContainText('Session restored');
  await settled(app);
  expect(await places()).toEqual([[[240 - y, x]], [[360 - y, x]], [turned, turned]]);
  await (await app.reach('#rib-target-rev')).selectOption('B');
  await app.press('#rib-mirror-btn');
  await settled(app);
  // Mirroring Rev B alone leaves the marks where they were.
  expect((await places())[2]).toEqual([turned, turned]);
});

test('points snap to markups, not to the boxes of differences, and not at all while revisions are aligned', async ({
  app,
}) => {
  await open(app, [{}], [{ squares: [at(100, 100)] }]);
  await app.press('#rib-dist');
  // The corner of the differing square is at 100 points, or 416.7 px, close enough to snap to if
  // boxes of differences counted.
  await hoverSheet(app, at(418, 418));
  await expect(app.page.locator('#pos')).toContainText('[OSNAP: nothing to snap to here]');
  await clickAll(app, [at(418, 418), at(502, 418)]);
  // 84 px at 300 dpi are 280 mils. A snapped end would change this length.
  await expect(app.toast).toHaveText('Measured Distance: 280.000 mils');
  // Now the measurement just drawn offers an end at (418, 418).
  await hoverSheet(app, at(414, 414));
  await expect(app.page.locator('#pos')).toContainText('[OSNAP: ENDPOINT]');
  await app.press('#rib-fiducial');
  await clickSheet(app, at(414, 414));
  // The same end is still near, but the point stays where the pointer is while fiducials are
  // picked.
  expect(await app.page.evaluate(() => window.QV_MEASURE.cursorImg)).toEqual(at(414, 414));
});

test('three fiducial pairs bring a shifted revision back', async ({ app }) => {
  const squares = [at(100, 100)];
  // 2.4 and -1.2 points are 10 and -5 px at 300 dpi, the offset used for the picks on Rev B.
  await open(app, [{ squares }], [{ squares, shift: at(2.4, -1.2) }]);
  expect(await shownRegions(app)).not.toEqual([]);
  await app.press('#rib-osnap-toggle');
  await app.press('#rib-fiducial');
  const picks = [at(200, 200), at(900, 200), at(400, 800)];
  const card = app.page.locator('#fiducial-modal');
  // The fourth click is the first on Rev B, so the card goes on to its point #2.
  await clickAll(app, [...picks, at(300, 300)]);
  await expect(card).toContainText('Now click matching point #2 on Revised (Rev B).');
  // Both keys take back one pick: the one on Rev B, then the third on Rev A.
  await app.pressKeys('Backspace', 'Control+z');
  await expect(card).toContainText('Click reference point #3 on Base (Rev A).');
  await expect(card.getByRole('button', { name: 'Calculate & Snap' })).toBeDisabled();
  await clickAll(app, [picks[2], ...picks.map(({ x, y }) => at(x + 10, y - 5))]);
  await card.getByRole('button', { name: 'Calculate & Snap' }).click();
  await expect(app.toast).toHaveText('Fiducial Snap Applied: dx=-10.0px, dy=5.0px, skew=0.00°');
  await settled(app);
  expect(await shownRegions(app)).toEqual([]);
  await expect(card).toBeHidden();
});

test('with a tool in hand a click where a card lies goes to the sheet', async ({ app, page }) => {
  const card = page.locator('#qv-note-hover-card');
  await open(app);
  await app.press('#rib-pin');
  await clickSheet(app, at(500, 500));
  await hoverSheet(app, at(502, 495));
  await expect(card).toBeVisible();
  // The lower right part of the card, where the click has to go through to the sheet and place a
  // pin.
  const foot = await card.evaluate((element) => {
    const { right, bottom } = element.getBoundingClientRect();
    return { x: right - 40, y: bottom - 20 };
  });
  await page.mouse.click(foot.x, foot.y);
  expect(await labels(app)).toEqual(['Pin #1', 'Pin #2']);

  await app.press('#qv-off-tool-btn');
  await hoverSheet(app, at(500, 480));
  await card.getByText('Delete').hover();
  // Chosen by script, so that the pointer stays on Delete. The press comes without a move, which
  // could otherwise hide the card first.
  await page.evaluate(() => window.qvSetActiveTool('pin'));
  await page.mouse.down();
  await page.mouse.up();
  expect(await labels(app), 'also when the card was there before').toEqual(['Pin #1', 'Pin #2', 'Pin #3']);
});

test('no pin gets the number of one that was brought back', async ({ app, page }) => {
  await open(app);
  await page.evaluate(() => window.qvSetActiveTool('pin'));
  await clickSheet(app, at(500, 500));
  // Takes off the first pin, and the undo brings it back with its number. The next one must then
  // be #2.
  await page.evaluate(() => window.ACT.cToolRewind());
  await app.press('#rib-c-undo');
  await clickSheet(app, at(700, 500));
  expect(await labels(app)).toEqual(['Pin #1', 'Pin #2']);

  // A third pin 50 px to the right. The pointer just above the second must get the card of the
  // second.
  await clickSheet(app, at(750, 500));
  await app.press('#qv-off-tool-btn');
  await hoverSheet(app, at(700, 475));
  await expect(page.locator('#qv-note-hover-card'), 'not that of its neighbour').toContainText('Pin #2');
});
