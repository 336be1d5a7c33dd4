/** A decision stays with what its row says, also where rows share one box or the drawings come and go. */
import { buildZipArchive } from '#core/zip/write';
import { gerberText } from '#engines/cam/fixtures/boards';
import { textFile } from '#tests/bad-files/files';
import { compareDropped } from '#tests/bad-files/roads';
import { type App, expect, test } from '#tests/driver';
import { clickSheet, openFiles, openPair, settled } from '#tests/driver/compare';
import { drawing, greyScan } from '../compare/fixtures/drawings';
import { row, statuses } from './fixtures/checklist';

const rows = (app: App) =>
  app.page.evaluate(() =>
    window.DefectState.defects.map(({ regionIndex, status }) => ({
      says: window.CMP.cur?.regions[regionIndex].note ?? '',
      status,
    })),
  );

async function approved(app: App): Promise<string[]> {
  await settled(app);
  return (await rows(app)).flatMap(({ says, status }) => (status === 'Approved' ? says : []));
}

async function approve(app: App, words: string): Promise<void> {
  const position = (await rows(app)).findIndex(({ says }) => says.includes(words));
  await row(app, position).locator('select').selectOption('Approved');
}

const release = (name: string, ...notes: string[]) => ({
  name,
  bytes: buildZipArchive([
    textFile('top.gtl', gerberText('%ADD10C,0.08*%D10*X0Y0D03*X20000Y15000D03*')),
    ...notes.map((note, index) => textFile(`${'abc'[index]}.txt`, note)),
  ]),
});

const START_BOARDS = '#cam-pre-start-cmp';

const squares = [40, 80, 120].flatMap((y) => [40, 90, 140, 190, 240, 290].map((x) => ({ x, y })));
const aside = squares.map(({ x, y }) => ({ x: x + 0.15, y }));

/** In each, one row is approved: the one that has these words. */
const REVIEWS = [
  {
    what: 'the last of three replies to one comment',
    words: '"none"',
    files: [
      await drawing('a.pdf', [{ comments: ['Which finish?'] }]),
      await drawing('b.pdf', [{ comments: ['Which finish?', 'zinc', 'paint', 'none'] }]),
    ],
  },
  {
    what: 'one of two rows about the whole sheet',
    words: 'Only one revision is a scan',
    files: [await drawing('a.pdf', [{}]), await greyScan('b.pdf', [], [560, 334])],
  },
  {
    what: 'line edges where Rev B was shifted',
    words: 'Line edges differ',
    files: [
      await drawing('a.pdf', [{ squares }]),
      await drawing('b.pdf', [{ squares: aside, shift: { x: 12, y: 0 } }]),
    ],
    // The 12 points at 300 dpi.
    nudges: 50,
  },
  {
    what: "the last of three files beside a board's layers",
    words: 'c.txt',
    files: [release('revA.zip', '1', '2', '3'), release('revB.zip', '4', '5', '6')],
    confirm: START_BOARDS,
  },
];

for (const { what, words, files, nudges = 0, confirm } of REVIEWS) {
  test(`only what was approved stays so: ${what}`, async ({ app, page }) => {
    const open = () => (confirm ? compareDropped(app, files, confirm) : openFiles(app, files));
    const choose = async (control: string, value: string) => (await app.reach(control)).selectOption(value);
    await open();
    await page.evaluate((count) => {
      for (let left = count; left > 0; left--) window.ACT.cNudge('x-1');
    }, nudges);
    await settled(app);
    await approve(app, words);
    const steps: Record<string, () => Promise<unknown>> = {
      'the approval': async () => {},
      'another tolerance': async () => (await app.reach('#qv-diff-thresh')).fill('60'),
      'a switch to millimetres': () => choose('#rib-cam-units', 'metric'),
      'a switch to mils': () => choose('#rib-cam-units', 'english'),
      'a swap': () => app.press('#rib-swap'),
      'a second swap': () => app.press('#rib-swap'),
      'saving, starting afresh and loading': async () => {
        const session = await app.saved(() => app.press('#rib-session-save'));
        await app.start();
        if (!confirm) await open();
        await app.choose([session], () => app.press('#rib-session-load'));
        await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
      },
    };
    for (const [step, take] of Object.entries(steps)) {
      await take();
      expect.soft(await approved(app), `approved after ${step}`).toEqual([expect.stringContaining(words)]);
    }
    if (!confirm) return;
    const gen = await page.evaluate(() => window.CMP.gen);
    await app.drop([release('revC.zip', '4', '5', '7')], '.page-bar [data-drop-slot=B]');
    await app.press(confirm);
    await page.waitForFunction((before) => window.CMP.gen !== before, gen);
    expect(await approved(app), 'approved once a file has changed again').toEqual([]);
  });
}

test('drawings that were closed by mistake come back with their review, also after a newer Rev B', async ({
  app,
  page,
}) => {
  const [a, b, newer] = [
    await drawing('a.pdf', [{}]),
    await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }]),
    await drawing('c.pdf', [{ squares: [{ x: 160, y: 60 }] }]),
  ];
  const closeAndReopen = async () => {
    for (const slot of ['B', 'A']) await page.getByTitle(`Close Rev ${slot}`).click();
    await openFiles(app, [a], 'A');
    await openFiles(app, [b], 'B');
    return statuses(app);
  };
  await openPair(app, a, b);
  await row(app, 0).locator('select').selectOption('Approved');
  expect.soft(await closeAndReopen()).toEqual(['Approved']);
  await row(app, 0).locator('select').selectOption('Approved');
  await openFiles(app, [newer], 'B');
  expect(await closeAndReopen()).toEqual(['Approved']);
  await app.press('#rib-stamp-rej');
  await clickSheet(app, { x: 900, y: 700 });
  for (const revB of [newer, b]) await openFiles(app, [revB], 'B');
  expect(await statuses(app), 'refused by a stamp that is still there').toEqual(['Approved']);
  // The stamp does not come back, and nothing else would say so.
  expect(await closeAndReopen(), 'refused by its stamp alone').toEqual(['Open']);
});

test('what was taken back, replaced or discarded does not come back with its pair', async ({ app, page }) => {
  const [a, b] = [await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }])];
  const give = (status: string) => row(app, 0).locator('select').selectOption(status);
  const reopened = async () => {
    await page.getByTitle('Close Rev B').click();
    await openFiles(app, [b], 'B');
    return statuses(app);
  };
  await openPair(app, a, b);
  const earlier = await app.saved(() => app.press('#rib-session-save'));
  await give('Approved');
  expect(await reopened()).toEqual(['Approved']);
  await give('Open');
  expect(await reopened(), 'taken back').toEqual(['Open']);

  await give('Approved');
  expect(await reopened()).toEqual(['Approved']);
  await app.choose([earlier], () => app.press('#rib-session-load'));
  await expect(app.toast).toContainText('Session restored');
  expect(await reopened(), 'replaced by an earlier session').toEqual(['Open']);
  const discard = page.locator('.review-set-aside').getByRole('button', { name: 'Discard' });
  await discard.click();

  await give('Approved');
  expect(await reopened()).toEqual(['Approved']);
  await app.press('#rib-swap');
  await settled(app);
  await give('Flagged');
  await openPair(app, a, b);
  expect(await statuses(app), 'flagged the other way round').toEqual(['Flagged']);

  await give('Approved');
  await app.press('#rib-pin');
  await clickSheet(app, { x: 900, y: 700 });
  await page.getByTitle('Close Rev B').click();
  await discard.click();
  await page.getByTitle('Close Rev A').click();
  await expect(page.locator('.review-set-aside')).toContainText('The review of a.pdf was not saved.');
  await openPair(app, a, b);
  expect(await statuses(app), 'discarded').toEqual(['Open']);
});

test('"All" leaves open that files beside the layers of a board were not compared', async ({ app }) => {
  await compareDropped(app, [release('revA.zip', '1'), release('revB.zip', '2')], START_BOARDS);
  await app.press('#markAll');
  await expect(app.toast).toContainText(
    'no difference to approve on this page. Left open: #1, to be approved by itself.',
  );
  expect(await statuses(app)).toEqual(['Open']);
});

test('a board that was closed by mistake comes back with its review, also after another one', async ({ app, page }) => {
  const board = (name: string, pad = '') =>
    textFile(name, gerberText(`%ADD10C,0.08*%D10*X0Y0D03*X20000Y15000D03*${pad}`));
  const pair = [board('revA.gtl'), board('revB.gtl', 'X9000Y9000D03*')];
  const others = [board('revA.gtl'), board('revC.gtl', 'X9000Y5000D03*')];
  await compareDropped(app, pair, START_BOARDS);
  await row(app, 0).locator('select').selectOption('Approved');
  for (const [files, status] of [
    [others, 'Open'],
    [pair, 'Approved'],
  ] as const) {
    for (const slot of ['B', 'A']) await page.getByTitle(`Close Rev ${slot}`).click();
    await compareDropped(app, files, START_BOARDS);
    expect(await statuses(app)).toEqual([status]);
  }
  // Now each Rev B takes the place of the last.
  for (const [file, status] of [
    [others[1], 'Open'],
    [pair[1], 'Approved'],
  ] as const) {
    await app.choose([file], () => app.press('#rib-openB'));
    await page.click(START_BOARDS);
    await settled(app);
    expect(await statuses(app)).toEqual([status]);
  }
});
