/*
 * Holds the line comparison against `surplusWords` on random short lists, and pins down order,
 * reordering and the joining of text runs with fixed cases.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { diffLines, textLines } from './line-diff';
import { surplusWords } from './page-text';

test('lists each line as often as one side has it more, wherever it stands', () => {
  const lines = fc.array(fc.constantFrom('GND', 'VCC', 'R1', '10k'), { maxLength: 8 });
  fc.assert(
    fc.property(lines, lines, (a, b) => {
      const listed = (kind: string) =>
        diffLines(a, b).changes.flatMap((change) => (change.kind === kind ? change.text : []));
      // Sorted, because only how often each text is listed counts here.
      expect([listed('r').sort(), listed('a').sort()]).toEqual([surplusWords(a, b).sort(), surplusWords(b, a).sort()]);
    }),
  );
});

test('keeps a line that was replaced beside its replacement', () => {
  // `C1 1n` is the line kept in place, so `GND` comes up as both removed and added, and the two
  // cancel out.
  const { changes } = diffLines(['GND', 'R1', 'C1 1n'], ['C1 1n', 'GND', 'R2', 'VCC']);
  expect(changes.map(({ text }) => text)).toEqual(['R1', 'R2', 'VCC']);
});

test('tells two values that changed places from the same text', () => {
  expect(diffLines(['12', 'BORE', '14'], ['14', 'BORE', '12'])).toEqual({ changes: [], isReordered: true });
  expect(diffLines(['12', 'BORE'], ['12', 'NEW', 'BORE']).isReordered).toBe(false);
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
  // `R` ends at 5, where `12` begins, so no space comes between; `10k` begins 4 after the end at
  // 15, 0.4 of the font size, and gets one.
  expect(textLines(runs, [1, 0, 0, -1, 0, 100]).map(({ text }) => text)).toEqual(['R12 10k', 'C4', 'GND']);
});
