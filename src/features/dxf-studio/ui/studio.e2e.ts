/*
 * Drives the studio in a real browser, from the command bar, ribbon, inspector and canvas to saved
 * files and the compare and PDF views. Drawings are generated from short records, so the expected
 * counts and sizes can be worked out from the fixtures. Results are checked in the page's text, in
 * its global state and in the written files, one of which is also read by ezdxf. Steps within a
 * test build on each other, so their order matters.
 */
import type { Page } from '@playwright/test';
import { block, dxfFile, type FileParts, record } from '#engines/dxf/fixtures/dxf-text';
import { expect, test } from '#tests/driver';
import { DxfStudio, dxfFileOf } from '#tests/driver/dxf-studio';
import { readWithEzdxf } from '#tests/readers/ezdxf';

/**
 * Value 4 of $INSUNITS means millimetres. The parts are spread last, so a header given by a test
 * would replace this one.
 */
const drawing = (name: string, parts: FileParts) => dxfFileOf(name, dxfFile({ header: '9=$INSUNITS 70=4', ...parts }));

/**
 * A closed 200 × 100 rectangle from the origin; flag 70=1 closes it. The vertex, margin and scale
 * checks below rest on these numbers.
 */
const FRAME = record('LWPOLYLINE', '8=0 70=1 10=0 20=0 10=200 20=0 10=200 20=100 10=0 20=100');

/** Four holes, the first of the given radius, and a block with one more. */
const plate = (name: string, radius: number) =>
  drawing(name, {
    blocks: [block('BOSS', record('CIRCLE', '8=HOLES 10=0 20=0 40=2'))],
    entities: [
      FRAME,
      ...[radius, 5, 5, 5].map((r, index) => record('CIRCLE', `8=HOLES 10=${40 * (index + 1)} 20=30 40=${r}`)),
      record('INSERT', '8=0 2=BOSS 10=100 20=70'),
    ],
  });

/**
 * Waits for each line before sending the next, because points belong to the tool that an earlier
 * line started.
 */
async function type(page: Page, ...lines: string[]): Promise<void> {
  for (const line of lines) await enter(page, '#dxf-cmd-input', line);
}

async function enter(page: Page, field: string, text: string): Promise<void> {
  await page.fill(field, text);
  await page.press(field, 'Enter');
}

const isDirty = (page: Page): Promise<boolean> => page.evaluate(() => window.isDirty());

test('starts a sheet, draws on it from the command bar and saves it', async ({ app, page }) => {
  const [status, log] = [page.locator('#dxf-st-sel-info'), page.locator('#dxf-cmd-log')];
  await app.showView('dxf');
  await expect(page.locator('#dxf-viewcube-hud')).toBeHidden();
  await page.click('#dxf-empty-new-mm');
  await expect(status).toHaveText('Slot B · Layer: BOARD_OUTLINE · Entities: 1 · Selected: 0');
  await expect(page.locator('#dxf-layer-count-pill')).toHaveText('13/13');
  await expect(page.locator('#dxf-st-coords')).toContainText('Zoom: 100%');
  await expect(page.locator('#dxf-st-undo')).toBeDisabled();

  // The points become (10,10), (60,10) and (60,40), which makes two lines beside the sheet's one
  // entity. Cancel therefore leads to 1 and Rewind back to 3.
  await type(page, 'L', '10,10', '@50,0', '@0,30');
  await expect(log).toHaveText('LINE segment (60.00, 10.00) → (60.00, 40.00). Click next point or press Esc.');
  await expect(page.locator('#dxf-active-tool-name')).toHaveText('Tool: LINE');
  await page.click('#dxf-cancel-tool-btn');
  await expect(status).toContainText('Entities: 1');
  await page.click('#dxf-rewind-tool-btn');
  await expect(status).toContainText('Entities: 3');
  await page.click('#dxf-finish-tool-btn');
  await expect(log).toHaveText('✓ Done — Saved 2 CAD part(s) at checkpoint. Click modelspace to start next new line!');

  // The 2 is the radius, and the two points pick the lines that meet at (60,10). Undoing the
  // fillet keeps it out of the final count.
  await type(page, 'F', '2', '30,10', '60,30');
  await expect(log).toHaveText('Applied Fillet (R=2) between two intersecting lines.');
  await type(page, 'U');
  await expect(log).toHaveText('Undone: Fillet Lines');
  // A 10 × 20 rectangle has length 2 × (10 + 20) = 60 and area 200. Exploding and joining turn it
  // into four lines and back into one outline, which the array then copies.
  await type(page, 'REC', '20,20', '30,40', 'AREA');
  await expect(log).toHaveText('AREA / MEASUREGEOM (1 ent): Length = 60 mm | Area = 200 mm² | Span = 10 × 20 mm');
  await type(page, 'X');
  await expect(log).toHaveText('Exploded 1 compound entity(s) into 4 primitive segments.');
  await type(page, 'J');
  await expect(log).toHaveText('JOIN: Merged 4 segments into a closed LWPOLYLINE (4 vertices).');
  // Only the rows are filled in; the 3 columns were already set. Of 2 × 3 places one is the
  // original, leaving 5 copies, and 1 + 2 + 1 + 5 makes the 9 entities expected below.
  await (await app.reach('#dxf-st-arr-r')).fill('2');
  await app.press('#dxf-st-array-rect');
  await expect(log).toHaveText('ARRAYRECT: Created 5 arrayed copies (2 rows × 3 cols, ΔX=20, ΔY=20).');
  await page.press('#dxf-cmd-input', 'Escape');
  await expect(status).toContainText('Entities: 9 · Selected: 0');

  expect(await isDirty(page)).toBe(true);
  const file = await app.saved(() => app.press('#dxf-st-save'));
  expect(file.name).toBe('Blank_Drawing_RevB_mm_Edited.dxf');
  // The text must open with a group code on a line of its own, ended by CRLF.
  expect(file.text).toMatch(/^ *\d+\r\n/);
  expect(readWithEzdxf(file.text)).toMatchObject({ units: 4, problems: [], entities: { length: 9 } });
  await expect(log).toContainText('Saved AutoCAD DXF: ');
  expect(await isDirty(page)).toBe(false);

  await type(page, 'C', '100,70', '110,70');
  // A failed write must be reported in both places and leave the drawing marked as unsaved, or the
  // user could close it and lose the circle.
  await app.failWrites();
  await app.press('#dxf-st-save');
  await expect(app.toast).toContainText('No space left on device');
  await expect(log).toContainText('No space left on device');
  expect(await isDirty(page)).toBe(true);
});

test('lists the differences of a pair, edits one away, and removes a layer from both', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  const inspector = page.locator('#dxf-props-body');
  // The plates differ in one hole only, with radius 5 against 6.
  await studio.open(plate('a.dxf', 5), plate('b.dxf', 6));
  await expect(page.locator('#dxf-st-sel-info')).toContainText('Vector Overlay A↔B');
  await expect(inspector).toContainText('Native Vector Diffs (3)');
  await inspector.getByText('MODIFIED').click();
  // An emptied field must not count as an edit, so undo stays disabled. Entering 5 then makes the
  // two revisions equal.
  await enter(page, '#dxf-props-body [data-field=r]', '');
  await expect(page.locator('#dxf-st-undo')).toBeDisabled();
  await enter(page, '#dxf-props-body [data-field=r]', '5');
  expect(await page.evaluate(() => window.DXFState.lastEntityDiff?.added)).toEqual([]);
  await page.click('#dxf-prop-clear-sel');
  await expect(inspector).toContainText('Native Vector Diffs (0)');

  // The padded, lower-case text must still find the HOLES layer.
  await page.fill('#dxf-layer-search', ' hol ');
  const holes = page.locator('.dxf-lyr-card');
  await holes.getByTitle('Click to Lock').click();
  await holes.getByTitle('Remove / Delete').click();
  await expect(app.toast).toHaveText('Layer "HOLES" is LOCKED. Unlock it first before removing.');
  await holes.getByTitle('Click to Unlock').click();
  // Four holes in each of two drawings make 8; the circle inside BOSS is not part of that number.
  // A single undo has to restore both sides: A is back to 6 entities, namely the frame, four holes
  // and the insert.
  await holes.getByTitle('Remove / Delete').click();
  await expect(app.toast).toHaveText('Removed layer "HOLES" and deleted 8 entity(s).');
  await app.press('#dxf-st-undo');
  await expect(holes.locator('.dxf-lyr-count')).toHaveText('4');
  expect(await studio.entities('A')).toHaveLength(6);
  expect(await page.evaluate(() => window.DXFState.parsedA?._getBlock('BOSS')?.entities.length)).toBe(1);

  await type(page, 'C', '100,50', '110,50');
  await app.showView('compare');
  await expect(page.locator('#view-compare')).toContainText('1 Added');

  await app.showView('dxf');
  await app.press('#dxf-st-send-cmp');
  await expect(page.locator('#view-compare')).toBeVisible();
  await expect(page.locator('#dxf-pre-box-mils')).toBeVisible();
});

test('saves a value that is still being typed, and counts a half-drawn polyline as unsaved', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  await studio.open(plate('plate.dxf', 5));
  await studio.click({ x: 40, y: 35 });
  // Filled without Enter, so the value is still pending when the shortcut arrives. It must appear
  // in the file after group code 40, which holds a circle's radius.
  await page.fill('#dxf-props-body [data-field=r]', '7.25');
  const file = await app.saved(() => page.keyboard.press('Control+s'));
  expect(file.text).toMatch(/40\r\n7\.25/);
  await expect.poll(() => isDirty(page)).toBe(false);

  // Two points without Done leave the polyline unfinished. Both ways of replacing the drawing,
  // dropping files and typing NEW, must still ask first.
  await type(page, 'PL', '0,0', '10,5');
  expect(await isDirty(page)).toBe(true);
  await app.drop([plate('next.dxf', 4), plate('other.dxf', 6)], '#view-dxf');
  await expect(page.getByRole('dialog')).toContainText('Replacing plate_Edited.dxf (Rev B) will lose them.');
  await page.keyboard.press('Escape');
  await type(page, 'NEW');
  await expect(page.getByRole('dialog')).toContainText('Replacing plate_Edited.dxf (Rev B) will lose them.');
});

test('a half-drawn polyline is finished when its drawing is exported or left', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  await studio.open(plate('a.dxf', 5), plate('b.dxf', 6));
  const before = (await studio.entities('B')).length;
  await type(page, 'PL', '0,0', '10,5');
  await app.saved(() => app.press('#dxf-st-svg'));
  expect(await studio.entities('B')).toHaveLength(before + 1);
  // There is no PL here: the tool stays active after the export, so these points start a second
  // polyline. Switching to slot A must finish it in B.
  await type(page, '0,0', '10,5');
  await (await app.reach('#dxf-st-slot-sel')).selectOption('A');
  expect(await studio.entities('B')).toHaveLength(before + 2);
});

test('saving counts as Done', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  await studio.open(plate('plate.dxf', 5));
  const before = (await studio.entities()).length;
  // The finished circle and the half-drawn polyline are the two entities added to the count below.
  await type(page, 'C', '0,0', '3,0', 'PL', '0,0', '10,5');
  await app.saved(() => page.keyboard.press('Control+s'));
  await expect.poll(() => isDirty(page)).toBe(false);

  // Cancel may take away only the line drawn since the save. Going back further would drop the
  // circle and polyline that are already in the file.
  await type(page, 'L', '1,1', '2,2');
  await app.press('#dxf-cancel-tool-btn');
  expect(await studio.entities()).toHaveLength(before + 2);
});

test('a fitted drawing follows the window and the split view until it is zoomed', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  const zoom = () => page.evaluate(() => window.DXFStudio.StudioState.zoom);
  await studio.open(plate('a.dxf', 5), plate('b.dxf', 6));
  const inWholeCanvas = await zoom();
  await (await app.reach('#dxf-st-slot-sel')).selectOption('side');
  const inLargeWindow = await zoom();
  // The split view must more than halve the fitted zoom, and the smaller window below must more
  // than halve it again.
  expect(inLargeWindow).toBeLessThan(inWholeCanvas / 2);
  await page.setViewportSize({ width: 980, height: 600 });
  await expect.poll(zoom).toBeLessThan(inLargeWindow / 2);

  // Zooming by hand ends the fitting. The wait for a frame further down gives an unwanted refit
  // time to show before the zoom is compared.
  await page.evaluate(() => window.ACT.dxfZoomIn());
  const chosen = await zoom();
  await page.setViewportSize({ width: 1500, height: 920 });
  await studio.nextFrame();
  expect(await zoom()).toBe(chosen);
});

test('gives what was typed or picked to the entity it was meant for, one undo step each', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  await studio.open(plate('plate.dxf', 5));
  await studio.click({ x: 40, y: 35 });
  // Neither value is confirmed with Enter; clicking the second circle must commit both to the
  // first. The slice skips the frame at index 0.
  await page.fill('#dxf-prop-col', '#ff8800');
  await page.fill('#dxf-props-body [data-field=r]', '8');
  await studio.click({ x: 80, y: 35 });
  expect((await studio.entities()).slice(1, 3)).toMatchObject([{ r: 8, customHex: '#ff8800' }, { r: 5 }]);

  await studio.click({ x: 150, y: 0 });
  // Vertex 2 is the corner (200,100) and axis 1 its Y, so only 100 changes, to 120.
  await enter(page, '[data-vertex="2"][data-axis="1"]', '120');
  expect((await studio.entities())[0]).toMatchObject({ points: { 2: { 0: 200, 1: 120 } } });
  const steps = await page.evaluate(() => window.DXFStudio.StudioState.undoStack.map(({ label }) => label));
  expect(steps).toEqual(['Change Entity Color', 'Edit CIRCLE r', 'Edit Polyline Vertex']);

  await page.click('[data-dxf-pane=layers]');
  await page.click('#dxf-toggle-right-dock');
  await expect(studio.canvas).toHaveAttribute('width', '1500');
});

test('exports pictures, and keeps the copy in PDF Studio up to date', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  await studio.open(drawing('plan.DXF', { entities: [FRAME] }));
  const svg = await app.saved(() => app.press('#dxf-st-svg'));
  // A margin of 10 around the 200 × 100 frame gives 220 × 120. SVG's Y runs downwards, so the top
  // edge lies at -(100 + 10) = -110.
  expect(svg).toMatchObject({ name: 'plan.svg', text: expect.stringContaining('"-10.000 -110.000 220.000 120.000"') });
  const png = await app.saved(() => app.press('#dxf-st-png'));
  // The dot stands for the first byte of the PNG signature, which is not an ASCII character.
  expect(png).toMatchObject({ name: 'plan_Modelspace.png', text: expect.stringMatching(/^.PNG/) });
  expect(await isDirty(page)).toBe(false);

  await app.press('#dxf-st-to-pdf');
  await expect(app.toast).toHaveText('Opened plan.DXF as Vector PDF in PDF Studio.');
  await expect(page).toHaveTitle(/^plan\.pdf/);
  await expect(page.locator('#esz')).toContainText('1 page');
  const scale = await page.evaluate(() => window.QE.E.calPtsPerInch);
  // The page's 1100 pt less 2 × 20 leave 1060 pt for 200 mm, so 5.3 pt per mm, or 134.62 pt per
  // inch.
  expect(scale, '200 mm across a page of 1100 pt with 20 pt of margin').toBeCloseTo((1060 / 200) * 25.4);
  expect(await page.evaluate(() => window.DXFStudio.syncToPDFStudioIfNeeded())).toBe(false);

  await app.showView('dxf');
  await type(page, 'C', '100,50', '110,50');
  const shownSize = () => page.evaluate(() => window.QE.E.bytes?.length);
  const earlierSize = await shownSize();
  await app.showView('edit');
  await expect.poll(shownSize).not.toBe(earlierSize);
  // The changed drawing must replace the copy that is already open instead of adding a second tab.
  await expect(page.locator('#etabs .tab')).toHaveCount(1);

  await app.showView('dxf');
  await type(page, 'C', '50,50', '60,50');
  await page.evaluate(() =>
    Object.assign(window.DXFState.parsedB ?? {}, {
      // Set on the object itself, this hides the class's method and makes the conversion fail. The
      // circle drawn just before leaves the copy out of date, so that a conversion is attempted at
      // all.
      toVectorPDFBytes: () => Promise.reject(new Error('Out of memory')),
    }),
  );
  await app.showView('edit');
  await expect(app.toast).toHaveText('Could not convert DXF to PDF Studio: Out of memory');
});
