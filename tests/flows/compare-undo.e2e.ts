/**
 * Random work in the Compare view: Ctrl+Z after each action gives exactly the state before it, and in the end the start.
 * `ORVANE_SEEDS=1-100` walks those seeds in place of the usual few.
 */
import type { Point } from '#core/geometry';
import { type App, expect, test } from '#tests/driver';
import { stepsInTime } from '#tests/driver/chooser';
import { dragSheet, openPair, settled } from '#tests/driver/compare';
import { drawing } from '../../src/features/compare/fixtures/drawings';

/**
 * A single number such as `7` walks just that seed, because the last one then defaults to the
 * first. The usual `1-2` gives seeds 1 and 2.
 */
const [FIRST_SEED, LAST_SEED = FIRST_SEED] = (process.env.ORVANE_SEEDS ?? '1-2').split('-').map(Number);

/** As many as the history remembers steps. */
const MOST_ACTIONS = 12;

/** All that an undo step may hold, and how many steps there are. */
const observe = ({ page }: App) =>
  page.evaluate(() => {
    const { CMP, CompareParams, CompareHistory, DefectState, QV_MEASURE } = window;
    const { degA, degB, rotA, rotB, mirrorXA, mirrorXB, mirrorYA, mirrorYB, swapped, ignore, tintA, opA, mode } = CMP;
    // A record is cut down to place, status and note, so other fields of a difference may change
    // without failing the walk.
    const review = [...DefectState.byPage].map(([number, records]) => [
      number,
      records.map(({ x, y, status, note }) => [x, y, status, note]),
    ]);
    // A mark that was set and taken away again counts the same as one that was never set. The keys
    // are sorted below, as their order follows the order of ticking.
    const marks = Object.keys(CMP.done).filter((key) => CMP.done[key]);
    // The depth stays outside the state, since an undo is expected to change it. The round trip
    // through JSON leaves plain data: undefined members drop out and -0 becomes 0, which `toEqual`
    // would otherwise tell apart.
    return {
      depth: CompareHistory.undoStack.length,
      state: JSON.parse(
        JSON.stringify([
          { degA, degB, rotA, rotB, mirrorXA, mirrorXB, mirrorYA, mirrorYB, swapped, ignore, tintA, opA, mode },
          [CompareParams.dx, CompareParams.dy, CompareParams.lA],
          QV_MEASURE.annotations.map(({ _uncommitted, ...annotation }) => annotation),
          [QV_MEASURE.nextPinNum, QV_MEASURE.tally.nextNum, QV_MEASURE.tally.items],
          Object.fromEntries(review),
          marks.sort(),
        ]),
      ),
    };
  });

type Pick = <T>(choices: readonly T[]) => T;

const at = (pick: Pick): Point => ({ x: pick([150, 300, 450, 900]), y: pick([150, 300, 450]) });

/**
 * Drags 60 pixels right and 40 down, for example from (150, 300) to (210, 340). The tool is put
 * away afterwards, so that the next action does not draw with it.
 */
async function drawWith(app: App, tool: string, pick: Pick): Promise<void> {
  await app.page.evaluate((name) => window.qvSetActiveTool(name as 'pen'), tool);
  const from = at(pick);
  await dragSheet(app, [from, { x: from.x + 60, y: from.y + 40 }]);
  await app.page.evaluate(() => window.qvSetActiveTool(null));
}

/** Each may take undo steps, or none where there is nothing to change. */
const ACTIONS: Record<string, (app: App, pick: Pick) => Promise<unknown>> = {
  'set a status': ({ page }, pick) =>
    page
      .locator(`.defect-item select`)
      .nth(pick([0, 1]))
      .selectOption(pick(['Approved', 'Flagged', 'Ignored', 'Open'])),
  // Tab takes the focus out of the field. Left there, the Ctrl+Z that follows could concern the
  // typed text and not the review.
  async 'write a note'({ page }, pick) {
    await page
      .locator('.defect-item .badge')
      .nth(pick([0, 1]))
      .click();
    await page.locator('#qv-sdn-note-input').fill(pick(['hole', 'slot', 'ask']));
    await page.keyboard.press('Tab');
  },
  'tick a difference': ({ page }, pick) =>
    page.evaluate(
      (index) => {
        // The selection is set directly, without a click, and the command then acts on that
        // difference.
        window.CMP.sel = index;
        window.ACT.toggleReviewed();
      },
      pick([0, 1]),
    ),
  'approve all': ({ page }) => page.evaluate(() => window.ACT.markAll()),
  // `void` keeps the page call from waiting for the command. The walk waits with `settled` after
  // each action instead.
  triage: ({ page }) => page.evaluate(() => void window.ACT.triageNoise()),
  nudge: ({ page }, pick) => page.evaluate((step) => window.ACT.cNudge(step), pick(['x1', 'y-1', 'x01'] as const)),
  rotate: ({ page }) => page.evaluate(() => window.ACT.cRotate(90)),
  mirror: ({ page }) => page.evaluate(() => window.ACT.cMirror('x')),
  swap: ({ page }) => page.evaluate(() => window.ACT.swap()),
  'reset the alignment': ({ page }) => page.evaluate(() => window.ACT.cResetAlign()),
  'align automatically': ({ page }) => page.evaluate(() => window.ACT.align()),
  'clear the ignore areas': ({ page }) => page.evaluate(() => window.ACT.clearIgnore()),
  'clear the markups': ({ page }) => page.evaluate(() => window.ACT.cClearMarkups()),
  async 'draw an ignore area'(app, pick) {
    await app.page.evaluate(() => window.ACT.ignore());
    const from = at(pick);
    await dragSheet(app, [from, { x: from.x + 90, y: from.y + 60 }]);
    await app.page.evaluate(() => window.ACT.cToolOff());
  },
  // This and the next may find nothing to take back. The depth then stays as it was, and the walk
  // demands that the state does too.
  cancel: ({ page }) => page.evaluate(() => window.ACT.cToolCancel()),
  rewind: ({ page }) => page.evaluate(() => window.ACT.cToolRewind()),
  'draw a markup': (app, pick) =>
    drawWith(app, pick(['pen', 'cloud', 'redact', 'pin', 'tally', 'stamp', 'eraser']), pick),
};

/** They change nothing that undo takes back. */
const INTERLUDES: Record<string, (app: App) => Promise<unknown>> = {
  none: async () => undefined,
  'save the session': (app) => app.saved(() => app.press('#rib-session-save')),
  'look at the other page': async ({ page }) => {
    // Forward and back again, one after the other, so that the undo that follows is pressed on the
    // page where the action was made.
    for (const step of [1, -1]) await page.evaluate((by) => window.ACT.cPage(by), step);
  },
  'look at another view': async (app) => {
    await app.showView('edit');
    await app.showView('compare');
  },
};

for (let seed = FIRST_SEED; seed <= LAST_SEED; seed++) {
  test(`undo gives back the former state of a random review, seed ${seed}`, async ({ app }) => {
    test.slow();
    const log: string[] = [];
    // The shift gives a number that is not negative, and `|| 1` replaces zero, from which the
    // multiplication below would never get away. Seed 0 therefore starts at 1, seed 1 at
    // 1327217880.
    let random = Math.imul(seed, 0x9e3779b1) >>> 1 || 1;
    const pick: Pick = (choices) => {
      // The product stays far below 2^53, so it is exact. From 1 comes 48271, and of four choices
      // that takes index 48271 % 4 = 3, the last. The list must not be empty, or the result is
      // undefined.
      random = (random * 48271) % 0x7fffffff;
      return choices[random % choices.length];
    };
    const undo = async (): Promise<void> => {
      await app.pressKeys('Control+z');
      await settled(app);
    };
    await app.page.evaluate(() => window.savePrefs({ dpi: 150 }));
    const sheet = { squares: [60, 160, 260].map((x) => ({ x, y: 60 })), specks: [{ x: 100, y: 150 }] };
    await openPair(app, await drawing('a.pdf', [{}, {}]), await drawing('b.pdf', [sheet, sheet]));
    // Taken after the pair is open, so the undos at the end lead back to the fresh comparison and
    // not to an empty view.
    const start = await observe(app);
    try {
      for (const _ of stepsInTime(MOST_ACTIONS)) {
        const before = await observe(app);
        const action = pick(Object.keys(ACTIONS));
        // Logged before it runs, so that the message of a failure ends with the action or
        // interlude that was under way.
        log.push(action);
        await ACTIONS[action](app, pick);
        await settled(app);
        const after = await observe(app);
        const interlude = pick(Object.keys(INTERLUDES));
        log.push(interlude);
        await INTERLUDES[interlude](app);
        await settled(app);
        expect((await observe(app)).state).toEqual(after.state);
        // An equal depth is read as "no step was taken". That holds only while the history has
        // room, which is one more reason not to walk further than it remembers.
        if (after.depth === before.depth) {
          // Nudges in a row are one step.
          if (action !== 'nudge') expect(after.state, 'what took no step').toEqual(before.state);
          continue;
        }
        // Undo is checked against the state before the action, redo against the state after it.
        // The redo also leaves the step in the history, where the undos at the end need it.
        await undo();
        expect((await observe(app)).state, 'the state after undo').toEqual(before.state);
        await app.pressKeys('Control+y');
        await settled(app);
        expect((await observe(app)).state, 'the state after redo').toEqual(after.state);
      }
      // The depth is read once, before the first undo: at depth 3 exactly three undos must lead
      // back to the start.
      for (let left = (await observe(app)).depth; left > 0; left--) await undo();
      expect((await observe(app)).state).toEqual(start.state);
    } catch (error) {
      throw new Error(`After ${log.join(', ')}`, { cause: error });
    }
  });
}
