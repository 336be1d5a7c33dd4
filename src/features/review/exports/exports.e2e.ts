/** What the reports and packages of a review say, and to whom. */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { rectBetween } from '#core/geometry';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { type App, expect, test } from '#tests/driver';
import { auditText, clickSheet, dragSheet, mostGreenIn, openFiles, openPair, settled } from '#tests/driver/compare';
import { pdfPageTexts } from '#tests/pdf-text';
import { drawing } from '../../compare/fixtures/drawings';
import { plateFile } from '../../dxf-workbench/fixtures/plates';
import { openSheets } from '../fixtures/checklist';

const PIXELS_PER_POINT = 300 / 72;
const SQUARES = [60, 160, 260].map((x) => ({ x, y: 60 }));

const at = (x: number, y: number) => ({ x: x * PIXELS_PER_POINT, y: y * PIXELS_PER_POINT });
const isDirty = (app: App) => app.page.evaluate(() => window.isDirty());

test('a board with a layer that cannot be read is not approved', async ({ app, page }) => {
  await page.evaluate(async () => {
    const copper = { name: 'board.gtl', text: window.UIRibbon.SampleGenerator.generateSampleGerberCopper() };
    for (const slot of ['A', 'B'] as const) {
      await window.stageUploadedCAMFiles([copper, { name: 'board.gbl', text: 'Dear fabricator,' }], slot, true);
    }
    await window.executeConfiguredCAMCompare();
  });
  expect(await auditText(app)).toMatch(/Page 2 was not compared whole.*PENDING REVIEW/s);
});

test('the QA package holds the review, and no export holds what was redacted', async ({ app, page }) => {
  const texts = [
    { x: 60, y: 150, text: 'PRICE 4711' },
    { x: 250, y: 60, text: 'DEBURR' },
  ];
  await openSheets(app, [{ texts }], 'Rev A (final).pdf');
  await app.press('#rib-redact');
  await dragSheet(app, [at(50, 135), at(120, 160)]);
  await app.press('#rib-tally');
  await clickSheet(app, at(200, 120));
  await app.press('#rib-bom-list');
  await page.locator('.qv-tally-lbl-in').fill('M3 screw');
  await page.locator('#qv-bom-close').click();
  await page.locator('[data-t=m]').click();
  await expect(page.locator('#markups-sidebar-pane input')).toHaveValue('M3 screw');

  const { path } = await app.saved(() => app.press('#rib-export-qa-zip'));
  await expect(app.toast).toHaveText(
    'Exported QA Package (5 deliverables bundled in Rev_A__final__QA_Package.zip) — PENDING REVIEW, open differences on page 1. The report is signed "Lead Review Engineer". Your own name can be set under Settings.',
  );
  execFileSync('unzip', ['-t', path]);
  const endings = [
    'Executive_Audit_Report.pdf',
    'Defect_Schedule.csv',
    'BOM_Tally_Schedule.csv',
    'Comparison_Tavrick_Page1.png',
    'Tavricks.dxf',
  ];
  expect(
    String(execFileSync('unzip', ['-Z1', path]))
      .trim()
      .split('\n'),
  ).toEqual(endings.map((ending) => `Rev_A__final__${ending}`));
  const [report, schedule, tally, image, dxf] = endings.map((ending) =>
    execFileSync('unzip', ['-p', path, `*${ending}`]),
  );
  expect(String(tally)).toContain('"M3 screw"');
  const comparison = (await app.saved(() => app.press('#rib-export-pdf'))).bytes;
  const png = (await app.saved(() => app.press('#rib-export-img'))).bytes;
  for (const file of [report, image, comparison, png]) {
    expect(await mostGreenIn(app, file, rectBetween(at(56, 140), at(106, 154)))).toBeLessThan(80);
  }
  const table = await app.saved(() => page.evaluate(() => window.ACT.saveCsv()));
  await app.press('#rib-text-diff');
  const lines = await app.saved(() => app.answer());
  const printed = await Promise.all([report, comparison].map((pdf) => pdfPageTexts(new Uint8Array(pdf))));
  for (const text of [...printed, schedule, dxf, table.text, lines.text].map(String)) {
    expect(text).toContain('DEBURR');
    expect(text).not.toContain('PRICE');
  }

  await app.failWrites();
  await app.press('#rib-session-save');
  await expect(app.toast).toContainText('No space left on device');
  expect(await isDirty(app)).toBe(true);
  await app.press('#rib-export-qa-zip');
  await expect(app.toast).toHaveText('QA Package export failed: No space left on device');
});

test('the defect schedule gives both unit systems, and no note runs as a formula', async ({ app, page }) => {
  await page.evaluate(() => {
    const box = { x: 300, y: 600, w: 30, h: 15, dpi: 300, subBoxes: [] };
    window.DefectState.initFromRegions([{ ...box, kind: 'a', onlyA: 0, onlyB: 450, note: '-0.2 undersize' }]);
  });
  const { name, text } = await app.saved(() => app.press('#rib-export-csv'));
  expect(name).toBe('defect_checklist.csv');
  expect(text.split('\r\n')[1]).toBe(
    `1,added,1000.0,2000.0,100.0,50.0,25.400,50.800,2.540,1.270,450,Open,"'-0.2 undersize"`,
  );
});

test('the evidence says which files and which pages it is of', async ({ app }) => {
  const a = await drawing('a.pdf', [{}, {}]);
  const b = await drawing('b.pdf', [{}, { squares: SQUARES }, {}]);
  await openPair(app, a, b);
  const digest = createHash('sha256').update(a.bytes).update(b.bytes).digest('hex');
  const audit = await auditText(app);
  expect(audit).toContain(`Document Verification SHA-256: ${digest.slice(0, 16).toUpperCase()}`);
  expect(audit).toContain('Pages compared by number: Rev A has 2, Rev B has 3');
  const { text } = await app.saved(() => app.press('#rib-export-csv'));
  expect(text.split('\r\n').map((row) => row.split(',').at(-1))).toEqual(['Page', '2', '2', '2', '3']);
});

test('whoever compares a file with itself is told so, beside the outcome too', async ({ app, page }) => {
  const approval = async () => /DISPOSITION: APPROVED & VERIFIED FOR RELEASE\s+(.*)/.exec(await auditText(app))?.[1];
  const { bytes } = await drawing('a.pdf', [{}]);
  await openPair(app, { name: 'a.pdf', bytes }, { name: 'b.pdf', bytes });
  await expect(page.locator('#qv-same-source')).toBeVisible();
  expect(await approval()).toContain('Rev A and Rev B are the same file');
  await openFiles(app, [{ name: 'c.pdf', bytes: new Uint8Array([...bytes, 10]) }], 'B');
  await expect(page.locator('#qv-same-source')).toBeHidden();
  expect(await approval()).not.toContain('the same file');
  await app.drop([plateFile('a.dxf'), plateFile('b.dxf')], '#vp');
  await page.click('#dxf-pre-start');
  await settled(app);
  expect(await approval()).toContain('Rev A and Rev B are the same file');
});

test('what both drawings hide is no caveat, and a layer that only one hides is a difference', async ({ app }) => {
  const more = [record('POINT', '8=Defpoints'), record('ATTRIB', '70=1 1=COST'), record('TEXT', '67=1 1=SHEET')];
  const compare = async (holesLayer: string) => {
    await app.drop(
      [plateFile('a.dxf', { holesLayer: '62=-3', more }), plateFile('b.dxf', { holesLayer, more })],
      '#vp',
    );
    await app.page.click('#dxf-pre-start');
    await settled(app);
    return auditText(app);
  };
  const identical = await compare('62=-3');
  expect(identical).toContain('APPROVED FOR FAB');
  expect(identical).not.toContain('Not everything was compared');

  const switchedOn = await compare('62=3');
  expect(switchedOn).toContain('Layers switched on in Rev B: HOLES');
  expect(switchedOn).toContain('DXF layers off, frozen or not chosen (1): HOLES');
  expect(switchedOn).not.toContain('APPROVED FOR FAB');
});
