/**
 * Random reviews, held against the rules of ARCHITECTURE.md on what a report approves, on statuses, and on the next job. A failure lists the steps that led to it.
 * `ORVANE_SEEDS=1-100` walks those seeds in place of the usual few.
 */
import type { NamedBytes } from '#bridge/native';
import type { Slot } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { type App, expect, test } from '#tests/driver';
import { chooser, stepsInTime } from '#tests/driver/chooser';
import { auditText, settled } from '#tests/driver/compare';
import { type Kind, NEXT_JOBS, PAIRS } from './pairs';
import { STEPS, startWithSession } from './steps';
import { Witness } from './witness';

const KINDS: readonly Kind[] = ['pdf', 'dxf', 'board', 'scan', 'single', 'mixed'];
const [FIRST_SEED, LAST_SEED = FIRST_SEED] = (process.env.ORVANE_SEEDS ?? '1-2').split('-').map(Number);

const MOST_BURSTS = 12;
/** The steps of a burst follow each other without a wait, as from an impatient reviewer. */
const BURST_LENGTHS = [1, 1, 2, 3];

const FINDING =
  /^#\d|Drawing \(Rev|Parameters|(Vector|Feature) tolerance|^Rev [AB] |Total Defects|not compared|^Ignore area|layers/i;

/** What a report says about the comparison itself, apart from statuses, numbering and page breaks. */
const findings = (report: string): string[] =>
  report
    .split('\n')
    .filter((line) => FINDING.test(line) && !line.includes('flagged difference'))
    .map((line) => line.replace(/^#\d+|Approved: .*|\[(Open|Approved|Flagged|Ignored)\]|SHA-256: \w+|Rev._CAM/g, ''))
    .sort();

/** Waits for the next job, and gives up whatever the last one has left unsaved. */
const without = (app: App, check: () => Promise<unknown>) =>
  expect(async () => {
    if (await app.dialog.isVisible()) await app.answer();
    await check();
  }).toPass({ timeout: 60_000 });

/** Opens the next job over whatever is there, and answers what came of it. */
async function nextResult(app: App, kind: keyof typeof NEXT_JOBS, isOneByOne: boolean) {
  const { files, confirm } = NEXT_JOBS[kind];
  // A single layer would only take the place of its forerunner.
  const groups = isOneByOne && kind !== 'board' ? files.map((file) => [file]) : [files];
  for (const [index, group] of groups.entries()) {
    const slot: Slot = index === 0 ? 'A' : 'B';
    await app.idle();
    await app.choose(group, () => app.press(`#rib-open${slot}`));
    if (confirm && group.includes(files[1])) {
      const start = app.page.locator(confirm);
      await without(app, () => expect(start).toBeVisible({ timeout: 1000 }));
      await start.click();
    }
    await without(app, async () =>
      expect(await app.page.evaluate((of) => window.CMP.names[of], slot)).toContain('next'),
    );
    await settled(app);
  }
  const state = await app.page.evaluate(() => ({
    markups: window.QV_MEASURE.annotations.length,
    pages: [...window.CMP.scans.values()]
      .sort((p, q) => p.n - q.n)
      .map(({ n, regions }) => [n, ...regions.map(({ kind: type, x, y, w, h }) => [type, x, y, w, h].join(' '))]),
  }));
  return { ...state, findings: findings(await auditText(app)) };
}

/** The report of a program that has seen nothing but the same files and settings. */
async function freshReport(app: App, kind: Kind, { name, text }: NamedBytes & { text: string }): Promise<string> {
  const { files, settings, scannedPages, ignore, dxf, cam, ...rest } = JSON.parse(text);
  const session = { app: rest.app, version: rest.version, files, settings, scannedPages, ignore, dxf, cam };
  await app.page.evaluate(() => localStorage.clear());
  await startWithSession(app, PAIRS[kind], { name, bytes: encodeUtf8(JSON.stringify(session)) }, files.A);
  return auditText(app);
}

for (const kind of KINDS) {
  for (let seed = FIRST_SEED; seed <= LAST_SEED; seed++) {
    test(`a random review of a ${kind} pair keeps the two rules, seed ${seed}`, async ({ app }) => {
      test.slow();
      const log: string[] = [];
      const [pair, steps] = [PAIRS[kind], STEPS[kind]];
      const walk = {
        app,
        pair,
        steps,
        witness: new Witness(app, pair),
        pick: chooser(seed * KINDS.length + KINDS.indexOf(kind), log),
      };
      const { witness, pick } = walk;
      try {
        await pair.open(app);
        await steps[pick(['approve a page', 'set a status'])](walk);
        for (const burst of stepsInTime(MOST_BURSTS)) {
          for (let left = pick(BURST_LENGTHS); left > 0; left--) await steps[pick(Object.keys(steps))](walk);
          if (burst % 4 === 1) witness.checkReport(await auditText(app), await witness.observe());
          witness.checkStatuses(await witness.observe());
        }
        const report = await auditText(app);
        const seen = await witness.observe();
        witness.checkReport(report, seen);
        witness.checkStatuses(seen);
        await app.idle();
        const session = await app.saved(() => app.press('#rib-session-save'));
        const next = [pick(Object.keys(NEXT_JOBS)), pick([true, false])] as const;
        const result = await nextResult(app, ...next);
        await app.start();
        expect(result, 'the next job').toEqual(await nextResult(app, ...next));
        expect(findings(report)).toEqual(findings(await freshReport(app, kind, session)));
      } catch (error) {
        throw new Error(`After ${log.join(' ')}`, { cause: error });
      }
    });
  }
}
