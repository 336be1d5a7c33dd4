/*
 * Drives the whole app through the DXF dialogs, the comparison, DXF Studio and the export, and
 * checks what comes out: toasts, table rows, listed differences, pixels and saved files. Most
 * tests drop a pair of generated plates, go through the pre-compare dialog and wait until the
 * comparison has settled before reading anything. State with no visible sign is read from globals
 * on window. Saved drawings are read back with ezdxf, so the export is not judged by the app's own
 * parser.
 */
import type { NamedBytes } from '#bridge/native';
import { encodeUtf8 } from '#core/text';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { ONLY_B, UNCHANGED } from '#engines/raster';
import { type App, expect, test } from '#tests/driver';
import { approveAll, dragSheet, openPair, sendFile, settled, shownRegions } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import { drawing } from '../compare/fixtures/drawings';
import { plateFile } from './fixtures/plates';

const REV_A = plateFile('plate-a.dxf');
/**
 * Differs from Rev A in two ways: the hole sits at x = 60, and there is a line from (150, 20) to
 * (180, 20). The comma and the quotes in that line's layer name are there to test the escaping in
 * the CSV.
 */
const REV_B = plateFile('plate-b.dxf', {
  holeX: 60,
  more: [record('LINE', '8=SLOTS,"new" 10=150 20=20 11=180 21=20')],
});
/** Two holes of 10 mm, 10 mm apart, with the few pixels of the box around them. */
const MOVED_HOLE_SIZE = /\b(79|80)\d\.\d×(39|40|41)\d\.\d mil/;
/**
 * Just the signature that a binary DXF begins with, which is enough for the file to be refused.
 */
const BINARY = { name: 'binary.dxf', bytes: encodeUtf8('AutoCAD Binary DXF\r\n\x1a\0') };

const layerDialog = (app: App) => app.page.locator('#qv-dxf-precompare-modal');
/**
 * Finds the row in either dialog, since both have the class dxf-dialog and use the same table.
 */
const layerRow = (app: App, name: string) => app.page.locator(`.dxf-dialog tr[data-layer="${name}"]`);
/**
 * A string matches any part of a button's name, in either case, so it has to fit one button only
 * or the click fails.
 */
const press = (app: App, name: string | RegExp) =>
  app.page.locator('.dxf-dialog').getByRole('button', { name }).click();
const slotNames = (app: App) => app.page.evaluate(() => window.CMP.names);

/**
 * Both files go in one drop, and the wait makes sure the dialog is up before a test reads its
 * rows.
 */
async function dropPair(app: App, files: NamedBytes[] = [REV_A, REV_B]): Promise<void> {
  await app.drop(files, '#vp');
  await layerDialog(app).waitFor();
}

/**
 * Returns only when the comparison has settled; reading regions or pixels earlier could give those
 * of the sheet before.
 */
async function startComparison(app: App): Promise<void> {
  await app.page.click('#dxf-pre-start');
  await settled(app);
}

/**
 * Does not wait for a file. Callers that expect one wrap this in app.saved, the others read the
 * toast.
 */
async function exportDXF(app: App): Promise<void> {
  await app.press('#rib-export-dxf');
  await press(app, 'Export Layered DXF');
}

/** How many pixels of the sheet differ, and how many of those no listed difference covers. */
const pixelsOutsideRegions = (app: App): Promise<{ differing: number; outside: number }> =>
  app.page.evaluate(() => {
    // With nothing compared the defaults apply: classes is empty, the loop does not run and both
    // counts stay 0.
    const { classes = [], regions = [], W = 1 } = window.CMP.cur ?? {};
    const counts = { differing: 0, outside: 0 };
    for (let i = 0; i < classes.length; i++) {
      if (classes[i] === 0) continue;
      // The pixels lie row by row: with W = 100, index 250 is x = 50, y = 2.
      const [x, y] = [i % W, Math.floor(i / W)];
      counts.differing++;
      // The right and bottom edges do not belong to a region: one at x = 10 with a width of 5
      // covers 10 to 14.
      if (!regions.some((r) => x >= r.x && x < r.x + r.w && y >= r.y && y < r.y + r.h)) counts.outside++;
    }
    return counts;
  });

/**
 * The kinds found are sorted, so the expected ones must be given in alphabetical order, one for
 * each region.
 */
async function expectBoxedDifferences(app: App, kinds: string[]): Promise<void> {
  await settled(app);
  expect((await shownRegions(app)).map(({ kind }) => kind).sort()).toEqual(kinds);
  const { differing, outside } = await pixelsOutsideRegions(app);
  // Without this, a sheet with no differing pixels would pass the next check for want of anything
  // to cover.
  expect(differing).toBeGreaterThan(0);
  expect(outside).toBe(0);
}

test('two dropped drawings go through the layer dialog to boxed differences and a CSV', async ({ app }) => {
  await dropPair(app);
  // The moved hole counts as one circle gone and one new, both on the same layer.
  await expect(layerRow(app, 'HOLES')).toContainText('+1 / −1 Diff');
  await expect(layerRow(app, 'OUTLINE')).toContainText('Identical (1)');
  await press(app, 'Changed Layers Only');
  await expect(app.toast).toHaveText('Filtered to 2 layer(s) containing vector differences.');
  // The preset has taken OUTLINE out of the choice, so its status is no longer "Identical".
  await expect(layerRow(app, 'OUTLINE')).toContainText('Loaded');
  await startComparison(app);
  // The moved hole is in all three numbers: its circles are one added and one removed, and
  // together they are the modified pair. The new line makes the second addition.
  await expect(app.toast).toHaveText(
    /^Native DXF Vector Compare \(2\/\d layers\): \+2 Added, −1 Removed, 1 Modified\.$/,
  );
  // One region is for the new line and one for the moved hole, whose two circles are boxed
  // together.
  await expectBoxedDifferences(app, ['a', 'c']);
  await expect(app.page.locator('#defect-checklist-body')).toContainText(MOVED_HOLE_SIZE);

  await app.page.evaluate(() => window.showDXFWorkbenchModal('inspector'));
  const csv = await app.saved(() => press(app, 'Export Vector Diff CSV'));
  expect(csv.name).toBe('dxf_vector_diff.csv');
  // The first line begins with a byte order mark. Exactly four lines are allowed, so a line break
  // at the end would fail as an empty fifth. In the layer name, the quotes are doubled as CSV
  // asks.
  expect(csv.text.split('\r\n')).toEqual([
    '\uFEFFchange,entity_type,layer,details',
    expect.stringMatching(/^ADDED,CIRCLE,"HOLES",".*60\.00.*"$/),
    expect.stringMatching(/^ADDED,LINE,"SLOTS,""new""",/),
    expect.stringMatching(/^REMOVED,CIRCLE,"HOLES",/),
  ]);
});

test('a change that cannot be shown is listed for review, and a save says what it drops', async ({ app }) => {
  // The two files differ only in the value of a TOLERANCE entity, which the sheet does not draw.
  const withFlatness = (name: string, value: number) => plateFile(name, { more: [record('TOLERANCE', `1=${value}`)] });
  await dropPair(app, [withFlatness('a.dxf', 0.1), withFlatness('b.dxf', 0.2)]);
  await expect(layerDialog(app)).toContainText('Rev A: 1 TOLERANCE. Rev B: 1 TOLERANCE.');
  await startComparison(app);
  await expect(app.toast).toContainText('0 Modified. Also changed, but not shown: TOLERANCE.');
  // The change has an entry in the list although no entity counts as added, removed or modified.
  expect(await shownRegions(app)).toHaveLength(1);
  await app.page.locator('.defect-item').click();
  await expect(app.page.locator('#diffs-pane')).toContainText('TOLERANCE changed, but cannot be shown');
  // The export goes ahead without the entity, and its toast has to say so.
  await app.saved(() => exportDXF(app));
  await expect(app.toast).toContainText('Not in the saved file: 1 TOLERANCE.');
});

test('the boxes follow a swap and a turn, and review marks do not pass to other differences', async ({ app }) => {
  await dropPair(app, [REV_A, plateFile('b.dxf', { more: [record('CIRCLE', '8=HOLES 10=150 20=30 40=8')] })]);
  await startComparison(app);
  await expectBoxedDifferences(app, ['a']);
  // After the swap the extra circle is only in Rev A, so the same difference must come back as a
  // removal.
  await app.press('#rib-swap');
  await expect.poll(() => slotNames(app)).toEqual({ A: 'b.dxf', B: 'plate-a.dxf' });
  // Both sheets are turned, one after the other, so they match again and only the circle remains
  // as a difference.
  await app.page.getByRole('button', { name: 'A↻' }).click();
  await app.page.getByRole('button', { name: /^B[↻:]/ }).click();
  await expectBoxedDifferences(app, ['r']);

  await approveAll(app);
  // Reopens the dialog, changes something if asked, compares again and counts the review marks
  // that are left.
  const marksAfterDialog = async (change?: () => Promise<void>) => {
    await app.press('#rib-dxf-precompare');
    await change?.();
    await startComparison(app);
    return app.page.evaluate(() => Object.keys(window.CMP.done).length);
  };
  // The same comparison run again keeps its one mark.
  expect(await marksAfterDialog()).toBe(1);
  // Without HOLES the approved difference is gone, and its mark must not stay behind for another.
  expect(await marksAfterDialog(() => layerRow(app, 'HOLES').getByRole('checkbox').uncheck())).toBe(0);
});

test('a changed note has no colour where it is the same, and its row tells all of the change', async ({ app }) => {
  // The texts are the same up to the tail "-T6", so Rev B only adds ink and Rev A has none of its
  // own.
  const noted = (alloy: string) =>
    plateFile(`${alloy}.dxf`, { more: [record('TEXT', `8=NOTES 10=60 20=30 40=4 1=ALUMINIUM-ALLOY-AL-${alloy}`)] });
  await dropPair(app, [noted('6061'), noted('6061-T6')]);
  await startComparison(app);
  // No other class may occur, such as one for ink only in Rev A. A Set keeps the order of first
  // appearance, so the list also starts with an unchanged pixel.
  expect(await app.page.evaluate(() => [...new Set(window.CMP.cur?.classes)])).toEqual([UNCHANGED, ONLY_B]);

  await app.page.locator('.defect-item').getByRole('button').click();
  const summary = app.page.locator('.defect-item .defect-summary');
  await expect(summary).toContainText('6061-T6');
  await expect(summary).toBeInViewport({ ratio: 1 });
  // A difference of 0 means that no text is cut off at the side of the row.
  expect(await summary.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
});

test('what only the entities tell stays listed under any alignment, or is a reservation', async ({ app }) => {
  // The pin has the same place on the plate in every file: with a shift of 3, the plate moves and
  // the pin's centre goes from x = 150 to 153. Only its layer differs, so on aligned sheets no
  // pixel tells the change.
  const withPin = (name: string, layer: string, shift: number) =>
    plateFile(name, { shift, more: [record('CIRCLE', `8=${layer} 10=${150 + shift} 20=30 40=2`)] });
  const outcome = async () => {
    await settled(app);
    const layers = (await shownRegions(app)).map(({ dxfLayer }) => dxfLayer);
    return { layers: layers.sort(), problem: await app.page.evaluate(() => window.CMP.cur?.problem) };
  };
  // Turns Rev B alone, so the two sheets no longer lie the same way.
  const turnB = () => app.page.getByRole('button', { name: /^B[↻:]/ }).click();

  await dropPair(app, [withPin('a.dxf', 'HOLES', 0), withPin('b.dxf', 'NOTES', 0)]);
  await startComparison(app);
  await turnB();
  // The turn may bring other regions with it, so the test asks only that the pin's layer is among
  // them.
  expect(await outcome()).toEqual({ layers: expect.arrayContaining(['NOTES']), problem: null });

  await dropPair(app, [withPin('a.dxf', 'HOLES', 0), withPin('moved.dxf', 'NOTES', 3)]);
  await startComparison(app);
  // The result before auto-align, kept because undo has to lead back to exactly this.
  const apart = await outcome();
  for (const [button, found] of [
    ['#rib-autoalign', { layers: ['NOTES'], problem: null }],
    ['#rib-c-undo', apart],
    ['#rib-c-redo', { layers: ['NOTES'], problem: null }],
  ] as const) {
    await app.press(button);
    // The button is given as the message, so a failure tells which step of the loop it was.
    expect(await outcome(), button).toEqual(found);
  }
  expect((await pixelsOutsideRegions(app)).outside).toBe(0);
  await app.page.evaluate(() => window.showDXFWorkbenchModal('inspector'));
  const csv = await app.saved(() => press(app, 'Export Vector Diff CSV'));
  // The pin is listed twice, as removed from HOLES and as added on NOTES. The shift of the plate
  // adds no rows.
  expect(csv.text.match(/^(ADDED|REMOVED)/gm)).toHaveLength(2);
  await app.pressKeys('Escape');
  await turnB();
  expect(await outcome()).toEqual({ layers: expect.arrayContaining(['NOTES']), problem: null });

  await dropPair(app, [withPin('a.dxf', 'HOLES', 0), withPin('moved.dxf', 'NOTES', 3)]);
  // With the shared origin the shift of 3 is not evened out. Once Rev B is turned as well, the app
  // has to say that something was not compared instead of passing over it.
  await app.page.selectOption('#dxf-pre-align', 'origin');
  await startComparison(app);
  await turnB();
  expect((await outcome()).problem).toContain('were not compared');
});

test('a removed layer is unsaved work until its export is written', async ({ app }) => {
  await dropPair(app, [REV_A, plateFile('plate-b.dxf', { holeX: 60 })]);
  const holes = layerRow(app, 'HOLES');
  await holes.getByRole('button', { name: 'Lock' }).click();
  await holes.getByRole('button', { name: 'Remove' }).click();
  await expect(app.toast).toHaveText('Layer "HOLES" is locked. Unlock it first before removing.');
  // A refused removal and a lock leave nothing to save.
  expect(await app.page.evaluate(() => window.isDirty())).toBe(false);
  await holes.getByRole('button', { name: 'Locked' }).click();
  await holes.getByRole('button', { name: 'Remove' }).click();
  // The count covers both drawings, which have one hole each.
  await expect(app.toast).toHaveText('Removed layer "HOLES" (2 entities deleted).');
  await startComparison(app);
  expect(await app.page.evaluate(() => window.isDirty())).toBe(true);

  const pdf = await drawing('other.pdf', [{}]);
  // A PDF, a drawing, and both together must each raise the question about Rev B's unsaved edits.
  // The button pressed here turns the new files down, so both slots keep their names.
  for (const files of [[pdf], [REV_B], [REV_B, pdf]]) {
    await app.drop(files, '#vp');
    await expect(app.dialog).toContainText('plate-b.dxf (Rev B)');
    await app.dialog.locator('#dC').click();
    await settled(app);
    expect(await slotNames(app)).toEqual({ A: 'plate-a.dxf', B: 'plate-b.dxf' });
  }

  const saved = await app.saved(() => exportDXF(app));
  expect(saved.name).toBe('plate-b_Modified.dxf');
  const { problems, layers, entities } = readWithEzdxf(saved.text);
  // The reader finds no problems, the removed layer is gone from the layer table too, and two
  // entities are left.
  expect([problems, layers.includes('HOLES'), entities.length]).toEqual([[], false, 2]);
  // From here on writing fails, which must show as a toast with the system's reason.
  await app.failWrites();
  await exportDXF(app);
  await expect(app.toast).toHaveText('DXF Export failed: No space left on device');

  // The first export was written, so this drop goes through without a question. The PDF takes Rev
  // B's slot, and the drawing that was there is let go.
  await app.drop([pdf], '#vp');
  await expect.poll(() => slotNames(app)).toEqual({ A: 'plate-a.dxf', B: 'other.pdf' });
  expect(await app.page.evaluate(() => window.DXFState.parsedB)).toBeNull();
});

test('an unreadable file changes nothing, and a new drawing is not compared with an old Rev B', async ({ app }) => {
  await dropPair(app);
  await startComparison(app);
  // One of the two files could be read, but neither may be taken; Rev A keeps its name.
  await app.drop([plateFile('next.dxf'), BINARY], '#vp');
  await expect(app.toast).toHaveText(
    'Could not open binary.dxf: Invalid or binary DXF format. Please provide standard ASCII DXF.',
  );
  expect(await app.page.evaluate(() => window.DXFState.nameA)).toBe('plate-a.dxf');

  await app.choose([plateFile('next.dxf')], () => app.press('#rib-cad-import'));
  await expect(app.toast).toContainText('into Slot A');
  // A single new drawing goes into slot A and empties slot B, and the old entity diff goes with
  // it. Otherwise the new drawing would stand against a revision it has nothing to do with.
  expect(await slotNames(app)).toEqual({ A: 'next.dxf', B: '' });
  expect(await app.page.evaluate(() => window.DXFState.lastEntityDiff)).toBeNull();

  await app.page.getByRole('button', { name: 'Close Rev A' }).click();
  await expect.poll(() => app.page.evaluate(() => window.DXFState.parsedA)).toBeNull();
});

test('an edit in DXF Studio is drawn anew where its drawing is compared, and leaves other documents alone', async ({
  app,
}) => {
  const print = await drawing('print.pdf', [{}]);
  const studio = new DxfStudio(app);
  // Deletes the entity at (55, 70) of the drawing, which leaves two, then goes back to Compare and
  // tells what the slots hold.
  const namesAfterEdit = async () => {
    await studio.click({ x: 55, y: 70 });
    await app.page.keyboard.press('Delete');
    await expect.poll(() => studio.entities()).toHaveLength(2);
    await app.showView('compare');
    await settled(app);
    return slotNames(app);
  };
  await openPair(app, await drawing('old.pdf', [{}]), print);
  await studio.open(plateFile('plate.dxf'));
  // Compare held two PDFs while the plate was open only in DXF Studio, so the edit must not put it
  // into a slot.
  expect(await namesAfterEdit()).toEqual({ A: 'old.pdf', B: 'print.pdf' });

  await app.drop([plateFile('plate.dxf'), print], '#vp');
  await app.dialog.locator('#dOk').click();
  await expect.poll(() => slotNames(app)).toEqual({ A: 'plate.dxf', B: 'print.pdf' });
  await settled(app);
  await app.showView('dxf');
  // Now the plate itself is in slot A, so the edit belongs to what is compared, and the names stay
  // the same.
  expect(await namesAfterEdit()).toEqual({ A: 'plate.dxf', B: 'print.pdf' });
  // Showing Compare has taken the edit in, so no change from the studio is left waiting.
  expect(await app.page.evaluate(() => window.DXFState._studioDirty)).toBe(false);
});

test('files handed over one by one fill the slots, and a drawing can stand against a PDF', async ({ app }) => {
  // Set so that files handed over by a call on window are opened without waiting for an answer.
  await app.page.evaluate(() => Object.assign(window, { __autoConfirmDXF: true }));
  await app.showView('dxf');
  // The files come in separate calls: the first has to fill slot A, and the second slot B rather
  // than replace it.
  for (const file of [REV_A, REV_B]) {
    await app.page.evaluate(
      ({ bytes, name }) => window.openExternalCADOrCAM(bytes, name),
      await sendFile(app.page, file),
    );
  }
  await expect(app.toast).toContainText('Opened DXF: plate-b.dxf');
  await expect(app.page.locator('body')).toHaveAttribute('data-view', 'dxf');
  await app.showView('compare');
  // The same two differences as for a pair dropped together, though no dialog was gone through.
  await expectBoxedDifferences(app, ['a', 'c']);

  await app.drop([plateFile('drawing.dxf'), await drawing('print.pdf', [{}])], '#vp');
  await expect.poll(() => slotNames(app)).toEqual({ A: 'drawing.dxf', B: 'print.pdf' });
  expect((await settled(app)).compared).toEqual([1]);
});

test('drawings after a board have their own scale and differences, and their layers in the side pane', async ({
  app,
}) => {
  // A small Gerber file in inches with four decimals, so X10000 is 1 inch: one stroke from (0, 0)
  // to (1, 1) with a round aperture of 0.010 inch.
  const gerber = '%FSLAX24Y24*%\n%MOIN*%\n%ADD10C,0.010*%\nD10*\nX0Y0D02*\nX10000Y10000D01*\nM02*\n';
  const openBoard = async () =>
    app.page.evaluate(
      ({ bytes, name }) => Object.assign(window, { __autoConfirmCAM: true }).openExternalCADOrCAM(bytes, name, '', 'A'),
      await sendFile(app.page, { name: 'top.gtl', bytes: encodeUtf8(gerber) }),
    );
  expect(await openBoard()).toBe(true);
  await dropPair(app);
  await startComparison(app);
  await expectBoxedDifferences(app, ['a', 'c']);
  // The size in mils is the one found without a board, which shows that the board's scale has not
  // carried over.
  await expect(app.page.locator('#defect-checklist-body')).toContainText(MOVED_HOLE_SIZE);

  await app.page.getByRole('tab', { name: 'CAM/DFM' }).click();
  const section = app.page.locator('.dxf-pane-section');
  // The pane has no Apply button: freezing HOLES redraws at once and leaves only the new line as a
  // difference.
  await section.locator('[data-layer=HOLES]').getByRole('button', { name: 'Freeze' }).click();
  await expectBoxedDifferences(app, ['a']);
  await openBoard();
  // With the board open again, the drawings are no longer what is shown, so their layers leave the
  // pane.
  await expect(section).toBeHidden();
});

test('the workbench applies its ticks and background only on Apply', async ({ app }) => {
  await dropPair(app);
  await press(app, 'Full Layer & Export Workbench');
  await press(app, '+ New Layer');
  await app.answer({ name: 'EXTRA' });
  await layerRow(app, 'EXTRA').waitFor();
  await press(app, 'Purge Unused');
  await expect(app.toast).toHaveText('Purged 2 unused layer(s).');
  await layerRow(app, 'HOLES').getByRole('checkbox', { name: 'Include in DXF Compare' }).uncheck();
  await app.page.getByRole('combobox', { name: 'Paper Background' }).selectOption('#ffffff');
  // The tick so far exists only in the workbench's draft, so the shared choice must still have the
  // layer.
  expect(await app.page.evaluate(() => window.DXFState.comparedLayers.has('HOLES'))).toBe(true);
  await press(app, 'Apply Layer & Display Settings');
  await expect(app.toast).toContainText('Updated Native DXF View');
  await expectBoxedDifferences(app, ['a']);
  // The white background picked above has reached the sheet along with the ticks.
  expect(await app.page.evaluate(() => window.CMP.mode)).toBe('paper');
});

test('a PDF page is converted with a cloud on its difference and without what is blacked out', async ({ app }) => {
  const texts = [
    { text: 'PUBLIC', x: 36, y: 36 },
    { text: 'SECRET', x: 240, y: 120 },
  ];
  // Both pages carry the same two texts, and only Rev B has the square, which makes the one
  // difference.
  const revB = await drawing('b.pdf', [{ texts, squares: [{ x: 144, y: 72 }] }]);
  await openPair(app, await drawing('a.pdf', [{ texts }]), revB);
  await app.press('#rib-redact');
  // The rectangle dragged here, in sheet coordinates, covers the text SECRET.
  await dragSheet(app, [
    { x: 950, y: 420 },
    { x: 1200, y: 580 },
  ]);

  await app.press('#rib-export-dxf');
  await app.page.getByRole('checkbox', { name: 'MARKUPS' }).uncheck();
  const saved = await app.saved(() => press(app, 'Export Layered DXF'));
  expect(saved.name).toBe('a_mils.dxf');
  const { problems, units, entities } = readWithEzdxf(saved.text);
  expect([problems, units]).toEqual([[], 9]);
  // Entities without text are skipped. SECRET must be missing altogether, not just covered, and
  // PUBLIC must come once although both pages have it. The remaining text is the label of the
  // difference.
  expect(entities.flatMap(({ text }) => text ?? []).sort()).toEqual(['#1 ADDED', 'PUBLIC']);
});

test('with nothing in Compare, the page of PDF Studio is converted', async ({ app }) => {
  // Nothing is open anywhere yet, so there is no page to convert and a toast says so.
  await exportDXF(app);
  await expect(app.toast).toHaveText('Please open a PDF or CAD drawing first before exporting DXF.');
  await app.showView('edit');
  await app.drop([await drawing('studio.pdf', [{ texts: [{ text: 'STUDIO', x: 36, y: 36 }] }])], '#view-edit');
  await expect(app.page).toHaveTitle(/studio\.pdf/);
  await app.idle();
  await app.showView('compare');
  // Compare is still empty, so the file takes its name and text from the document open in PDF
  // Studio.
  const saved = await app.saved(() => exportDXF(app));
  expect([saved.name, saved.text.includes('STUDIO')]).toEqual(['studio_mils.dxf', true]);

  await app.showView('edit');
  const studio = new PdfStudio(app);
  const { x, base } = await app.page.evaluate(() => window.QE.E.titems[0]);
  await studio.chooseTool('edittext');
  // Aims a little to the right of the text's start and just above its baseline, so the click lands
  // on the letters.
  await studio.click({ x: x + 5, y: base - 3 });
  await app.page.keyboard.type('REVISED\n');
  await app.showView('compare');
  const edited = readWithEzdxf((await app.saved(() => exportDXF(app))).text);
  // The export has to carry the edit: the new text is there, and STUDIO, which it replaced, is
  // not.
  expect(edited.entities.flatMap(({ text }) => text ?? [])).toEqual(['REVISED']);
});
