import fc from 'fast-check';
import { expect, test } from 'vitest';
import { diffLines, textLines } from './line-diff';

function commonLength(a: readonly string[], b: readonly string[]): number {
  if (a.length === 0 || b.length === 0) return 0;
  if (a[0] === b[0]) return 1 + commonLength(a.slice(1), b.slice(1));
  return Math.max(commonLength(a.slice(1), b), commonLength(a, b.slice(1)));
}

test('lists no more lines than it must', () => {
  const lines = fc.array(fc.constantFrom('GND', 'VCC', 'R1', '10k'), { maxLength: 8 });
  fc.assert(
    fc.property(lines, lines, (a, b) => {
      const count = (kind: string) => diffLines(a, b).filter((change) => change.kind === kind).length;
      expect([count('r'), count('a')]).toEqual([a.length - commonLength(a, b), b.length - commonLength(a, b)]);
    }),
  );
});

test('joins the runs of a line, parts distant labels, and reads from the top whatever the order in the file', () => {
  const run = (str: string, x: number, y: number) => ({ str, transform: [10, 0, 0, 10, x, y], width: str.length * 5 });
  const runs = [
    run('10k', 19, 90),
    run('GND', 0, 20),
    run('12', 5, 90),
    run('C4', 200, 90),
    run('R', 0, 90),
    run('GND', 0, 20),
  ];
  expect(textLines(runs, [1, 0, 0, -1, 0, 100]).map(({ text }) => text)).toEqual(['R12 10k', 'C4', 'GND']);
});
