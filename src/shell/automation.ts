/** Runs without a user: the batch comparison, the self-test script and the screenshot. */
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { Script } from 'node:vm';
import { messageOf } from '#core/errors';
import { replaceFile } from './files/writing';
import { externalFile } from './launch/routing';
import type { Settings } from './launch/settings';
import { printResult } from './output';
import { callPage, type Host } from './window/host';

/** Lets the page's own start-up timers fire before a script looks at it. */
const SETTLE_MS = 1500;

function parses(source: string): boolean {
  try {
    new Script(source);
    return true;
  } catch {
    return false;
  }
}

/**
 * An expression for the script's awaited value as JSON. A script that is no single expression (it ends in a
 * semicolon, say) gives the value of its last statement; the debugger's own call is exempt from the page's ban on eval.
 */
function jsonValueOf(script: string): string {
  const asExpression = `(async () => (${script}\n))()`;
  const value = parses(asExpression) ? asExpression : `(0, eval)(${JSON.stringify(script)})`;
  return `Promise.resolve(${value}).then((value) => JSON.stringify(value) ?? 'null')`;
}

async function saveScreenshot(host: Host, path: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await replaceFile(path, await host.screenshot());
}

export async function runBatch(host: Host, [revA, revB]: readonly string[]): Promise<void> {
  const path = await callPage(host, 'runBatch', externalFile(revA, 'A'), externalFile(revB, 'B')).catch((error) => {
    const reason = messageOf(error).split('\n    at ')[0];
    throw new Error(`No QA package was written. ${reason.replace(/^Error: /, '')}`);
  });
  await printResult(String(path));
}

/** The screenshot shows the page as the script left it, also when the script failed. */
export async function runSelfTest(host: Host, { selfTest, screenshot }: Settings): Promise<void> {
  const script = selfTest ? await readFile(selfTest, 'utf8') : null;
  await Promise.all([delay(SETTLE_MS), callPage(host, 'prepareForScript')]);
  try {
    if (script !== null) await printResult(String(await host.evaluate(jsonValueOf(script))));
  } finally {
    if (screenshot) await saveScreenshot(host, screenshot);
  }
}
