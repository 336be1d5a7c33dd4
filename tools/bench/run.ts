/** `npm run bench [name…]`: runs the benchmarks of this folder and prints one table. */
import { readdirSync } from 'node:fs';
import type { Benchmark, Ratio } from './benchmark';

const wanted = process.argv.slice(2);
/**
 * Without names every benchmark runs. A name may be any part of a file name: `dxf` picks all three
 * DXF benchmarks.
 */
const files = readdirSync(new URL('.', import.meta.url)).filter(
  (file) => file.endsWith('.bench.ts') && (wanted.length === 0 || wanted.some((name) => file.includes(name))),
);

const ratios: Ratio[] = [];
for (const file of files) {
  // Progress goes to the error stream, so that standard output holds just the table.
  console.error(`Running ${file}…`);
  const benchmark: Benchmark = (await import(`./${file}`)).default;
  ratios.push(...(await benchmark()));
}

/**
 * A ratio equal to its limit still holds: 150 ms against 10 ms passes a limit of 15.
 */
const holds = (ratio: Ratio): boolean => ratio.measured / ratio.reference <= ratio.limit;
/**
 * The 0 covers an empty list, for which `Math.max` would give minus infinity.
 */
const nameWidth = Math.max(0, ...ratios.map((ratio) => ratio.name.length));
const line = (name: string, ...cells: string[]): string =>
  name.padEnd(nameWidth) + cells.map((cell) => cell.padStart(13)).join('');

console.log(line('', 'measured', 'reference', 'ratio', 'limit'));
for (const ratio of ratios) {
  const { name, measured, reference, limit, unit = 'ms' } = ratio;
  const amounts = [measured, reference].map((amount) => `${amount.toFixed(1)} ${unit}`);
  console.log(line(name, ...amounts, (measured / reference).toFixed(3), String(limit), holds(ratio) ? 'ok' : 'MISSED'));
}
process.exitCode = ratios.every(holds) ? 0 : 1;
