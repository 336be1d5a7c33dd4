/** An export speaks for the files and settings as they are when it is made. */
import type { NamedBytes } from '#bridge/native';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { readZipArchive } from '#core/zip/read';
import { gerberText } from '#engines/cam/fixtures/boards';
import { DXFParser } from '#engines/dxf';
import { compareDropped, openWork } from '#tests/bad-files/roads';
import { type App, expect, test } from '#tests/driver';
import { auditText, openPair, settled, shownRegions } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { pdfPageTexts } from '#tests/pdf-text';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';

/**
 * The verdict of an audit that found nothing, as opposed to PENDING REVIEW.
 */
const APPROVED = 'APPROVED FOR FAB';

const layer = (name: string, body: string): NamedBytes => ({ name, bytes: encodeUtf8(gerberText(body)) });
/**
 * Two level tracks, one above the other. With a gap of 50 the upper one runs at Y150: 100 for the
 * width of a track and 50 for the space between.
 */
const tracks = (name: string, gap: number) =>
  layer(name, `%ADD10C,0.01*%D10*X0Y0D02*X10000D01*X0Y${100 + gap}D02*X10000D01*`);

/** Answers how many pages were compared when the next launch had its turn. */
async function launchWith(app: App, ...files: NamedBytes[]): Promise<number> {
  // The bytes go over to the page as base64 text.
  const [revA, revB] = files.map(({ name, bytes }) => ({ name, path: '', b64: Buffer.from(bytes).toString('base64') }));
  const compared = await app.page.evaluate(
    async ([a, b]) => {
      await window.openExternalPair(a, b);
      // Read the moment the launch is done. After settled the scan would be complete, and the
      // number would say nothing about what the launch waited for.
      return window.CMP.scans.size;
    },
    [revA, revB],
  );
  await settled(app);
  return compared;
}

test('results follow a noise size that was changed behind their back', async ({ app, page }) => {
  // The speck is on both pages, so the sheet in view shows one region while the audit counts two.
  const changed = { specks: [{ x: 60, y: 60 }] };
  await openPair(app, await drawing('a.pdf', [{}, {}]), await drawing('b.pdf', [changed, changed]));
  // A noise size of 15 px is large enough to swallow the specks, which is why the audit starts
  // from 0 defects.
  await (await app.reach('#qv-noise-thresh')).fill('15');
  expect(await auditText(app)).toMatch(/Noise=15 px.*Total Defects: 0/s);

  await page.locator('#top-settings-btn').click();
  await page.locator('[data-settings-tab=engine]').click();
  await page.locator('#set-page-scanmax').fill('20');
  await app.pressKeys('Tab', 'Escape');
  await settled(app);
  expect(await shownRegions(app)).toHaveLength(1);
  expect(await auditText(app)).toMatch(/Noise=2 px.*Total Defects: 2.*PENDING REVIEW/s);

  // Writes the value straight into the parameters, with no control to announce it. The report has
  // to compare again by itself instead of using the 2 defects found before.
  await page.evaluate(() => Object.assign(window.CompareParams, { minpx: 15 }));
  const bytes = await page.evaluate(() => window.generateExecutiveAuditReport(true).then((pdf) => [...(pdf ?? [])]));
  expect((await pdfPageTexts(Uint8Array.from(bytes)))[0]).toMatch(/Noise=15 px.*Total Defects: 0/s);
});

test('a package that is made in DXF Studio reports the drawing that it holds', async ({ app }) => {
  await compareDropped(app, [plateFile('a.dxf'), plateFile('b.dxf')], '#dxf-pre-start');
  // The plates are equal at first, so the defect reported later can come only from the edit.
  expect(await auditText(app)).toContain(APPROVED);
  const studio = new DxfStudio(app);
  await app.showView('dxf');
  // The click selects the circle and Delete removes it, which leaves the outline and the text.
  await studio.click({ x: 55, y: 70 });
  await app.pressKeys('Delete');

  const { bytes } = await app.saved(() => app.page.evaluate(() => window.ACT.exportQAPackage()));
  const member = (ending: string) =>
    readZipArchive(bytes).members.find(({ name }) => name.endsWith(ending))?.bytes ?? new Uint8Array();
  const { entities } = new DXFParser(decodeUtf8(member('b_Modified.dxf'))).parse();
  expect(entities.map(({ type }) => type)).toEqual(['LWPOLYLINE', 'TEXT']);
  // The report in the package must count the missing circle, although the comparison was made
  // before it was deleted.
  expect((await pdfPageTexts(member('.pdf'))).join(' ')).toMatch(/Total Defects: 1.*PENDING REVIEW/s);
});

test('the alerts of a report were found under the rule class that it names', async ({ app }) => {
  // Both revisions have the same tracks, so an alert comes from the spacing rules and not from a
  // difference between them.
  await compareDropped(app, [tracks('revA.gtl', 50), tracks('revB.gtl', 50)], '#cam-pre-start-cmp');
  expect(await auditText(app)).not.toContain('Rule Alerts');
  // The class is changed after the comparison, and the next audit must apply it without the files
  // being opened again.
  await (await app.reach('#rib-ipc-class')).selectOption('class1');
  expect(await auditText(app)).toContain('Rule Alerts');
});

test('a launch opens both files of its pair or neither', async ({ app, page }) => {
  await openPair(app, await drawing('old-a.pdf', [{}]), await drawing('old-b.pdf', [{}]));
  const before = await openWork(app);
  // Rev A is readable each time and Rev B is damaged, once for each kind of file. A launch that
  // filled slot A before it had read both would leave half a pair.
  for (const revA of [await drawing('a.pdf', [{}]), plateFile('a.dxf'), tracks('a.gtl', 50)]) {
    // A string pattern replaces the first match alone, so a.pdf becomes b.pdf.
    const name = revA.name.replace('a', 'b');
    await launchWith(app, revA, { name, bytes: encodeUtf8('damaged') });
    await expect(app.toast).toContainText(name);
    expect(await openWork(app)).toEqual(before);
  }

  // The file called new comes first on purpose: the slots follow the order of the launch, whatever
  // the names suggest.
  await launchWith(app, tracks('new.gtl', 50), tracks('old.gtl', 80));
  await app.press('#cam-pre-start-cmp');
  await expect.poll(() => page.evaluate(() => window.CMP.names)).toEqual({ A: 'new.gtl', B: 'old.gtl' });
});

test('the next launch waits for the files of the last, not for the scan of their pages', async ({ app }) => {
  const sheets = Array.from({ length: 12 }, () => ({}));
  // Fewer than 12 scans when the launch is done shows that it did not wait for all the pages.
  expect(await launchWith(app, await drawing('a.pdf', sheets), await drawing('b.pdf', sheets))).toBeLessThan(12);
});
