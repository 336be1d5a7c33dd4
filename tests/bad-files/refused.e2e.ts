/*
 * Brings unreadable files in by dialog, by drop and as the shell does, and checks that the program
 * says so and keeps what it had. Each test opens some work and hands `expectRefused` a table of
 * roads and file sets. The state is read once before the table and compared after every set, so a
 * change left behind by one set also fails those that follow.
 */
import type { NamedBytes } from '#bridge/native';
import { type App, expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { BOARDS, COPPER, DXF_A, noise, PDF_A, PDF_B, textFile, UNREADABLE } from './files';
import { compareDropped, dialog, drop, external, listenToNotices, openWork, type Road } from './roads';

const { cutPdf, pagelessPdf, circularPdf, cutPicture, emptyDxf, noiseDxf } = UNREADABLE;
const { noiseGerber, emptyDrill, proseNetlist, cutZip, cutSession, wrongSession } = UNREADABLE;

/**
 * The notices are joined by line breaks, which `.` does not match, so something must follow the
 * verb within the same notice.
 */
const REFUSAL = /Could not (open|read|parse) .+/;

/** A list within the list stands for files that come together. */
type Cases = [road: Road, files: (NamedBytes | NamedBytes[])[]][];

async function expectRefused(app: App, cases: Cases): Promise<void> {
  const before = await openWork(app);
  for (const [road, sets] of cases) {
    // Makes a list of every case: a lone `cutPdf` becomes `[cutPdf]`, while `[PDF_B, pagelessPdf]`
    // stays a pair that arrives together.
    for (const files of sets.map((set) => [set].flat())) {
      await test.step(files.map(({ name }) => name).join(' with '), async () => {
        const notices = await listenToNotices(app);
        await road(app, files);
        await expect.poll(notices).toMatch(REFUSAL);
        // The refusal may be shown before all work has ended, and a change that came later would
        // escape the comparison.
        await settled(app);
        await app.idle();
        expect(await openWork(app)).toEqual(before);
      });
    }
  }
}

test('Compare keeps its pair, also when only one of two new files is bad', async ({ app }) => {
  await openPair(app, PDF_A, PDF_B);
  await expectRefused(app, [
    [dialog('#rib-openB'), [cutPdf, cutPicture, emptyDxf, noiseGerber, wrongSession, [PDF_B, pagelessPdf]]],
    [drop, [circularPdf, cutZip, cutSession, [DXF_A, noiseDxf], [noiseDxf, PDF_A], [PDF_B, emptyDxf], [DXF_A, cutPdf]]],
    [external('A'), [cutPdf, noiseDxf, emptyDrill, cutZip, wrongSession]],
    [dialog('#rib-session-load'), [cutSession]],
  ]);
});

test('a CAM comparison keeps its layers and its parts list', async ({ app, page }) => {
  await compareDropped(app, BOARDS, '#cam-pre-start-cmp');
  // `void` drops whatever `camNetlist` returns, so `evaluate` does not wait for it while the file
  // is still to be chosen.
  const importNetlist: Road = (_, files) => app.choose(files, () => page.evaluate(() => void window.ACT.camNetlist()));
  await expectRefused(app, [
    [drop, [noiseGerber, [emptyDrill, cutZip], cutPdf]],
    [external('B'), [proseNetlist]],
    [importNetlist, [proseNetlist]],
  ]);

  const before = await openWork(app);
  // Here a readable layer comes with the noise, and another follows from the shell. Both must show
  // up among the layers while the dialog is open, and cancelling must take them away again and
  // restore the earlier state.
  await drop(app, [noiseGerber, textFile('other.gbl', COPPER)]);
  await external('A')(app, [textFile('another.gbl', COPPER)]);
  expect((await openWork(app)).layers).toEqual(expect.arrayContaining(['other.gbl', 'another.gbl']));
  await app.press('#cam-pre-cancel');
  expect(await openWork(app)).toEqual(before);

  await page.evaluate(() => window.ACT.bomLocator());
  await expectRefused(app, [[dialog('button:has-text("Import BOM CSV")'), [noise('workbook.csv')]]]);
});

test('PDF Studio gains no tab and no page', async ({ app }) => {
  await new PdfStudio(app).open(PDF_A);
  // In the mixed set `PDF_B` is readable, yet it must not open either: the list of documents and
  // their page counts has to stay equal.
  await expectRefused(app, [
    [dialog('#eOpen'), [cutPdf, pagelessPdf, cutPicture, noiseDxf]],
    [external(null), [circularPdf]],
    [drop, [cutPdf, pagelessPdf, cutPicture, emptyDxf, [PDF_B, circularPdf]]],
  ]);
});

test('DXF Studio keeps its drawing', async ({ app, page }) => {
  await new DxfStudio(app).open(DXF_A);
  const openDialog: Road = (_, files) => app.choose(files, () => page.evaluate(() => void window.ACT.dxfOpen()));
  await expectRefused(app, [
    [openDialog, [emptyDxf]],
    [drop, [noiseDxf, [DXF_A, noiseDxf]]],
    [external('A'), [noiseDxf]],
  ]);
});
