/** What was set, drawn or decided for one job does not reach the next. */
import { buildZipArchive } from '#core/zip/write';
import { gerberText } from '#engines/cam/fixtures/boards';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { textFile } from '#tests/bad-files/files';
import { type App, expect, test } from '#tests/driver';
import { auditText, clickSheet, openFiles, openPair, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';

/**
 * The text sits at the same place in each drawing, so two notes with different words differ in one
 * spot and two with the same words do not differ at all.
 */
const note = (name: string, text: string) => drawing(name, [{ texts: [{ x: 90, y: 90, text }] }]);

/**
 * The kinds come in the order in which the markups are held, so the checks cover order as well as
 * presence.
 */
const markups = ({ page }: App) => page.evaluate(() => window.QV_MEASURE.annotations.map(({ kind }) => kind));

const mirrored = ({ page }: App) => page.evaluate(() => [window.CMP.mirrorXA, window.CMP.mirrorXB]);

/**
 * The order matches the three controls that the first test fills in: 140, 4 and 6 there, and 40, 0
 * and 2 when nothing has been set.
 */
const settings = ({ page }: App) =>
  page.evaluate(() => [window.CompareParams.tol, window.CompareParams.edge, window.CompareParams.minpx]);

// Replacing Rev B alone is still the same job, while opening a pair starts another. The first half
// of the test checks what is kept, the second what is cleared.
test('a later Rev B keeps all but the approval stamp, and the next pair begins afresh', async ({ app }) => {
  await openPair(app, await note('a.pdf', 'M6'), await note('b.pdf', 'M6'));
  for (const [control, value] of [
    ['#qv-diff-thresh', '140'],
    ['#qv-edge-thresh', '4'],
    ['#qv-noise-thresh', '6'],
  ])
    await (await app.reach(control)).fill(value);
  await app.page.evaluate(() => window.toggleCompareSlotMirror('AB', 'x'));
  await settled(app);
  // The stamp is placed before the pin and 600 px away from it, so the list reads stamp, pin, and
  // neither click lands on the other markup.
  for (const [tool, x] of [
    ['#rib-stamp-app', 300],
    ['#rib-pin', 900],
  ] as const) {
    await app.press(tool);
    await clickSheet(app, { x, y: 700 });
    await settled(app);
  }
  expect(await markups(app)).toEqual(['stamp', 'pin']);

  await openFiles(app, [await note('c.pdf', 'M6')], 'B');
  expect(await markups(app)).toEqual(['pin']);
  // The stamp was given to the old Rev B and goes with it, but its removal is a step that can be
  // undone.
  await app.press('#rib-c-undo');
  expect(await markups(app)).toEqual(['stamp', 'pin']);

  expect(await settings(app)).toEqual([140, 4, 6]);
  expect(await mirrored(app)).toEqual([true, true]);

  // The mode is left switched on, so that the next pair shows whether it is reset.
  await app.press('#rib-ignore');
  await openPair(app, await note('next_a.pdf', '4x M6'), await note('next_b.pdf', '4x M8'));
  expect(await app.page.evaluate(() => window.CMP.ignMode)).toBe(false);
  // Undo is pressed on purpose: if the history of the last job had survived, its markups would
  // come back here.
  await app.press('#rib-c-undo');
  expect([await markups(app), await settings(app)]).toEqual([[], [40, 0, 2]]);
  expect(await mirrored(app)).toEqual([false, false]);
  // The notice names c.pdf and not b.pdf, because c.pdf was in slot B when the pair was replaced.
  await expect(app.page.locator('.review-set-aside')).toContainText('a.pdf and c.pdf was not saved');
  // M6 against M8 is the one difference. The s flag lets the pattern run across line breaks in the
  // report's text.
  expect(await auditText(app)).toMatch(/Total Defects: 1 .*PENDING REVIEW/s);

  // Clears the notice of the first job, so that its absence at the end speaks for the second job
  // alone.
  await app.page.locator('.review-set-aside').getByRole('button', { name: 'Discard' }).click();
  await app.press('#rib-pin');
  await clickSheet(app, { x: 900, y: 700 });
  // Once the session is saved, the pin is not lost with the next pair, and no notice of unsaved
  // work may follow.
  await app.saved(() => app.press('#rib-session-save'));
  await openPair(app, await note('third_a.pdf', 'M3'), await note('third_b.pdf', 'M4'));
  expect(await markups(app)).toEqual([]);
  await expect(app.page.locator('.review-set-aside')).toHaveCount(0);
});

test('the rules of a DXF comparison end with it, and nobody is asked about half of the next pair', async ({ app }) => {
  const dialog = app.page.locator('#qv-dxf-precompare-modal');
  const start = app.page.locator('#dxf-pre-start');
  // Opens one slot at a time, so there is a moment when the new file stands beside the other side
  // of the last job.
  const open = (slot: 'A' | 'B', name: string, more: string[], shift = 0) =>
    app.choose([plateFile(name, { more, shift })], () => app.press(`#rib-open${slot}`));
  await open('A', 'a.dxf', []);
  await settled(app);
  await open('B', 'b.dxf', []);
  // All three settings are moved, so that a rule carried over would change what the next
  // comparison finds.
  await dialog.getByLabel('Ignore TEXT/MTEXT').check();
  await dialog.locator('#dxf-pre-tol').fill('7');
  await dialog.locator('#dxf-pre-align').selectOption('center');
  await start.click();
  await settled(app);
  const leftOut = app.page.locator('#left-out');
  await expect(leftOut).toHaveText('Not compared: All DXF text; DXF changes within 7 mm');

  const hole = (text: string) => [record('TEXT', `8=NOTES 10=90 20=30 40=4 1=${text}`)];
  await open('A', 'next_a.dxf', hole('4x DIA 3.0'));
  // The dialog is also hidden before the file has been read. Waiting for the name first makes the
  // check below mean that nobody was asked.
  await expect.poll(() => app.page.evaluate(() => window.CMP.names.A)).toBe('next_a.dxf');
  await settled(app);
  await expect(dialog).toBeHidden();
  // A shift of 5 is below the old tolerance of 7, and the other change is in a text. The old rules
  // would have left both out, and the audit would have had nothing to count.
  await open('B', 'next_b.dxf', hole('4x DIA 8.0'), 5);
  await start.click({ timeout: 60_000 });
  await settled(app);
  await expect(leftOut).toBeHidden();
  expect(await auditText(app)).toMatch(/Total Defects: [1-9].*PENDING REVIEW/s);
});

test('a damaged archive leaves its side empty, and is not taken for the board that was there', async ({ app }) => {
  // Puts the same pads on a top and a bottom layer, zipped together as one board.
  const board = (pads: string) =>
    buildZipArchive(['gtl', 'gbl'].map((type) => textFile(`board.${type}`, gerberText(`%ADD10C,0.06*%D10*${pads}`))));
  // The second board is the first with one more pad, at X9000Y9000.
  const [old, next] = [board('X0Y0D03*X30000Y20000D03*'), board('X0Y0D03*X30000Y20000D03*X9000Y9000D03*')];
  const compare = async (names: string[], bytes: Uint8Array[]) => {
    await app.choose(
      names.map((name, index) => ({ name, bytes: bytes[index] })),
      () => app.press('#rib-openA'),
    );
    // Stops at the set-up dialog, so the caller can look at the pairing before it starts the
    // comparison.
    await app.page.locator('#cam-pre-start-cmp').waitFor({ timeout: 60_000 });
  };
  await compare(['revA.zip', 'revB.zip'], [old, next]);
  await app.press('#cam-pre-start-cmp');
  await settled(app);

  // A zip keeps its directory at the end, so the first 20 bytes cannot be read as an archive.
  // revB.zip moves to side A at the same time.
  await compare(['revB.zip', 'revC.zip'], [next, next.slice(0, 20)]);
  await expect(app.page.locator('#cam-pre-unreadable')).toContainText('revC.zip');
  await app.page.locator('.cam-pairing tbody tr', { hasText: 'revC.zip' }).locator('input').click();
  await app.press('#cam-pre-start-cmp');
  await settled(app);
  // Side B held revB.zip before. Had it stayed, that board would have been compared with itself
  // and found equal.
  expect(await app.page.evaluate(() => window.CMP.names.B)).toBe('');
});

test('a drawing that nobody has sent to PDF Studio does not turn up there', async ({ app, page }) => {
  await new DxfStudio(app).open(plateFile('sent.dxf'));
  await app.press('#dxf-st-to-pdf');
  await expect(page).toHaveTitle(/^sent\.pdf/);
  await app.showView('compare');
  await app.choose([plateFile('other.dxf', { holeX: 90 })], () => app.press('#rib-openA'));
  // The name shows that the file has reached slot A; until then its set-up dialog need not be
  // there to cancel.
  await expect.poll(() => page.evaluate(() => window.CMP.names.A)).toBe('other.dxf');
  await settled(app);
  await page.locator('#qv-dxf-precompare-modal').getByRole('button', { name: 'Cancel' }).click();
  // The answer is false because other.dxf was opened for comparison and not sent.
  expect(await page.evaluate(() => window.DXFStudio.syncToPDFStudioIfNeeded())).toBe(false);
  await app.showView('edit');
  // A list of one pattern also demands that there is exactly one tab.
  await expect(page.locator('#etabs .tab')).toHaveText([/sent\.pdf/]);
});
