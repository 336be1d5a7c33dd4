/** What a reviewer may do next. */
import type { NamedBytes } from '#bridge/native';
import { SLOTS, type Slot } from '#core/slots';
import { listenToNotices } from '#tests/bad-files/roads';
import { type App, expect } from '#tests/driver';
import { auditText, dragSheet, openFiles, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import type { Kind, Pair } from './pairs';
import type { Observation, Witness } from './witness';

/**
 * What a step gets to work with. Steps act on the program through app and tell the witness what
 * they decided, so that later observations can be held against it.
 */
export interface Walk {
  app: App;
  pair: Pair;
  witness: Witness;
  /**
   * The steps open to this pair, handed along so that one step can run others.
   */
  steps: Steps;
  /** Chooses by the walk's seed, and notes the choice. */
  pick<T>(choices: readonly T[]): T;
}

/**
 * The name counts as well as the function: steps are picked by name, and isUndoneByLoading sorts
 * them by words in it, so a new name can change what a stray walk may run.
 */
type Steps = Record<string, (walk: Walk) => Promise<unknown>>;

const choose = async (app: App, control: string, value: string) => (await app.reach(control)).selectOption(value);

const slide = async (app: App, control: string, value: number) => {
  await app.idle();
  await (await app.reach(control)).fill(String(value));
};

/** Gives up whatever the program asks about. */
async function loadSession(app: App, session: NamedBytes): Promise<void> {
  // Listening starts before the file is chosen, so that a notice that comes early is not missed.
  const notices = await listenToNotices(app);
  await app.choose([session], () => app.press('#rib-session-load'));
  // A question may come up at any moment of loading, or several in turn, so each attempt looks for
  // one before it looks for the notice.
  await expect(async () => {
    if (await app.dialog.isVisible()) await app.answer();
    expect(await notices()).toContain('Session restored');
  }).toPass({ timeout: 60_000 });
  await settled(app);
}

/** Starts the program afresh and loads a session. */
export async function startWithSession(app: App, pair: Pair, session: NamedBytes, nameA: string): Promise<void> {
  await app.start();
  // A session names files that it does not hold, so these are opened first, in the order that
  // nameA tells. Pairs without this method need nothing but the session.
  await pair.prepareForSession?.(app, nameA);
  await loadSession(app, session);
}

/** Runs a step that must leave every row and status as it is. */
const keepingReview =
  (step: Steps[string]): Steps[string] =>
  async (walk) => {
    const before = await walk.witness.observe();
    await step(walk);
    const after = await walk.witness.observe();
    // Rows count only on pages that were compared both before and after; a page that the step left
    // uncompared, or compared for the first time, says nothing about the review.
    const onShared = ({ page }: { page: number }) => before.compared.includes(page) && after.compared.includes(page);
    expect(after.rows.filter(onShared)).toEqual(before.rows.filter(onShared));
  };

/** Runs a step that may list the changes anew, but leaves them what they are, and with that their statuses. */
const keepingStatuses =
  (step: Steps[string]): Steps[string] =>
  async (walk) => {
    const before = await walk.witness.observe();
    await step(walk);
    const after = await walk.witness.observe();
    // With revisions that do not lie flush, or a change that is ignored, a status may change for
    // good reason, so nothing is checked unless both observations are plain.
    const isPlain = ({ liesFlush, changes }: Observation) => liesFlush && !changes.some(({ isIgnored }) => isIgnored);
    if (!isPlain(before) || !isPlain(after)) return;
    for (const { name, rows } of after.changes) {
      const earlier = before.changes.find((change) => change.name === name)?.rows ?? [];
      // A row that holds several changes, or a change now split over more rows than before, has no
      // single earlier status to be held to. Such changes are passed over, as are those that had
      // no row before and have one now.
      const isListedAlike =
        rows.length === earlier.length && [...rows, ...earlier].every(({ holds }) => holds.length === 1);
      // Sorted, because the step may list the rows in another order: Open and Approved before,
      // Approved and Open after, count as the same.
      const [now, then] = [rows, earlier].map((list) => list.map(({ status }) => status).sort());
      if (isListedAlike) expect(now, `the status of the ${name}`).toEqual(then);
    }
  };

/**
 * The change runs while the dialog shows the given tab, and Done closes it afterwards.
 */
async function inSettings(app: App, tab: string, change: () => Promise<unknown>): Promise<void> {
  await app.press('#top-settings-btn');
  await app.press(`[data-settings-tab=${tab}]`);
  await change();
  await app.page.locator('#qv-settings-page-modal').getByRole('button', { name: 'Done' }).click();
}

/** Gives up whatever the program asks about. */
async function closeRevisions(app: App, slots: readonly Slot[]): Promise<void> {
  // One after the other, each from a settled state, since closing may raise a question that has to
  // be answered before the slot loses its name.
  for (const slot of slots) {
    await settled(app);
    await app.page.getByTitle(`Close Rev ${slot}`).click();
    await expect(async () => {
      if (await app.dialog.isVisible()) await app.answer();
      expect(await app.page.evaluate((closed) => window.CMP.names[closed], slot)).toBe('');
    }).toPass({ timeout: 60_000 });
  }
}

/**
 * Picks one row and gives it the statuses of one choice in turn, telling the witness of each. With
 * no row in sight it does nothing.
 */
async function giveStatuses({ app, witness, pick }: Walk, choices: readonly string[][]): Promise<void> {
  const seen = await witness.observe();
  // The list draws only the rows in sight.
  const rows = seen.rows.filter(({ position }) => position < 5);
  if (rows.length === 0) return;
  const [row, statuses] = [pick(rows), pick(choices)];
  await app.press(`#pages [data-page="${row.page}"]`);
  await settled(app);
  await app.press('[data-t=d]');
  for (const status of statuses) {
    await app.page.locator(`.defect-item[data-idx="${row.position}"] select`).selectOption(status);
    // The witness hears of a decision only once the select has taken it.
    witness.decide([row], status, seen);
    // The rows are not observed again between two statuses, so the row is brought up to date by
    // hand. For Approved and then Open, the second decision finds the row Approved.
    row.status = status;
  }
}

/**
 * Approved stands alone in two of the six choices, and the last choice approves a row and opens it
 * again.
 */
const setStatus = (walk: Walk) =>
  giveStatuses(walk, [['Approved'], ['Approved'], ['Ignored'], ['Flagged'], ['Open'], ['Approved', 'Open']]);

/** A session holds no PDF, so it cannot put a swapped pair back; and the witness does not forget a decision. */
const isUndoneByLoading = (step: string): boolean =>
  !/close|discard|swap|status|approve|load|undo|report|ceiling/.test(step);

/**
 * Some steps stand here under two names, which gives them two places in any choice by name.
 */
const ON_ANY_PAIR: Steps = {
  'set a status': setStatus,
  'set another status': setStatus,
  async 'approve a page'({ app, witness }) {
    // Observed before the approval, since afterwards the rows would no longer show which of them
    // were still to be decided.
    const seen = await witness.observe();
    const shown = await app.page.evaluate(() => window.CMP.n);
    await app.page.evaluate(() => window.ACT.markAll());
    // Flagged rows and rows that stand alone, such as the notes and parts files of the board, are
    // left out: approving a whole page is not expected to reach them.
    witness.decide(
      seen.rows.filter(({ page, status, standsAlone }) => page === shown && status !== 'Flagged' && !standsAlone),
      'Approved',
      seen,
    );
  },
  'turn the page': ({ app, pick }) => app.press(pick(['#rib-next-page', '#rib-prev-page'])),
  'set the tolerance': ({ app, pick }) => slide(app, '#qv-diff-thresh', pick([20, 40, 140])),
  'set the noise size': ({ app, pick }) => slide(app, '#qv-noise-thresh', pick([1, 2, 6])),
  'set the edge radius': ({ app, pick }) => slide(app, '#qv-edge-thresh', pick([0, 1])),
  'set the resolution': ({ app, pick }) => choose(app, '#rib-dpi', pick(['150', '200', '300'])),
  'set the raster ceiling': ({ app, pick }) => choose(app, '#rib-perf-mode', pick(['perf', 'detail'])),
  'change a preference': ({ app, pick }) =>
    inSettings(app, 'engine', async () => {
      // The tolerance of 130 is above the 102 that the PDF pair sets for its grey square, so
      // wherever it comes into force, that change counts as tolerated.
      const [name, value] = pick([
        ['scanmax', '1'],
        ['scanmax', '50'],
        ['tol', '130'],
        ['edge', '1'],
        ['minpx', '4'],
      ]);
      await app.page.locator(`#set-page-${name}`).fill(value);
      // Leaving the field makes the browser report its change, which filling it alone does not do.
      await app.page.keyboard.press('Tab');
    }),
  'reset the preferences': ({ app }) => inSettings(app, 'workstation', () => app.press('#set-page-factory-reset')),
  'switch the units': keepingReview(({ app, pick }) => choose(app, '#rib-cam-units', pick(['metric', 'english']))),
  'change the colours': keepingReview(({ app, pick }) => choose(app, '#qv-palette-preset', pick(['std', 'cb', 'cam']))),
  // The void keeps whatever the command returns from being waited for or sent back from the page.
  nudge: ({ app, pick }) =>
    app.page.evaluate((step) => void window.ACT.cNudge(step), pick(['x01', 'x1', 'y-1'] as const)),
  skew: ({ app, pick }) => slide(app, pick(['#qv-rot-a', '#qv-rot-b']), pick([0, 0.2])),
  async 'turn or mirror'({ app, pick }) {
    await choose(app, '#rib-target-rev', pick(['AB', 'AB', 'AB', 'A', 'B']));
    await app.press(pick(['#rib-rot-cw', '#rib-mirror-btn']));
  },
  'align automatically': ({ app }) => app.press('#rib-autoalign'),
  'reset the alignment': ({ app }) => app.press('#qv-reset-nudge'),
  'reset the alignment again': ({ app }) => app.press('#qv-reset-nudge'),
  swap: ({ app }) => app.press('#rib-swap'),
  'swap, and look': keepingStatuses(({ app }) => app.press('#rib-swap')),
  'swap twice': keepingReview(async ({ app }) => {
    await app.press('#rib-swap');
    // The second swap has to meet the finished result of the first, not a comparison under way.
    await settled(app);
    await app.press('#rib-swap');
  }),
  'mirror both, and look': keepingStatuses(({ app, pick }) =>
    app.page.evaluate((axis) => window.toggleCompareSlotMirror('AB', axis), pick(['x', 'y'] as const)),
  ),
  // Drags a rectangle of 0.3 of the sheet each way. From 0.35 and 0.5 on a sheet of 360 by 240, it
  // runs from 126, 120 to 234, 192. The farthest corner is at 0.95 and 0.8, so it stays on the
  // sheet.
  async 'ignore an area'({ app, pick }) {
    await settled(app);
    await app.page.evaluate(() => window.fit());
    const { W, H } = await app.page.evaluate(() => ({ W: window.CMP.cur?.W ?? 0, H: window.CMP.cur?.H ?? 0 }));
    const [left, top] = [pick([0.05, 0.35, 0.65]), pick([0.15, 0.5])];
    await app.press('#rib-ignore');
    await dragSheet(
      app,
      [0, 0.3].map((reach) => ({ x: (left + reach) * W, y: (top + reach) * H })),
    );
    await app.press('#rib-ignore');
  },
  'clear the ignore areas': ({ app }) => app.press('#rib-ign-clear'),
  async 'undo or redo'({ app, witness, pick }) {
    await app.idle();
    await app.page.evaluate((command) => window.ACT[command](), pick(['cUndo', 'cUndo', 'cRedo'] as const));
    witness.allowForUndo();
  },
  // Unlike discarding, this does not make the witness forget, so earlier decisions still count
  // once the pair is open again.
  async 'close the pair, and open it again'({ app, pair }) {
    await closeRevisions(app, SLOTS);
    await pair.open(app);
  },
  async 'discard the review, and open the pair again'(walk) {
    const { app, pair, witness } = walk;
    // What was saved is no longer offered, so there has to be something that was not.
    await giveStatuses(walk, [['Flagged', 'Approved']]);
    await closeRevisions(app, SLOTS);
    const discard = app.page.locator('.review-set-aside').getByRole('button', { name: 'Discard' });
    while (await discard.isVisible()) await discard.click();
    // Comes after the discarding and before the opening, so that no earlier decision is expected
    // of the new review.
    witness.forget();
    await pair.open(app);
  },
  'save, stray and load': keepingReview(async (walk) => {
    const { app, pick } = walk;
    const session = await app.saved(() => app.press('#rib-session-save'));
    // Three steps of this walk lead away from what was saved. Names with "load" in them are
    // filtered out, so this step cannot pick itself and run without end.
    for (let left = 3; left > 0; left--)
      await walk.steps[pick(Object.keys(walk.steps).filter(isUndoneByLoading))](walk);
    await loadSession(app, session);
  }),
  'save, start again and load': keepingReview(async ({ app, pair }) => {
    // Read before the restart, since the name is needed to open the files in the same order. The
    // session, too, is saved before startWithSession begins, being one of its arguments.
    const nameA = await app.page.evaluate(() => window.CMP.names.A);
    await startWithSession(app, pair, await app.saved(() => app.press('#rib-session-save')), nameA);
  }),
};

const ON_FILES: Steps = {
  'close a revision, and open it again': keepingStatuses(async ({ app, pair, pick }) => {
    const slot = pick(SLOTS);
    // The file is found again by its name and not by its slot, because after a swap slot A may
    // hold what was first in B.
    const name = await app.page.evaluate((of) => window.CMP.names[of], slot);
    await closeRevisions(app, [slot]);
    await openFiles(app, pair.files?.filter((file) => file.name === name) ?? [], slot);
  }),
};

/** Approvals were given to the drawings of the session, and stay with these. */
const ON_DOCUMENTS: Steps = {
  ...ON_FILES,
  'bring a session to a later revision': keepingReview(async ({ app, pair }) => {
    const nameA = await app.page.evaluate(() => window.CMP.names.A);
    const session = await app.saved(() => app.press('#rib-session-save'));
    // Replaces the revision that is not the first file: slot B while A holds a.pdf, slot A after a
    // swap.
    await openFiles(app, pair.others ?? [], /^a/.test(nameA) ? 'B' : 'A');
    await loadSession(app, session);
    const statuses = await app.page.evaluate(() =>
      [...window.DefectState.byPage.values()].flat().map(({ status }) => status),
    );
    // Flagged and Open may come along to the later revision, but no approval and no ignoring.
    expect(statuses.filter((status) => status === 'Approved' || status === 'Ignored')).toEqual([]);
    // With the session's own files back, loading it again must restore the review as it was, which
    // keepingReview then checks.
    await pair.prepareForSession?.(app, nameA);
    await loadSession(app, session);
  }),
};

async function editDrawing({ app, pair, pick }: Walk): Promise<void> {
  await settled(app);
  const studio = new DxfStudio(app);
  // Only entities of a drawing carry a layer, so the squares of the PDF in the mixed pair drop
  // out.
  const entities = (await pair.changes(app)).filter(({ layer }) => layer);
  // The hole at 170, 80 is in both files of the DXF pair, so the changes do not list it. Adding it
  // lets an edit make a new difference, even when none is left.
  const common = { slot: entities.at(0)?.slot ?? 'B', at: { x: 170, y: 80 }, name: 'CIRCLE' };
  const { slot, at, name } = pick([...entities, common]);
  await app.showView('dxf');
  await choose(app, '#dxf-st-slot-sel', slot);
  await app.pressKeys('Escape');
  // Clicks on the outline and not in the middle. A hole of radius 5 at 100, 80 is hit at 105, 80;
  // a patch 8 wide around 100, 50 at its right edge, 104, 50.
  await studio.click({ ...at, x: at.x + (name.startsWith('CIRCLE') ? 5 : 4) });
  const edit = pick(['delete', 'move', 'move', 'undo']);
  if (edit === 'move') {
    await app.press('[data-dxf-tool=move]');
    // The first click sets the base point and the second the target, so the entity moves by 30 to
    // the left or 15 to the right.
    await studio.click({ x: 150, y: 55 });
    await studio.click({ x: pick([120, 165]), y: 55 });
  } else await app.pressKeys(edit === 'delete' ? 'Delete' : 'Control+z');
  await app.pressKeys('Escape');
  await app.showView('compare');
  // The next step must not look before the studio has handed over its edit.
  await app.page.waitForFunction(() => !window.DXFState._studioDirty);
}

const EDITING: Steps = {
  'edit a drawing': editDrawing,
  'edit a drawing, and look': keepingStatuses(editDrawing),
};

const ON_DRAWINGS: Steps = {
  ...EDITING,
  async 'tick a layer'({ app, pick }) {
    await app.press('#rib-dxf-precompare');
    await app.page
      .locator('#qv-dxf-precompare-modal')
      .getByTitle(`Include Layer '${pick(['HOLES', 'NOTES'])}'`)
      .click();
    await app.press('#dxf-pre-start');
  },
  'remove a layer, and cancel': keepingReview(async ({ app, pick }) => {
    await app.press('#rib-dxf-precompare');
    const dialog = app.page.locator('#qv-dxf-precompare-modal');
    await dialog.getByTitle(`Remove / Delete Layer '${pick(['HOLES', 'NOTES'])}'`).click();
    await dialog.getByRole('button', { name: 'Cancel' }).click();
  }),
  async 'change the tolerance, cancel and report'({ app, witness, pick }) {
    await app.press('#rib-dxf-precompare');
    await app.page.locator('#dxf-pre-tol').fill(pick(['0.05', '3']));
    await app.page.locator('#qv-dxf-precompare-modal').getByRole('button', { name: 'Cancel' }).click();
    // The report is taken before the observation. The typed tolerance was cancelled, so the report
    // has to agree with the review as it stands without it.
    witness.checkReport(await auditText(app), await witness.observe());
  },
  async 'change the vector settings'({ app, pick }) {
    await app.press('#rib-dxf-precompare');
    // Once this is the tolerance in force, entitiesOfOne marks an entity as tolerated when the
    // other revision has one 2 units away under 3, but not under 0.05.
    await app.page.locator('#dxf-pre-tol').fill(pick(['0.05', '3']));
    await choose(app, '#dxf-pre-box-mils', pick(['5', '10']));
    await app.press('#dxf-pre-start');
  },
};

/**
 * Opens the setup, makes the change and compares anew. Steps that cancel open the setup
 * themselves, as this always ends by starting the comparison.
 */
async function inBoardSetup(app: App, change: () => Promise<unknown>): Promise<void> {
  await app.idle();
  await app.page.evaluate(() => window.ACT.camSetup());
  await change();
  await app.press('#cam-pre-start-cmp');
}

/**
 * Counting starts at 0, so the first box of the table is never touched.
 */
const tickLayer = ({ app, pick }: Walk) =>
  inBoardSetup(app, () =>
    app.page
      .locator('.cam-pairing tbody input')
      .nth(pick([1, 2, 3, 4]))
      .click(),
  );

const ON_BOARDS: Steps = {
  'remove a layer, and cancel': keepingReview(async ({ app, pick }) => {
    await app.page.evaluate(() => window.ACT.camSetup());
    await app.page
      .getByTitle(`Remove from Rev ${pick(['A', 'B'])}`)
      .first()
      .click();
    await app.press('#cam-pre-cancel');
  }),
  async 'drop another board, and cancel'({ app, pair }) {
    await app.drop(pair.others ?? [], '#vp');
    // It waits for the board that is being compared.
    await app.page.locator('#cam-pre-cancel').click({ timeout: 60_000 });
  },
  'tick a layer': tickLayer,
  'tick a layer, and look': keepingStatuses(tickLayer),
  'mirror the board, and look': keepingStatuses(({ app }) => app.press('#rib-cam-mirror')),
  'choose the pages': ({ app, pick }) =>
    inBoardSetup(app, () => choose(app, '#cam-pre-stackmode', pick(['multipage', 'multipage', 'composite', 'single']))),
  'choose the registration': ({ app, pick }) =>
    inBoardSetup(app, () => choose(app, '#cam-pre-align', pick(['origin', 'center', 'autoalign']))),
  'change the display': ({ app, pick }) => choose(app, '#rib-cam-render', pick(['fill', 'outline', 'skeleton'])),
  'mirror or invert the board': ({ app, pick }) => app.press(pick(['#rib-cam-mirror', '#rib-cam-neg'])),
  'choose the rule class': ({ app, pick }) => choose(app, '#rib-ipc-class', pick(['class1', 'class2', 'hdi'])),
};

/**
 * Each kind gets only steps that its pair can serve. The mixed pair names no later revision, so it
 * has ON_FILES without the session step of ON_DOCUMENTS; the DXF and board pairs give no files to
 * open singly, so they have neither.
 */
export const STEPS: Record<Kind, Steps> = {
  pdf: { ...ON_ANY_PAIR, ...ON_DOCUMENTS },
  dxf: { ...ON_ANY_PAIR, ...ON_DRAWINGS },
  board: { ...ON_ANY_PAIR, ...ON_BOARDS },
  scan: { ...ON_ANY_PAIR, ...ON_DOCUMENTS },
  single: { ...ON_ANY_PAIR, ...ON_DOCUMENTS },
  mixed: { ...ON_ANY_PAIR, ...ON_FILES, ...EDITING },
};
