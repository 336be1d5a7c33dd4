/**
 * `npm run corpus -- FOLDER [name…]`: holds the engines against a folder of real files.
 * The checks with "slow" in their name take minutes each and run only when named; "slow" names them all.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Corpus, CorpusCheck, Finding } from './check';

function readCorpus(folder: string): Corpus {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => statSync(join(folder, file)).isFile())
    .map((file) => file.replaceAll('\\', '/'))
    .sort();
  const facts = join(folder, 'expected.json');
  return { folder, files, expected: existsSync(facts) ? JSON.parse(readFileSync(facts, 'utf8')) : {} };
}

const [folder, ...wanted] = process.argv.slice(2);
if (!folder) {
  console.error('Usage: npm run corpus -- FOLDER [name…]');
  process.exit(2);
}

const corpus = readCorpus(resolve(folder));
const findings: Finding[] = [];
for (const file of readdirSync(new URL('.', import.meta.url))) {
  const isWanted = wanted.length > 0 ? wanted.some((name) => file.includes(name)) : !file.includes('slow');
  if (!file.endsWith('.check.ts') || !isWanted) continue;
  const check: CorpusCheck = (await import(`./${file}`)).default;
  findings.push(...(await check(corpus)));
}

const short = findings.filter((finding) => finding.problems.length > 0);
for (const { file, problems, knownLimit } of short) {
  console.log(
    `${knownLimit ? 'limit' : 'FAIL '} ${file}: ${problems.join('; ')}${knownLimit ? ` (${knownLimit})` : ''}`,
  );
}
const failed = short.filter((finding) => !finding.knownLimit).length;
console.log(`corpus: ${findings.length - short.length} passed, ${failed} failed, ${short.length - failed} skipped`);
process.exitCode = failed > 0 ? 1 : 0;
