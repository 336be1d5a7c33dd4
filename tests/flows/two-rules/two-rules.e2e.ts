/**
 * Random reviews, held against the two rules of ARCHITECTURE.md. A failure lists the steps that led to it.
 * `ORVANE_SEEDS=1-100` walks those seeds in place of the usual few.
 */
import { encodeUtf8 } from '#core/text';
import { type App, expect, test } from '#tests/driver';
import { chooser, stepsInTime } from '#tests/driver/chooser';
import { auditText } from '#tests/driver/compare';
import { type Kind, PAIRS } from './pairs';
import { STEPS, startWithSession } from './steps';
import { Witness } from './witness';

const KINDS: readonly Kind[] = ['pdf', 'dxf', 'board'];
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

/** The report of a program that has seen nothing but the same files and settings. */
async function freshReport(app: App, kind: Kind): Promise<string> {
  const { name, text } = await app.saved(() => app.press('#rib-session-save'));
  const { files, settings, ignore, dxf, cam, ...rest } = JSON.parse(text);
  const session = { app: rest.app, version: rest.version, files, settings, ignore, dxf, cam };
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
        expect(findings(report)).toEqual(findings(await freshReport(app, kind)));
      } catch (error) {
        throw new Error(`After ${log.join(' ')}`, { cause: error });
      }
    });
  }
}
