/** A report certifies the files that it names, so it approves nothing that is not in them. */
import type { NamedBytes } from '#bridge/native';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { drop } from '#tests/bad-files/roads';
import { type App, expect, test } from '#tests/driver';
import { auditText, openFiles, sendFile, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';

const EXTRA_HOLE = record('CIRCLE', '8=HOLES 10=150 20=40 40=5');

async function openPlates(app: App, files: NamedBytes[]) {
  await drop(app, files);
  const dialog = app.page.locator('#qv-dxf-precompare-modal');
  await expect(dialog).toBeVisible({ timeout: 60_000 });
  return dialog;
}

test('an edited drawing is approved only once it is saved, under the name of the saved file', async ({ app }) => {
  const layers = await openPlates(app, [plateFile('a.dxf'), plateFile('b.dxf', { more: [EXTRA_HOLE] })]);
  await layers.getByTitle("Remove / Delete Layer 'HOLES'").click();
  await layers.getByRole('button', { name: 'Cancel' }).click();
  await settled(app);
  const asOpened = await auditText(app);
  expect(asOpened).toMatch(/Total Defects: 1 .*PENDING REVIEW/s);
  expect(asOpened).not.toContain('is saved in');

  const studio = new DxfStudio(app);
  await app.showView('dxf');
  await (await app.reach('#dxf-st-slot-sel')).selectOption('B');
  await studio.click({ x: 155, y: 40 });
  await app.pressKeys('Delete');
  await app.showView('compare');
  const summary = app.page.locator('#sum');
  await expect(summary).toContainText('Rev B is not what is saved in b.dxf.');
  expect(await auditText(app)).toMatch(/Total Defects: 0 .*Rev B is not what is saved in b\.dxf\..*PENDING REVIEW/s);

  await app.showView('dxf');
  expect((await app.saved(() => app.press('#dxf-st-save'))).name).toBe('b_Edited.dxf');
  await app.showView('compare');
  await expect(summary).not.toContainText('is saved in');
  expect(await auditText(app)).toMatch(/Revised Drawing \(Rev B\): b_Edited\.dxf.*APPROVED FOR FAB/s);
});

test('pages that were changed in PDF Studio are approved only once they are saved', async ({ app }) => {
  await openFiles(app, [await drawing('a.pdf', [{}])]);
  const studio = new PdfStudio(app);
  await studio.open(await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }, {}]));
  await app.press('[data-op=del]');
  await expect(app.page.locator('#esz')).toContainText('1 page');
  await app.press('[data-op=toB]');
  await settled(app);
  expect(await auditText(app)).toMatch(/Total Defects: 0 .*Rev B is not what is saved in b\.pdf\..*PENDING REVIEW/s);

  await app.showView('edit');
  await studio.saveAs();
  await app.showView('compare');
  expect(await auditText(app)).toMatch(/\(Rev B\): b_edited\.pdf.*APPROVED FOR FAB/s);
});

test('a file that another program changes while it is reviewed is approved only once it is as it was', async ({
  app,
}) => {
  const { bytes } = await drawing('plan.pdf', [{}]);
  const auditWith = async (bytesOnDisk: Uint8Array | null) => {
    const file = bytesOnDisk && (await sendFile(app.page, { name: 'b.pdf', bytes: bytesOnDisk }));
    await app.page.evaluate((onDisk) => {
      const bytesOfA = window.CMP.rawBytes.A ?? new Uint8Array();
      window.native.readFile = async (path) =>
        path === '/plans/b.pdf' ? onDisk && { ...onDisk, path } : { name: 'a.pdf', bytes: bytesOfA, path };
    }, file);
    return auditText(app);
  };
  await app.page.evaluate(
    async (file) => {
      // It is written again as soon as it was read, before it is on screen.
      window.native.mtime = async () => window.CMP.gen;
      await window.compareLoadBytes('A', file.bytes, 'a.pdf', '/plans/a.pdf', true);
      await window.compareLoadBytes('B', file.bytes.slice(), 'b.pdf', '/plans/b.pdf');
    },
    await sendFile(app.page, { name: 'b.pdf', bytes }),
  );
  await settled(app);
  const changed = await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }]);
  for (const bytesOnDisk of [changed.bytes, null]) {
    expect(await auditWith(bytesOnDisk)).toMatch(/Rev B is not what is saved in b\.pdf\..*PENDING REVIEW/s);
  }
  expect(await auditWith(bytes)).toMatch(/APPROVED FOR FAB/);
});
