/*
 * Makes writes fail while saves and exports run, and checks that the user is told why. Each test
 * opens some work and passes a table of named steps to `expectFailuresReported`, which sets up the
 * failure, takes the steps and reads the notices. The entries of a table run in their written
 * order on one app, so a later one meets whatever the earlier ones left open. Three of the tests
 * end by checking that the work still counts as unsaved.
 */
import { type App, expect, test } from '#tests/driver';
import { compareFiles, openPair } from '#tests/driver/compare';
import { type Exports, OF_ANY_COMPARISON, takeSteps } from '#tests/driver/exports';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { BOARDS, DXF_A, DXF_B, PDF_A, PDF_B } from './files';
import { compareDropped, listenToNotices } from './roads';

/**
 * Whole words in any case: "Saved a.pdf" matches, "unsaved" does not.
 */
const SUCCESS = /\b(saved|exported)\b/i;

const isDirty = ({ page }: App) => page.evaluate(() => window.isDirty());

async function expectFailuresReported(app: App, saves: Exports): Promise<void> {
  for (const [name, steps] of Object.entries(saves)) {
    await test.step(name, async () => {
      // Holds the entry's name, so that a message lingering from the entry before cannot satisfy
      // the poll.
      const reason = `No room for the ${name}`;
      await app.failWrites(reason);
      // Must come before the steps, since the listener gathers only what changes after it is
      // attached.
      const notices = await listenToNotices(app);
      await takeSteps(app, steps);
      await expect.poll(notices, { timeout: 60_000 }).toContain(reason);
      // A false success message could follow the failure, so the negative check waits until the
      // app has come to rest.
      await app.idle();
      expect(await notices()).not.toMatch(SUCCESS);
    });
  }
}

test('the exports of a comparison', async ({ app }) => {
  await openPair(app, PDF_A, PDF_B);
  await expectFailuresReported(app, OF_ANY_COMPARISON);
});

test('the results of a folder compare, and a review that other drawings have displaced', async ({ app, page }) => {
  const folder = [{ name: PDF_A.name, mimeType: 'application/pdf', buffer: Buffer.from(PDF_A.bytes) }];
  page.on('filechooser', (chooser) => chooser.setFiles(folder));
  await expectFailuresReported(app, { 'folder results': ['#qv-cmp-launch-batch', '#dOk'] });

  await compareFiles(page, PDF_A, PDF_B);
  await page.locator('.defect-item select').selectOption({ index: 1 });
  // Comparing another pair displaces the review just changed, which then has to be saved from
  // `.review-set-aside`.
  await compareFiles(page, PDF_A, PDF_A);
  await expectFailuresReported(app, { 'displaced review': ['.review-set-aside button:has-text("Save")'] });
  await expect(page.locator('.review-set-aside')).toBeVisible();
  expect(await isDirty(app)).toBe(true);
});

test('the exports of boards and DXF drawings', async ({ app, page }) => {
  await compareDropped(app, BOARDS, '#cam-pre-start-cmp');
  await expectFailuresReported(app, {
    apertures: [() => window.ACT.camWorkbench('apertures'), '#cam-exp-dcode-csv'],
    drills: [() => window.ACT.camWorkbench('drills'), '#cam-exp-tcode-csv'],
  });
  await page.keyboard.press('Escape');
  await compareDropped(app, [DXF_A, DXF_B], '#dxf-pre-start');
  await expectFailuresReported(app, {
    'entity differences': [
      () => window.showDXFWorkbenchModal('inspector'),
      'button:has-text("Export Vector Diff CSV")',
    ],
    'layered drawing': [() => window.showDXFWorkbenchModal('export'), 'button:has-text("Export Layered DXF")'],
  });
  await app.showView('dxf');
  // Changes the drawing, so that the layered export used above is tried again on an edited one.
  await app.pressKeys('Control+a', 'Control+d');
  await expectFailuresReported(app, {
    'edited drawing': [() => window.showDXFWorkbenchModal('export'), 'button:has-text("Export Layered DXF")'],
    drawing: [() => window.ACT.dxfSave()],
    SVG: [() => window.ACT.dxfExportSVG()],
    picture: [() => window.ACT.dxfExportPNG()],
  });
  expect(await isDirty(app)).toBe(true);
});

test('the saves and exports of PDF Studio', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(PDF_A);
  await page.evaluate(() => window.QE.addNote(0, 200, 100, 'Deburr'));
  await studio.chooseTool('fai');
  await studio.click({ x: 100, y: 100 });
  await app.answer();
  await expectFailuresReported(app, {
    'balloon schedule': [() => window.ACT.eExportFai()],
    document: ['#eSave'],
    copy: ['#eSaveAs'],
    extract: ['[data-op=extract]'],
    parts: ['[data-op=split]', '#dOk'],
    pictures: ['[data-op=png]', '#dOk'],
    text: ['[data-op=text]'],
  });
  // With a path set, `#eSave` needs a confirmation too, hence the `#dOk` that the table above does
  // without. Ending in `.path` returns a short string and not the whole editor state, which would
  // have to be serialized.
  await page.evaluate(() => Object.assign(window.QE.E, { path: '/plans/a.pdf' }).path);
  await expectFailuresReported(app, {
    original: ['#eSave', '#dOk'],
    'comment table': [() => window.ACT.togglePanel(), '#cCsv'],
    'comment list': ['#cTxt'],
  });
  expect(await isDirty(app)).toBe(true);
});
