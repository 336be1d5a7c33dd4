/** The review stays with what was reviewed, while the drawings are edited, fitted anew or paged in another way. */
import type { NamedBytes } from '#bridge/native';
import { boxCentre, distance, type Point, rectToBox } from '#core/geometry';
import { encodeUtf8 } from '#core/text';
import { gerberText } from '#engines/cam/fixtures/boards';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { type App, expect, test } from '#tests/driver';
import {
  approveAll,
  auditText,
  clickSheet,
  dragSheet,
  openFiles,
  openPair,
  settled,
  shownRegions,
} from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { drawing } from '../compare/fixtures/drawings';
import { plateFile } from '../dxf-workbench/fixtures/plates';
import { row, statuses } from './fixtures/checklist';

const markups = (app: App) => app.page.evaluate(() => window.QV_MEASURE.annotations);
const saveSession = (app: App) => app.saved(() => app.press('#rib-session-save'));

async function loadSession(app: App, file: NamedBytes): Promise<void> {
  await app.choose([file], () => app.press('#rib-session-load'));
  await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
  await settled(app);
}

async function review(app: App, position: number, status: string, note?: string): Promise<void> {
  await row(app, position).locator('select').selectOption(status);
  if (note === undefined) return;
  await row(app, position).locator('.badge').click();
  await row(app, position).locator('input').fill(note);
  await app.page.evaluate(() => window.ACT.cFit());
}

const middles = async (app: App): Promise<Point[]> =>
  (await shownRegions(app)).map((region) => boxCentre(rectToBox(region)));

async function useTool(app: App, tool: string, use: () => Promise<void>): Promise<void> {
  await app.press(tool);
  await use();
  await app.press('#qv-off-tool-btn');
  await settled(app);
}

const around = ({ x, y }: Point, reach: number): Point[] => [-reach, reach].map((by) => ({ x: x + by, y: y + by }));

async function compareDrawings(app: App, common: string[], added: string[]): Promise<void> {
  await app.drop([plateFile('a.dxf', { more: common }), plateFile('b.dxf', { more: [...common, ...added] })], '#vp');
  await app.page.click('#dxf-pre-start');
  await settled(app);
}

const hole = (x: number, y: number) => record('CIRCLE', `8=HOLES 10=${x} 20=${y} 40=3`);

async function afterEdit(app: App, edit: () => Promise<unknown>): Promise<string[]> {
  const { page } = app;
  await app.showView('dxf');
  await edit();
  const gen = await page.evaluate(() => window.CMP.gen);
  await app.showView('compare');
  await page.waitForFunction((before) => window.CMP.gen !== before, gen);
  await settled(app);
  return statuses(app);
}

test('an approval does not go with an entity that is edited, however little', async ({ app, page }) => {
  const outline = '91=1 92=2 72=0 73=1 93=3 10=100 20=20 10=120 20=20 10=110 20=40 97=0';
  await compareDrawings(app, [], [hole(150, 80), record('HATCH', `8=HOLES 2=SOLID 70=1 ${outline}`)]);
  await approveAll(app);
  const inStudio = (...commands: string[]) =>
    afterEdit(app, async () => {
      await page.locator('#dxf-cmd-input').press('Escape');
      await new DxfStudio(app).click({ x: 110, y: 20 });
      for (const command of commands) {
        await page.fill('#dxf-cmd-input', command);
        await page.press('#dxf-cmd-input', 'Enter');
      }
    });
  expect(await inStudio('M', '0,0', '@0.2,0')).toEqual(['Approved', 'Open']);
  const edited = await saveSession(app);
  expect(await inStudio('U')).toEqual(['Approved', 'Approved']);
  // The same numbers are then another size.
  const inInches = await afterEdit(app, async () => (await app.reach('#dxf-st-units-sel')).selectOption('in'));
  expect(inInches).not.toContain('Approved');
  expect(await inStudio('U')).toEqual(['Approved', 'Approved']);
  expect(await inStudio('M', '0,0', '@60,0')).toEqual(['Approved', 'Open']);

  await app.start();
  await loadSession(app, edited);
  expect(await statuses(app)).toEqual(['Approved', 'Open']);
});

test('what only the pixels found in a drawing is open again while that is edited', async ({ app }) => {
  const bore = record('TEXT', '8=NOTES 10=100 20=40 40=6 1=BORE12.3');
  await openFiles(app, [await drawing('a.pdf', [{ squares: [{ x: 60, y: 60 }] }])]);
  await openFiles(app, [plateFile('b.dxf', { more: [bore, hole(170, 30)] })], 'B');
  await approveAll(app);
  const edited = await afterEdit(app, async () => {
    await new DxfStudio(app).click({ x: 103, y: 42 }, { clickCount: 2 });
    await app.answer({ text: 'BORE17.3' });
  });
  expect(edited).not.toContain('Approved');
  expect(await afterEdit(app, () => app.pressKeys('Control+z'))).not.toContain('Open');
});

test('measurements, ignore areas and statuses follow a drawing that is fitted anew', async ({ app, page }) => {
  const frame = record('LWPOLYLINE', '8=FRAME 70=1 10=-100 20=-60 10=400 20=-60 10=400 20=260 10=-100 20=260');
  await compareDrawings(app, [frame], [hole(80, 50), hole(180, 50), hole(130, 20)]);
  const [left, right, ignored] = await middles(app);
  await useTool(app, '#rib-ignore', () => dragSheet(app, around(ignored, 70)));
  await useTool(app, '#rib-dist', async () => {
    for (const end of [left, right]) await clickSheet(app, end);
  });
  await useTool(app, '#rib-tally', () => clickSheet(app, right));
  await review(app, 0, 'Flagged', 'too near the edge');
  await review(app, 1, 'Approved');

  const expectOnTheHoles = async () => {
    for (const units of ['english', 'metric']) await (await app.reach('#rib-cam-units')).selectOption(units);
    await settled(app);
    expect(await statuses(app)).toEqual(['Flagged', 'Approved']);
    const [[line], holes] = [await markups(app), await middles(app)];
    const badges = await page.evaluate(() => window.QV_MEASURE.tally.items);
    expect(Number.parseFloat(line.label ?? '')).toBeCloseTo(100, 0);
    const ends = [...('pts' in line ? line.pts : []), ...badges];
    expect(ends.map((end, index) => distance(end, holes[Math.min(index, 1)]) < 25)).toEqual([true, true, true]);
  };
  await (await app.reach('#rib-target-rev')).selectOption('AB');
  await app.press('#rib-rot-cw');
  await settled(app);
  await useTool(app, '#rib-tally', async () => clickSheet(app, (await middles(app))[0]));
  await app.press('#rib-dxf-precompare');
  await page.locator('tr', { hasText: 'FRAME' }).getByRole('button', { name: 'Remove' }).click();
  await page.click('#dxf-pre-start');
  await settled(app);
  const [one, other] = await middles(app);
  expect(distance(one, other)).toBeGreaterThan(2 * distance(left, right));
  await app.press('#rib-c-undo');
  await expectOnTheHoles();
  expect(await auditText(app)).toMatch(/\[Flagged\].*\|\stoo near the edge.*\[Approved\]/s);

  const session = await saveSession(app);
  const withoutFits = JSON.stringify(JSON.parse(session.text), (key, value) =>
    ['anchor', '_sight', '_reviewed'].includes(key) ? undefined : value,
  );
  for (const bytes of [session.bytes, encodeUtf8(withoutFits)]) {
    await app.start();
    await loadSession(app, { name: session.name, bytes });
    await expectOnTheHoles();
  }
});

test.describe('a board', () => {
  /** Pads at these places, in tenths of an inch. */
  const layer = (name: string, ...pads: number[][]): NamedBytes => {
    const flashes = pads.map(([x, y]) => `X${x * 1000}Y${y * 1000}D03*`).join('\n');
    return { name, bytes: encodeUtf8(gerberText(`%ADD10C,0.08*%\nD10*\n${flashes}`)) };
  };
  const CORNERS = [
    [0, 0],
    [20, 15],
  ];
  /** The top copper reaches furthest, so the others are fitted anew without it. Only Rev B has the mask. */
  const FILES = [
    layer('revA.gtl', ...CORNERS, [40, 30]),
    layer('revB.gtl', ...CORNERS, [40, 30], [30, 5]),
    layer('revA.gbl', ...CORNERS),
    layer('revB.gbl', ...CORNERS, [5, 10], [15, 5]),
    layer('revA.gto', ...CORNERS),
    layer('revB.gto', ...CORNERS, [10, 10]),
    layer('revB.gts', ...CORNERS),
  ];

  async function setUp(app: App, change: () => Promise<unknown>): Promise<void> {
    await app.page.evaluate(() => window.ACT.camSetup());
    await change();
    const gen = await app.page.evaluate(() => window.CMP.gen);
    await app.press('#cam-pre-start-cmp');
    await app.page.waitForFunction((before) => window.CMP.gen !== before, gen);
    await settled(app);
  }

  const tick = (app: App, name: string, ticked: boolean) =>
    setUp(app, () => app.page.locator('.cam-pairing tr', { hasText: name }).getByRole('checkbox').setChecked(ticked));

  async function turnTo(app: App, code: string): Promise<void> {
    await app.page.getByRole('button', { name: new RegExp(`^L\\d:${code}`) }).click();
    await settled(app);
  }

  /** Whether an export would draw over the middle of each difference on screen. */
  const covered = async (app: App): Promise<boolean[]> =>
    app.page.evaluate(
      (points) =>
        points.map(({ x, y }) => {
          const context = document.createElement('canvas').getContext('2d');
          context?.translate(-x, -y);
          window.drawOverlayToSheetCanvas(context);
          return context?.getImageData(0, 0, 1, 1).data[3] === 255;
        }),
      await middles(app),
    );

  async function reviewBoard(app: App): Promise<void> {
    await app.choose(FILES, () => app.press('#rib-cam-compare'));
    await app.press('#cam-pre-start-cmp');
    await expect(app.toast).toContainText('Compared 4 CAM Layer(s)', { timeout: 60_000 });
    await settled(app);
    await review(app, 0, 'Flagged', 'top only');
    await turnTo(app, 'GBL');
    await review(app, 1, 'Approved');
    const [, pad] = await middles(app);
    await useTool(app, '#rib-tally', () => clickSheet(app, pad));
    await turnTo(app, 'GTO');
    const [secret] = await middles(app);
    await useTool(app, '#rib-redact', () => dragSheet(app, around(secret, 80)));
  }

  async function expectOnTheirLayers(app: App): Promise<void> {
    await turnTo(app, 'GTO');
    expect([await statuses(app), await covered(app)]).toEqual([['Open'], [true]]);
    await turnTo(app, 'GBL');
    expect(await statuses(app)).toEqual(['Open', 'Approved']);
    expect(await covered(app)).toEqual([false, true]);
  }

  test('keeps its review with the layers, also with one that is not ticked for a while', async ({ app, page }) => {
    await reviewBoard(app);
    await tick(app, 'revA.gtl', false);
    expect(await covered(app)).toEqual([true]);
    await expectOnTheirLayers(app);
    await expect(page.locator('#qv-hidden-flags')).toContainText('1 flagged difference');
    expect(await auditText(app)).toMatch(/leave out pages with 1 flagged difference/);

    // Paired anew from the other side, the mask comes before the silkscreen.
    await app.press('#rib-swap');
    await settled(app);
    const session = await saveSession(app);
    await app.start();
    await loadSession(app, session);
    await expectOnTheirLayers(app);
    await tick(app, 'revA.gtl', true);
    await expectOnTheirLayers(app);
    await turnTo(app, 'GTL');
    expect(await page.evaluate(() => window.DefectState.defects)).toMatchObject([
      { status: 'Flagged', note: expect.stringMatching(/top only$/) },
    ]);
  });

  test('hides on its composite page what was redacted on a layer', async ({ app, page }) => {
    await reviewBoard(app);
    await setUp(app, () => page.locator('#cam-pre-stackmode').selectOption('composite'));
    const layers = (await shownRegions(app)).map(({ dxfLayer }) => dxfLayer);
    expect((await covered(app)).flatMap((is, index) => (is ? layers[index] : []))).toEqual(['GTO']);
    await setUp(app, () => page.locator('#cam-pre-stackmode').selectOption('multipage'));
    await expectOnTheirLayers(app);
  });
});

test.describe('on a PDF', () => {
  const squares = [{ x: 60, y: 60 }];
  const specks = [160, 260].map((x) => ({ x, y: 60 }));

  test.beforeEach(async ({ app }) => {
    await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares, specks }]));
  });

  test('dismissing noise and "All" ask first, and leave alone what is flagged or hidden', async ({ app, page }) => {
    await review(app, 1, 'Flagged');
    await page.locator('#odock-triage-btn').click();
    await expect(app.dialog).toContainText('Ignore 1 tiny difference on page 1? #3.');
    await app.answer();
    await expect.poll(() => statuses(app)).toEqual(['Open', 'Flagged', 'Ignored']);

    await page.locator('#qv-defect-filter').selectOption('Open');
    await page.locator('#markAll').click();
    await expect(app.dialog).toContainText(
      'Approve 1 difference on page 1? Left out: 1 that the filter hides. #2 stays flagged.',
    );
    await app.answer();
    await expect.poll(() => statuses(app)).toEqual(['Approved', 'Flagged', 'Ignored']);
  });

  test('markups that a session takes the place of can still be saved', async ({ app, page }) => {
    const bare = await saveSession(app);
    await useTool(app, '#rib-redact', () => dragSheet(app, around({ x: 600, y: 600 }, 80)));
    await loadSession(app, bare);
    await expect(app.toast).toContainText('An earlier review of a.pdf and b.pdf with 1 markup was not saved.');
    const kept = await app.saved(() => page.locator('.review-set-aside').getByRole('button', { name: 'Save' }).click());
    await loadSession(app, kept);
    expect(await markups(app)).toMatchObject([{ kind: 'redact' }]);
    await expect(page.locator('.review-set-aside')).toBeHidden();
  });
});

test('line edges of a drawing that was exported again are one row, whose approval covers no other place', async ({
  app,
}) => {
  const squares = [40, 80, 120].flatMap((y) => [40, 90, 140, 190, 240, 290].map((x) => ({ x, y })));
  const aside = squares.map(({ x, y }) => ({ x: x + 0.15, y }));
  const revB = await drawing('b.pdf', [{ squares: [...aside, { x: 150, y: 165 }] }]);
  await openPair(app, await drawing('a.pdf', [{ squares }]), revB);
  const gathered = (places: number) => `Line edges differ by no more than 0.1 mm in ${places} places`;
  const notes = async () => (await shownRegions(app)).map(({ note }) => note);
  expect(await notes()).toEqual([gathered(36), undefined]);

  await review(app, 0, 'Approved');
  const ignoreSquare = async () => {
    await app.press('#rib-ignore');
    await dragSheet(app, around({ x: 200, y: 380 }, 70));
    await app.press('#rib-ignore');
    await settled(app);
    expect(await notes()).toEqual([gathered(34), undefined]);
  };
  const clearIgnored = async () => {
    await app.press('#rib-ign-clear');
    await settled(app);
  };
  await ignoreSquare();
  expect(await statuses(app)).toEqual(['Approved', 'Open']);
  await clearIgnored();
  expect(await statuses(app)).toEqual(['Approved', 'Open']);

  await ignoreSquare();
  await review(app, 0, 'Open');
  await review(app, 0, 'Approved');
  await clearIgnored();
  expect(await statuses(app)).toEqual(['Open', 'Open']);
});
