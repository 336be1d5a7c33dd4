/**
 * Types, drops and clicks at random while comparisons and saves run on a slowed page. Nothing may come of it that was
 * not asked for. `ORVANE_SEEDS=1-100` walks those seeds in place of the usual few.
 */
import { type App, expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { drawing } from '../../src/features/compare/fixtures/drawings';

/**
 * `4-6` gives seeds 4, 5 and 6, and `4` alone gives only that one.
 */
const [FIRST_SEED, LAST_SEED = FIRST_SEED] = (process.env.ORVANE_SEEDS ?? '1-2').split('-').map(Number);

/**
 * Steps that gave up on a timeout count too, since each is logged before it runs.
 */
const STEP_COUNT = 30;
const SLOWDOWN = 3;

/** As shortcuts they would approve the page, swap the sides, choose tools and modes, and turn the page. */
const SENTENCES = ['WRONG HOLE SIZE ASK DESIGN', 'see rev b, x 12 mm', 'Left pad 3 C'];

type Pick = <T>(choices: readonly T[]) => T;

/**
 * The name is all that differs between revisions. Dropping `c.pdf` in place of `b.pdf` therefore
 * brings a new comparison, but the same drawing on both pages.
 */
const revision = (name: string) => {
  const squares = [60, 160, 260].map((x) => ({ x, y: 60 }));
  const sheet = { squares, greySquares: [{ x: 110, y: 130 }], specks: [{ x: 200, y: 150 }] };
  return drawing(name, [sheet, sheet]);
};

/** What only a command changes. */
const observe = ({ page }: App) =>
  page.evaluate(() => {
    // The tolerance, the noise size and the resolution are left out, because the steps change them
    // on purpose. What is listed must come through the whole walk unchanged.
    const { CMP, QV_MEASURE, CompareParams, QE, DXFStudio } = window;
    const { swapped, mode, ignore, degA, degB, mirrorXA, mirrorXB, curtain, ignMode } = CMP;
    const { annotations, tally, activeTool, gridEnabled, loupeEnabled, crosshairEnabled } = QV_MEASURE;
    return JSON.parse(
      JSON.stringify([
        { swapped, mode, ignore, degA, degB, mirrorXA, mirrorXB, ignMode, curtain: curtain.active },
        { annotations, badges: tally.items, activeTool, gridEnabled, loupeEnabled, crosshairEnabled },
        [
          CompareParams.dx,
          CompareParams.dy,
          CompareParams.lM,
          QE.E.tool,
          DXFStudio.StudioState.activeTool,
          document.body.dataset.view,
        ],
      ]),
    );
  });

/**
 * Gives the statuses of all pages that are no longer open: Open, Approved, Open becomes just
 * Approved. An empty list means that no difference was touched.
 */
const statuses = ({ page }: App) =>
  page.evaluate(() =>
    [...window.DefectState.byPage.values()].flat().flatMap(({ status }) => (status === 'Open' ? [] : status)),
  );

/** Sets a slider without taking the focus, as a comparison that was asked for earlier. */
const slide = async (app: App, control: string, value: number) =>
  app.page.locator(control).evaluate((slider: HTMLInputElement, text) => {
    // Assigning a value fires no event by itself, so both are sent by hand, in the order in which
    // a real slider sends them. They bubble, so that a listener further up hears them as well.
    slider.value = text;
    for (const type of ['input', 'change']) slider.dispatchEvent(new Event(type, { bubbles: true }));
  }, String(value));

const STEPS: Record<string, (app: App, pick: Pick) => Promise<unknown>> = {
  async 'type a note'({ page }, pick) {
    const sentence = pick(SENTENCES);
    // The row may be gone before it is reached; then nobody types.
    const card = page.locator('#qv-sdn-note-input');
    // The short limit applies to this click alone. Its TimeoutError is what the walk lets pass, so
    // a row that has vanished costs three seconds and not the test.
    await page
      .locator('.defect-item .badge')
      .nth(pick([0, 1]))
      .click({ timeout: 3000 });
    await card.click({ timeout: 3000 });
    // Real key presses, one at a time, since each letter could also be taken for a shortcut. The
    // blanks draw from the same random sequence, so a row that is not reached shifts all later
    // choices of that seed.
    for (const character of sentence)
      await page.keyboard.press(character === ' ' ? pick(['Space', 'Shift+Space']) : character);
  },
  'set the tolerance': (app, pick) => slide(app, '#qv-diff-thresh', pick([40, 140])),
  'set the noise size': (app, pick) => slide(app, '#qv-noise-thresh', pick([1, 15])),
  'set the resolution': ({ page }, pick) =>
    page.evaluate(
      (dpi) => {
        // The change is made without a click, so the focus stays where the typing left it.
        const field = document.querySelector<HTMLSelectElement>('#rib-dpi');
        if (field) field.value = dpi;
        field?.dispatchEvent(new Event('change', { bubbles: true }));
      },
      pick(['150', '200']),
    ),
  'save the session': ({ page }) => page.evaluate(() => void window.ACT.saveSession()),
  'write a report': ({ page }) => page.evaluate(() => void window.ACT.auditReport()),
  'turn the page twice': async ({ page }) => {
    // Down and up again, so that the step as a whole asks for no other page.
    for (const key of ['PageDown', 'PageUp']) await page.keyboard.press(key);
  },
  'drop another revision': async (app, pick) =>
    app.drop([await revision(pick(['c.pdf', 'd.pdf']))], '.page-bar [data-drop-slot=B]'),
  'click on the sheet': ({ page }, pick) => page.mouse.click(pick([400, 600, 800]), pick([400, 600])),
};

for (let seed = FIRST_SEED; seed <= LAST_SEED; seed++) {
  test(`nothing comes of impatient hands that was not asked for, seed ${seed}`, async ({ app, page }) => {
    test.slow();
    const log: string[] = [];
    // The same arithmetic as in the undo walk: never zero at the start, or every later number
    // would be zero too. From 1 the next number is 48271, which picks index 1 of three sentences.
    let random = Math.imul(seed, 0x9e3779b1) >>> 1 || 1;
    const pick: Pick = (choices) => {
      random = (random * 48271) % 0x7fffffff;
      return choices[random % choices.length];
    };
    await page.evaluate(() => window.savePrefs({ dpi: 150 }));
    await openPair(app, await drawing('a.pdf', [{}, {}]), await revision('b.pdf'));
    // Comes before the first observation, so that whatever has to be opened to reach the slider
    // does not count as a change.
    await app.reach('#qv-diff-thresh');
    const before = await observe(app);
    // The browser's own debugging protocol slows the processor. A rate of 3 makes the page three
    // times slower, which widens the gaps in which input can go astray.
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    while (log.length < STEP_COUNT) {
      const step = pick(Object.keys(STEPS));
      log.push(step);
      // Only a timeout is forgiven, as the target of a click may be gone by then. Any other error
      // ends the test.
      await STEPS[step](app, pick).catch((error: Error) => {
        if (error.name !== 'TimeoutError') throw error;
      });
      // One step in three waits, on average. The others run on at once, so that typing, drops and
      // saves overlap with comparisons that are still running.
      if (pick([true, false, false])) await settled(app);
    }
    // Back to full speed for the closing waits. Both are needed before looking, so that late
    // effects of the last steps are seen as well.
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    await app.idle();
    await settled(app);
    // No step sets a status, so one that is not open must come from a letter or blank that was
    // taken for a command.
    expect(await statuses(app), `after ${log.join(', ')}`).toEqual([]);
    expect(await observe(app), `after ${log.join(', ')}`).toEqual(before);
  });
}
