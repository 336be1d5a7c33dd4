/**
 * Random work in PDF Studio: undo takes back the last action wholly, whatever it was and whatever lay between.
 * `ORVANE_SEEDS=1-100` walks those seeds in place of the usual few.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import type { App } from '#tests/driver/app';
import { type Chooser, chooser } from '#tests/driver/chooser';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';

/**
 * Without the variable this gives seeds 1 and 2. A single number such as `7` has no second part,
 * so the last seed falls back to the first and one test runs.
 */
const [FIRST_SEED, LAST_SEED = FIRST_SEED] = (process.env.ORVANE_SEEDS ?? '1-2').split('-').map(Number);
/** Fewer than the history holds. */
const ACTIONS = 14;

/**
 * What each action gets to work with. `pick` is made from the seed and makes every random choice
 * of the walk.
 */
interface Walk {
  app: App;
  page: Page;
  studio: PdfStudio;
  pick: Chooser;
}

type Action = (walk: Walk) => Promise<unknown>;

/**
 * Few places, 60 apart, so that markups often start at the same point or overlap.
 */
const PLACES = [120, 180, 240, 300, 360];
const at = (x: number, y: number) => ({ x, y });

const chooseTool = ({ page }: Walk, tool: Parameters<typeof window.ACT.tool>[0]) =>
  page.evaluate((id) => window.ACT.tool(id), tool);

/**
 * The literal types are kept, so that a picked entry is accepted as a tool id by `chooseTool`.
 */
const DRAGGED = [
  ...(['rect', 'circle', 'line', 'arrow', 'draw', 'highlight', 'whiteout', 'redact', 'cloud'] as const),
  ...(['measure', 'area'] as const),
];

/** Selects a markup of the page, if there is one, and then acts on it. */
const withSelection =
  (act: Action): Action =>
  async (walk) => {
    await chooseTool(walk, 'select');
    // A page without markups may have no entry in the map, which counts as 0. The action then does
    // nothing, and the walk checks that no undo step came of it.
    const count = await walk.page.evaluate(() => window.QE.E.ann[window.QE.E.cur]?.length ?? 0);
    if (count === 0) return;
    const index = walk.pick([...Array(count).keys()]);
    // The function runs in the browser and cannot see the variables of the test, so the index is
    // passed in. The selection is set there too, because it has to be the very object in the list
    // and not a copy.
    await walk.page.evaluate((i) => {
      window.QE.E.sel = window.QE.E.ann[window.QE.E.cur][i];
    }, index);
    await act(walk);
  };

/** Acts on one of the file's comments, if there is one. */
const onComment =
  (act: (page: Page, index: number) => Promise<unknown>): Action =>
  async ({ page, pick }) => {
    const count = await page.evaluate(() => window.QE.E.comments.length);
    if (count > 0) await act(page, pick([...Array(count).keys()]));
  };

const press =
  (...keys: string[]): Action =>
  ({ app }) =>
    app.pressKeys(...keys);

/**
 * `work` is sent to the page as source text, so it may use only the page's globals and values
 * written out inside it.
 */
const run =
  (work: () => unknown): Action =>
  ({ page }) =>
    page.evaluate(work);

/**
 * The walk picks an action by its key, so each entry has to work from whatever state the earlier
 * ones left behind.
 */
const MARKUPS: Record<string, Action> = {
  async 'drag a markup'(walk) {
    await chooseTool(walk, walk.pick(DRAGGED));
    const [x, y] = [walk.pick(PLACES), walk.pick(PLACES)];
    await walk.studio.drag(at(x, y), at(x + 60, y + 40));
  },
  async 'click a mark'(walk) {
    await chooseTool(walk, walk.pick(['checkmk', 'crossmk']));
    await walk.studio.click(at(walk.pick(PLACES), walk.pick(PLACES)));
  },
  async 'place a pin or a balloon'(walk) {
    await chooseTool(walk, walk.pick(['pin', 'fai']));
    await walk.studio.click(at(walk.pick(PLACES), walk.pick(PLACES)));
    await walk.app.answer();
  },
  async 'draw a polygon'(walk) {
    await chooseTool(walk, 'poly');
    // The three corners and the Enter that ends the polygon form one action, which a single undo
    // has to take back.
    for (const point of [at(400, 400), at(450, 420), at(420, 470)]) await walk.studio.click(point);
    await walk.page.keyboard.press('Enter');
  },
  async 'type a text'(walk) {
    await chooseTool(walk, 'text');
    await walk.studio.click(at(walk.pick(PLACES), 500));
    await walk.page.keyboard.type('M3');
    await walk.page.keyboard.press('Control+Enter');
  },
  'place a table': run(() => window.QE.ops.table({ openInline: false })),
  async calibrate(walk) {
    await chooseTool(walk, 'calibrate');
    // The line is 200 long and is said to measure 100 or 250, so a later calibration can change
    // the scale again. The scale is part of the compared state.
    await walk.studio.drag(at(100, 600), at(300, 600));
    await walk.app.answer({ dist: walk.pick([100, 250]) });
  },
  async erase(walk) {
    await chooseTool(walk, 'eraser');
    // The stroke runs from left to right past all the places, at a slant when the two heights
    // differ. It may meet nothing, which counts as an action without effect.
    await walk.studio.drag(at(100, walk.pick(PLACES)), at(400, walk.pick(PLACES)));
  },
  nudge: withSelection(press('Shift+ArrowUp')),
  delete: withSelection(press('Delete')),
  duplicate: withSelection(run(() => window.QE.duplicateSelectedAnn())),
  'copy and paste': withSelection(press('Control+c', 'Control+v')),
  'bring to front': withSelection(run(() => window.QE.bringSelToFront())),
  'send to back': withSelection(run(() => window.QE.sendSelToBack())),
  'change the size': withSelection(run(() => window.QE.applyEditorSizeValue(9))),
  'clear the page': run(() => window.ACT.eClearPage()),
  'clear measurements': run(() => window.ACT.clearMeasure()),
  cancel: run(() => window.ACT.edToolCancel()),
  rewind: run(() => window.ACT.edToolRewind()),
};

const COMMENTS: Record<string, Action> = {
  'add a note': run(() => window.QE.addNote(0, 500, 300, 'Check')),
  'mark text': run(() => window.QE.addMarkup(0, 'Highlight', { x: 70, y: 70, w: 90, h: 30 }, '', '#ffe600')),
  reply: onComment((page, i) => page.evaluate((index) => window.QE.replyTo(window.QE.E.comments[index], 'Yes'), i)),
  resolve: onComment((page, i) => page.evaluate((index) => window.QE.toggleRes(window.QE.E.comments[index]), i)),
  'delete a comment': onComment((page, i) => page.evaluate((index) => window.QE.delC(window.QE.E.comments[index]), i)),
  'remove all comments': run(() => window.QE.clearComments(true)),
};

const PAGES: Record<string, Action> = {
  turn: run(() => window.QE.ops.rot(90)),
  mirror: run(() => window.QE.ops.flipH()),
  reverse: run(() => window.QE.ops.reverse()),
  'duplicate a page': run(() => window.QE.ops.dup()),
  'insert a page': run(() => window.QE.ops.blank()),
  'delete a page': run(() => window.QE.ops.del()),
  number: run(() => window.QE.ops.nums({})),
  flatten: run(() => window.QE.ops.flatten({ which: 'sel', dpi: 72 })),
};

const saving =
  (work: () => unknown): Action =>
  ({ app, page }) =>
    app.saved(() => page.evaluate(work));

/** None of these changes the drawing, but some draw the markups into it, which undo takes back along with the action before. */
const BETWEEN: Record<string, Action> = {
  save: ({ studio }) => studio.saveAs(),
  extract: saving(() => window.QE.ops.extract()),
  'export the text': saving(() => window.QE.ops.text()),
  async 'look at Compare'({ app }) {
    await app.showView('compare');
    await app.showView('edit');
  },
  async 'send to Compare'({ app, page }) {
    await page.evaluate(() => window.QE.ops.send('A'));
    await app.showView('edit');
  },
  async 'look at another tab'({ page }) {
    // Tab 0 is `other.pdf` and tab 1 is `plan.pdf`. The walk has to end on tab 1, because the
    // state is read from the document on screen.
    await page.evaluate(() => window.TABS.switchTo(0));
    await page.evaluate(() => window.TABS.switchTo(1));
  },
  'turn to the next page': run(() => window.QE.goto((window.QE.E.cur + 1) % window.QE.E.n)),
};

/**
 * Markups stand here twice, so two picks in five fall on them.
 */
const KINDS = [MARKUPS, MARKUPS, COMMENTS, PAGES, BETWEEN];

for (let seed = FIRST_SEED; seed <= LAST_SEED; seed++) {
  test(`undo takes back the last action and nothing else, seed ${seed}`, async ({ app, page }) => {
    test.slow();
    const log: string[] = [];
    const walk = { app, page, studio: new PdfStudio(app), pick: chooser(seed, log) };
    await walk.studio.open(await numberedPdf('other.pdf'));
    await walk.studio.open(await numberedPdf('plan.pdf', 3));
    // Redacting a page that has comments is asked about.
    await page.evaluate(() => {
      // The action itself waits for the answer, so the page has to give it. Dialogs with other
      // texts are left alone.
      setInterval(() => {
        const question = document.querySelector('#dlg');
        if (question?.textContent?.includes('Redacting')) question.querySelector<HTMLElement>('#dOk')?.click();
      }, 100);
    });
    // This array stays in the page, since bytes brought over to the test would be copies and lose
    // their identity.
    const versions = await page.evaluateHandle((): unknown[] => []);

    /** All that undo has to give back. The same array of bytes is the same version. */
    const state = () =>
      page.evaluate((known) => {
        const { bytes, ann, meas, calPtsPerInch } = window.QE.E;
        // A version is named by its place in the list: the first bytes are 0, those after a change
        // 1, and undo has to bring back 0 with the same array.
        if (!known.includes(bytes)) known.push(bytes);
        // Pages with an empty list are dropped, so that a page whose only markup was undone equals
        // one that never had any.
        const records = [ann, meas].map((map) =>
          Object.entries(window.TABS.serializeAnnMap(map)).filter(([, list]) => list.length > 0),
        );
        return { version: known.indexOf(bytes), records, calPtsPerInch };
      }, versions);
    // Changes of the file and of the markups are kept in two histories, and both count.
    const stepCount = () => page.evaluate(() => window.QE.E.hist.length + window.QE.E.annUndo.length);

    const before: { former: Awaited<ReturnType<typeof state>>; isAction: boolean }[] = [];
    try {
      for (let i = 0; i < ACTIONS; i++) {
        const actions = walk.pick(KINDS.map((_, kind) => kind));
        const former = await state();
        const steps = await stepCount();
        await KINDS[actions][walk.pick(Object.keys(KINDS[actions]))](walk);
        await app.idle();
        const present = await state();
        // An action may find nothing to do. It must then leave no step behind, or a later undo
        // would seem to do nothing.
        if (JSON.stringify(present) === JSON.stringify(former)) {
          expect(await stepCount(), 'steps of an action that changed nothing').toBe(steps);
          continue;
        }
        const isAction = KINDS[actions] !== BETWEEN;
        before.push({ former, isAction });
        // What lies between is not undone alone here, since one undo may also take back the action
        // before it.
        if (!isAction) continue;
        await page.evaluate(() => window.ACT.eUndo());
        expect(await state()).toEqual(former);
        // Redo restores the present state, so the walk goes on as if nothing had been undone.
        await page.evaluate(() => window.ACT.eRedo());
        expect(await state()).toEqual(present);
      }
      // Goes back from the newest change to the oldest that still has a step: with 10 recorded and
      // 8 steps, the first 2 are left out. An entry from between is passed over, and the undo of
      // the action before it has to take back both. Only at index 0, with no action before it, is
      // it undone by itself.
      for (const [i, { former, isAction }] of [...before.slice(-(await stepCount())).entries()].reverse()) {
        if (!isAction && i > 0) continue;
        await page.evaluate(() => window.ACT.eUndo());
        expect(await state()).toEqual(former);
      }
      expect(await stepCount()).toBe(0);
    } catch (error) {
      // The log tells which choices led to the failure, and the cause keeps the original error.
      throw new Error(`After ${log.join(' ')}`, { cause: error });
    }
  });
}
