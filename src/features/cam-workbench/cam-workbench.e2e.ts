import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import type { NamedBytes } from '#bridge/native';
import { distance, type Point, pathLength } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { boardToRaster, fitBoard } from '#engines/cam';
import { gerberText, testPoint } from '#engines/cam/fixtures/boards';
import { DXFParser } from '#engines/dxf';
import { type App, expect, test } from '#tests/driver';
import { auditText, openPair, settled, sheetToWindow, shownRegions } from '#tests/driver/compare';
import { generateSampleGerberCopper, sampleBoardFiles } from './sample/board';

const file = (name: string, text: string): NamedBytes => ({ name, bytes: encodeUtf8(text) });

const SAMPLE = [...sampleBoardFiles('A'), ...sampleBoardFiles('B')].map(({ name, text }) => file(name, text));

const pick = (app: App, files: readonly NamedBytes[]) => app.choose(files, () => app.press('#rib-cam-compare'));

/** In no regular grid, so that they meet others in one place only. */
const fourPads = (x: number): string =>
  gerberText(`%ADD10C,0.06*%D10*${[1, 2, 4, 7].map((n) => `X${x + 3000 * n}Y${n ** 2}00D03*`).join('')}`);

async function confirm(app: App, notice: string | RegExp) {
  await app.press('#cam-pre-start-cmp');
  await expect(app.toast).toContainText(notice, { timeout: 30_000 });
  return settled(app);
}

async function listed(app: App): Promise<string[]> {
  return (await shownRegions(app)).map(({ kind, note = '' }) => `${kind} ${note}`.trim());
}

/** How far a sheet pixel is from the middle of the viewport, in screen pixels. */
async function offCentre(app: App, point: Point): Promise<number> {
  const middle = await app.page.locator('#vp').evaluate((viewport) => {
    const { x, y, width, height } = viewport.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  });
  return distance(middle, await sheetToWindow(app, point));
}

test('the sample board goes from the picker to differences, alerts, tables and a traced net', async ({ app, page }) => {
  await page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  await pick(app, SAMPLE);
  await expect(page.locator('#st')).toContainText('Staged CAM Stackup (Rev A: 3 layer files, Rev B: 3 layer files)');
  await expect(page.getByRole('heading', { name: 'CAM Setup & Layer Stack (3 Layers)' })).toBeVisible();
  await confirm(
    app,
    'Compared 3 CAM Layer(s) in IPC English (mils/in): 1 layer(s) with feature diffs, 1 DFM violation(s).',
  );
  for (const label of ['L1:GTL', 'L2:DRL', 'L3:IPC'])
    await expect(page.getByRole('button', { name: label })).toBeVisible();
  expect(await listed(app)).toEqual(['a [GTL] DRAW @ (1044.5, 1050.0) mil']);
  expect(await page.evaluate(() => window.CMP.scans.size), 'a board is compared whole').toBe(3);

  await app.press('#rib-cam-clearance');
  await expect(app.toast).toHaveText(
    'DFM Scan (IPC Class 2, Min Clr 4.00 mil (0.102 mm)): 1 DFM rule alerts across 3 layer(s).',
  );

  await app.press('#rib-cam-tables');
  await page.getByRole('tab', { name: '2. Apertures' }).click();
  const apertures = await app.saved(() => app.press('#cam-exp-dcode-csv'));
  expect(apertures.text).toMatch(/^\uFEFFD_Code,.*\r\nD10,"Circle",12,12,0.305,0.305,0,4\r\n/);
  await page.getByRole('tab', { name: '3. NC Drill' }).click();
  expect((await app.saved(() => app.press('#cam-exp-tcode-csv'))).text).toContain('T01,32,0.032,0.813,3,0,1,25.4');
  await page.keyboard.press('Escape');

  await app.press('#rib-net-tracer');
  await page.getByPlaceholder('Filter by Net Name').fill('gnd');
  await page.getByRole('button', { name: 'Cross-Probe' }).click();
  await settled(app);
  await expect(app.toast).toHaveText('Highlighted Net "GND" (1 connected pins/nodes)');
  await page.keyboard.press('Escape');

  // Redraws that overlap must end on the last setting, with the stacks intact.
  await page.evaluate(async () => {
    const redraws = [];
    for (const mirrorX of [true, false]) {
      const { gen } = window.CMP;
      window.CAMState.mirrorX = mirrorX;
      redraws.push(window.reRenderActiveCAMLayers());
      while (mirrorX && window.CMP.gen === gen) await new Promise((resolve) => setTimeout(resolve));
    }
    await Promise.all(redraws);
  });
  expect((await shownRegions(app))[0].x).toBeLessThan(1000);

  await page.evaluate(() => window.ACT.swap());
  await settled(app);
  expect(await listed(app)).toEqual(['r [GTL] DRAW @ (1044.5, 1050.0) mil']);
  expect(await page.evaluate(() => window.CAMState.perLayerCompareStats[0])).toMatchObject({
    addedCount: 0,
    removedCount: 1,
  });

  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 100, height: 100 } });
  await openPair(app, { name: 'a.png', bytes: picture }, { name: 'b.png', bytes: picture });
  expect(await shownRegions(app)).toEqual([]);
  expect(await page.evaluate(() => [window.CAMState.layersA, window.CAMState.getEffectiveDpi(300)])).toEqual([[], 300]);
});

test('a report names the files of a board, how they were read and what was left aside', async ({ app, page }) => {
  const copper = generateSampleGerberCopper();
  const inMillimetres = copper.replace('%MOIN*%', '%MOMM*%');
  const job = (name: string, note: string, text = copper) => ({
    name,
    bytes: buildZipArchive([
      ...['top.gtl', 'bottom.gbl', 'mask.gts'].map((layer) => file(layer, text)),
      file('fab-notes.txt', note),
      file('readme.pdf', 'alike'),
    ]),
  });
  await pick(app, [job('revA.zip', '1 oz'), job('revB.zip', '2 oz')]);
  for (const slot of ['A', 'B']) await page.getByTitle(`Remove from Rev ${slot}`).last().click();
  await page.locator('#cam-pre-units-b').selectOption('ENGLISH');
  await confirm(app, 'Compared 2 CAM Layer(s)');
  const report = await auditText(app);
  const sources = createHash('sha256').update(copper.repeat(4)).digest('hex');
  for (const line of [
    `Document Verification SHA-256: ${sources.slice(0, 16).toUpperCase()}`,
    'Rev B read in inches, whatever its files state',
    'Rev A (3): revA.zip, bottom.gbl, top.gtl',
    'CAM layers of Rev A not on the sheets (1): mask.gts',
    '#1 CHANGED Not on the sheet [Open] Not compared, and not the same: fab-notes.txt',
    'IN ENGINEERING REVIEW',
  ])
    expect(report.replace(/\s+/g, ' ')).toContain(line);
  const row = page.locator('.defect-item');
  await expect(row).toContainText('Not on the sheet');
  await row.locator('select').selectOption('Approved');
  expect(await auditText(app)).toContain('VERIFIED FOR RELEASE');

  await pick(app, [job('revA.zip', '1 oz'), job('revB.zip', '1 oz', inMillimetres)]);
  await confirm(app, 'Compared 3 CAM Layer(s)');
  const next = await auditText(app);
  expect(next).not.toMatch(/whatever its files|fab-notes|VERIFIED FOR RELEASE/);

  // Rev A is still there after a look at something else beside it.
  const inSlotB = '.page-bar [data-drop-slot=B]';
  await app.drop([{ name: 'photo.png', bytes: await page.screenshot() }], inSlotB);
  await expect(page.locator(inSlotB)).toContainText('photo.png');
  await settled(app);
  await app.drop([job('next.zip', '1 oz')], inSlotB);
  await confirm(app, 'Compared 3 CAM Layer(s)');
});

test('a board that is called off leaves no trace in the one being compared', async ({ app, page }) => {
  const slowly = await page.context().newCDPSession(page);
  await slowly.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const state = () =>
    page.evaluate(() => [
      window.CMP.names,
      window.CAMState.perLayerCompareStats.map(({ nameA, nameB }) => [nameA, nameB]),
    ]);
  await pick(app, SAMPLE);
  await app.press('#cam-pre-start-cmp');
  await app.drop([file('other_revA.gtl', generateSampleGerberCopper()), file('other_revB.gtl', 'G04*')], '#vp');
  await page.locator('#cam-pre-cancel').click({ timeout: 60_000 });
  await settled(app);
  const compared = await state();
  expect(JSON.stringify(compared)).not.toContain('other');
  expect(compared[1]).toHaveLength(3);
  await app.press('#rib-cam-mirror');
  await settled(app);
  expect(await state()).toEqual(compared);
});

test('an alert on a mirrored, centred bottom layer is located on the track that causes it', async ({ app, page }) => {
  const shifted = generateSampleGerberCopper(true).replace(/^X01/gm, 'X05').replace(/^X02/gm, 'X06');
  await pick(app, [file('pcb_revA.gbl', generateSampleGerberCopper(true)), file('pcb_revB.gbl', shifted)]);
  await page.locator('#cam-pre-align').selectOption('center');
  await confirm(app, '0 layer(s) with feature diffs, 1 DFM violation(s)');
  await page.getByRole('tab', { name: 'CAM/DFM' }).click();
  await page.getByRole('button', { name: 'DFM #1: TRACE_TO_PAD_CLEARANCE' }).click();
  await expect(app.toast).toContainText('Located DFM Alert');
  const { bounds, alert } = await page.evaluate(() => ({
    bounds: window.CAMState.activeSharedBoundsInches,
    alert: window.CAMState.lastDFMViolations[0],
  }));
  if (!bounds) throw new Error('No board is shown.');
  const onRevA = { x: alert.xIn - 4, y: alert.yIn };
  expect(
    await offCentre(app, transformPoint(boardToRaster(fitBoard(bounds), 300, { mirrored: true }), onRevA)),
  ).toBeLessThan(2);
});

test('a changed net stays listed under a nudge, and boards that are aligned on the sheet only are not passed', async ({
  app,
  page,
}) => {
  const pins = (net: string) =>
    ['GND', 'VCC', net].map((name, i) => testPoint(name, 'U1', String(i), 10_000 * i, 5000 * i)).join('\n');
  const compareAndNudge = async (isApart: boolean, ...texts: string[]) => {
    const extension = isApart ? 'gtl' : 'ipc';
    await pick(
      app,
      texts.map((text, index) => file(`n_rev${'AB'[index]}.${extension}`, text)),
    );
    await confirm(app, '1 layer(s) with feature diffs');
    await expect(page.locator('#align-boards')).toHaveCount(isApart ? 1 : 0);
    await app.press('[data-nudge=x1]');
    return settled(app);
  };
  const { failed: none } = await compareAndNudge(false, `${pins('CLK')}\n999`, `${pins('GND')}\n999`);
  expect(none).toEqual([]);
  expect(await listed(app)).toContainEqual(expect.stringContaining('at (2000.0, 1000.0) mil: "CLK" → "GND"'));

  await page.reload();
  const { failed } = await compareAndNudge(true, fourPads(0), fourPads(12_130));
  expect(failed).toEqual([
    { page: 1, problem: expect.stringContaining('features (nets, fine widths) were not compared') },
  ]);
});

test('undo takes back an alignment of boards, and redo restores it', async ({ app, page }) => {
  await pick(app, [file('t_revA.gtl', fourPads(0)), file('t_revB.gtl', fourPads(12_130))]);
  await confirm(app, 'The boards lie apart');
  const apart = await listed(app);
  for (const [control, found] of [
    ['#align-boards', []],
    ['#rib-c-undo', apart],
    ['#rib-c-redo', []],
  ] as const) {
    await app.press(control);
    await settled(app);
    expect(await listed(app), control).toEqual(found);
  }
  await expect(page.locator('#align-boards')).toHaveCount(0);
});

test('a change too fine for the pixels is listed beside one they show, and the package has the board at true size', async ({
  app,
}) => {
  const board = (mils: number, padX: number) =>
    gerberText(`%ADD10C,0.00${mils}*%%ADD11C,0.06*%%ADD12C,0.01*%D12*X0Y0D02*X120000D01*Y120000D01*X0D01*Y0D01*
      D10*X10000Y10000D02*X50000D01*Y50000D01*D11*X${padX}Y45000D03*`);
  await pick(app, [file('t_revA.gtl', board(6, 20_000)), file('t_revB.gtl', board(5, 23_000))]);
  await confirm(app, '1 layer(s) with feature diffs');
  expect((await listed(app)).toSorted()).toEqual([
    'a [GTL] DRAW @ (3000.0, 1000.0) mil',
    'a [GTL] FLASH @ (2300.0, 4500.0) mil',
    'r [GTL] DRAW @ (3000.0, 1000.0) mil',
    'r [GTL] FLASH @ (2000.0, 4500.0) mil',
  ]);

  const { path } = await app.saved(() => app.press('#rib-export-qa-zip'));
  const dxf = new DXFParser(String(execFileSync('unzip', ['-p', path, '*.dxf']))).parse();
  const strokes = dxf.entities.flatMap((entity) =>
    entity.type === 'LWPOLYLINE' ? pathLength(entity.points.map(([x, y]) => ({ x, y }))) : [],
  );
  expect(strokes).toContainEqual(expect.closeTo(12_000, 0));
});

test('a file that cannot be read is named, and its page never counts as equal', async ({ app, page }) => {
  const job = (name: string): NamedBytes => ({
    name,
    bytes: buildZipArchive([
      file('top.gtl', generateSampleGerberCopper()),
      file('bottom.gbl', 'Not found'),
      file('amp.txt', 'R1 10k'),
    ]),
  });
  await app.drop([job('revB.zip'), job('revA.zip')], '#vp');
  await expect(page.locator('#cam-pre-unreadable')).toContainText('bottom.gbl');
  await expect(page.locator('#cam-pre-left-out')).toContainText('amp.txt');
  await app.press('#cam-pre-start-cmp');
  await expect(page.locator('#st')).toContainText('Page 2 could not be compared whole', { timeout: 30_000 });
  expect((await settled(app)).failed).toEqual([{ page: 2, problem: expect.stringContaining('bottom.gbl') }]);
  expect(await page.evaluate(() => [window.CMP.names, window.CMP.paths])).toEqual([
    { A: 'revA.zip', B: 'revB.zip' },
    { A: '', B: '' },
  ]);
});

test('custom rules survive a visit in metric, and the board tools answer', async ({ app, page }) => {
  await app.press('#rib-cam-tables');
  await page.getByRole('tab', { name: '4. IPC-D-356' }).click();
  await page.locator('#cam-rule-clr').fill('8');
  await app.press('#cam-wb-apply');
  await (await app.reach('#rib-cam-units')).selectOption('metric');
  await app.press('#rib-cam-tables');
  await expect(page.locator('#cam-rule-clr')).toHaveValue('0.203');
  await app.press('#cam-wb-apply');
  expect(await page.evaluate(() => window.CAMState.customRules)).toMatchObject({
    minClearanceMils: 8,
    minTraceWidthMils: 4,
    compareTolMils: 0.25,
  });

  await app.press('#rib-pcb-calc');
  await expect(page.locator('#qv-pcb-calc-modal output')).toHaveText([
    '54.1 Ω',
    '138.3 ps/in',
    '0.83 A',
    '82.57 mΩ/in',
  ]);
  await page.getByLabel('Transmission Mode').selectOption('stripline');
  await page.getByLabel('Trace Width W').fill('');
  const stripline = ['34 Ω', '173.6 ps/in', '0.41 A', '82.57 mΩ/in'];
  await expect(page.locator('#qv-pcb-calc-modal output')).toHaveText(stripline);
  await page.getByLabel('Trace Width W').selectText();
  await page.keyboard.type('6/10\n');
  await expect(app.toast).toHaveText('6/10 is not a number.');
  await expect(page.locator('#qv-pcb-calc-modal output')).toHaveText(stripline);
  await page.keyboard.press('Escape');

  await app.press('#rib-bom-locator');
  await expect(page.locator('#qv-bom-modal .notice')).toBeVisible();
  await app.choose([file('bom.csv', 'C7')], () => page.getByRole('button', { name: 'Import BOM CSV' }).click());
  await expect(page.locator('#qv-bom-modal td')).toHaveText(['C7', '—', '—', 'SMD', '—', 'Populated']);
  await expect(page.locator('#qv-bom-modal .notice')).toBeHidden();
});

test('a script can have single layers drawn without the dialog', async ({ app, page }) => {
  await page.evaluate(
    async (texts) => {
      Object.assign(window, { __autoConfirmCAM: true });
      for (const text of texts) await window.openExternalCADOrCAM(new TextEncoder().encode(text), 'top.gtl');
    },
    [generateSampleGerberCopper(), generateSampleGerberCopper(true)],
  );
  await expect(app.toast).toContainText('Opened & aligned');
  expect(await listed(app)).toEqual(['a [GTL] DRAW @ (1044.5, 1050.0) mil']);
  await (await app.reach('#rib-cam-mirror')).check();
  await expect(app.toast).toHaveText('Updated CAM View: Mode=FILL [Mirrored]', { timeout: 30_000 });

  await page.evaluate(
    async (texts) => {
      for (const [slot, text] of texts) await window.compareLoadBytes(slot, new TextEncoder().encode(text), 'nets.ipc');
    },
    [
      ['A', `${testPoint('CLK', 'U1', '1', 5000, 5000)}\n999`],
      ['B', `${testPoint('GND', 'U1', '1', 5000, 5000)}\n999`],
    ] as const,
  );
  expect(await listed(app)).toContainEqual(expect.stringContaining('[IPC] Net "'));

  expect(await page.evaluate(() => window.openExternalCADOrCAM(new Uint8Array(9), 'bad.gtl'))).toBe(false);
  await expect(app.toast).toContainText('Could not open bad.gtl: Invalid or corrupt Gerber');
});

test('copper that a filled board gains is added, and a pad is the copper of its plane', async ({ app }) => {
  const plane = 'G36*X0Y0D02*X44000Y0D01*X44000Y30000D01*X0Y30000D01*X0Y0D01*G37*';
  const board = (rest: string) => `%FSLAX24Y24*%%MOIN*%%ADD10C,0.2*%${rest}M02*`;
  const pad = 'D10*X5000Y5000D03*';
  const revA = file('rev-a.gtl', board(`${plane}${pad}%LPC*%X15000Y15000D03*`));
  await pick(app, [revA, file('rev-b.gtl', board(pad + plane))]);
  await confirm(app, 'Compared 1 CAM Layer(s)');
  expect(await listed(app)).toEqual(['a [GTL] FLASH @ (1500.0, 1500.0) mil']);
});
