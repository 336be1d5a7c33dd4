/*
 * Checks that every shortcut row runs the command its table entry names, in each view, both with
 * nothing open and on open documents. The page's commands are first wrapped to log their calls.
 * Each row is then bound to one spare key, the key is pressed, and whatever opens is dismissed
 * until the page is at rest. The first logged call must equal the row's command, and the toast
 * must not speak of a failure.
 */
import { type App, expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import type { ViewName } from '#ui/views';
import { drawing } from '../../compare/fixtures/drawings';
import { numberedPdf } from '../../pdf-studio/fixtures/documents';

/** Not every row has a key of its own, so each is bound to this one in turn. */
const SPARE_KEY = 'F9';

/**
 * The first number counts the view's own rows and the 21 are those shared by all views. A row
 * added to the table has to be counted here too.
 */
const ROWS_IN_VIEW: Record<ViewName, number> = { compare: 76 + 21, edit: 30 + 21, dxf: 20 + 21 };

/** Records the commands that run, and counts those that have not ended. */
const watchCommands = ({ page }: App) =>
  page.evaluateHandle(() => {
    const log = { called: [] as string[], running: 0 };
    for (const [name, command] of Object.entries(window.ACT)) {
      Reflect.set(window.ACT, name, (...args: unknown[]) => {
        // Name and arguments are joined with commas, the same text that String makes of a command
        // with arguments: cEnhance with enh gives "cEnhance,enh" on both sides.
        log.called.push([name, ...args].join());
        const result = command(...args);
        log.running++;
        // allSettled takes plain values as well as promises and does not reject, so the count
        // falls again even when a command fails.
        void Promise.allSettled([result]).then(() => log.running--);
        return result;
      });
    }
    return log;
  });

const OPEN_DOCUMENTS: Record<ViewName, (app: App) => Promise<unknown>> = {
  async compare(app) {
    const revised = await drawing('b.pdf', [{ squares: [{ x: 100, y: 100 }] }, {}]);
    await openPair(app, await drawing('a.pdf', [{}, {}]), revised);
  },
  edit: async (app) => new PdfStudio(app).open(await numberedPdf('sheets.pdf', 3)),
  dxf: (app) => app.page.evaluate(() => window.ACT.sampleDXF()).then(() => settled(app)),
};

async function pressEveryRow(app: App, view: ViewName): Promise<void> {
  const { page } = app;
  // An empty choice of files stands in for the system's file dialog, which the test could not
  // dismiss.
  await page.evaluate(() => Object.assign(window.native, { openFiles: async () => [] }));
  const log = await watchCommands(app);
  const rows = await page.evaluate(
    (shown) =>
      window.ShortcutManager.getAllItems()
        .filter(({ scope }) => scope === 'all' || scope === shown)
        .map(({ id, command }) => ({
          id,
          call: String(typeof command === 'object' && 'compare' in command ? command[shown] : command),
        })),
    view,
  );
  expect(rows).toHaveLength(ROWS_IN_VIEW[view]);

  /** Dismisses whatever the command has opened, until it has ended and the busy veil is down. */
  const isAtRest = async (): Promise<boolean> => {
    const { asking, working } = await log.evaluate(({ running }) => ({
      asking: document.querySelector('.qv-modal') !== null,
      working: running > 0 || document.getElementById('busy')?.checkVisibility(),
    }));
    // One Escape is sent per poll, and that round reports false even if it closed the modal, so
    // the next round has to find the page quiet.
    if (asking) await page.keyboard.press('Escape');
    return !asking && !working;
  };
  for (const { id, call } of rows) {
    await log.evaluate(
      ({ called }, { row, shown, key }) => {
        // Emptied in place, because the wrappers hold on to this very array.
        called.length = 0;
        window.setView(shown);
        // Dropping the previous row's binding first leaves the spare key to one row. The focus is
        // removed at the end because a focused field would keep the key to itself.
        window.ShortcutManager.resetAll();
        window.ShortcutManager.setCustomKey(row, key);
        if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
      },
      { row: id, shown: view, key: SPARE_KEY },
    );
    await app.pressKeys(SPARE_KEY);
    await expect.poll(isAtRest, { message: id, intervals: [10] }).toBe(true);
    // Commands that the first one calls in turn are logged after it and left out of the
    // comparison.
    const outcome = await log.evaluate(({ called }) => [called[0], document.getElementById('qv-toast')?.textContent]);
    expect(outcome, id).toEqual([call, expect.not.stringMatching(/failed|error/i)]);
  }
}

for (const view of ['compare', 'edit', 'dxf'] as const) {
  test.describe(`every shortcut of the ${view} view runs its command`, () => {
    // Triples the time limit, since a single test goes through up to 97 rows.
    test.slow();

    test('with nothing open', ({ app }) => pressEveryRow(app, view));

    test('on open documents', async ({ app }) => {
      await OPEN_DOCUMENTS[view](app);
      await pressEveryRow(app, view);
    });
  });
}
