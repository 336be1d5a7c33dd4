/*
 * Checks that any text can be measured in the standard fonts once folded, and that wrapping
 * neither drops letters nor exceeds the width.
 */
import { expect, test } from 'vitest';
import { foldText } from './fold-text';
import { ReportWriter } from './report-writer';

// Folding goes by code point after composing: u plus a combining diaeresis stays "ü", and the
// emoji's two surrogates give one "?".
test.each([
  ['10 k\u2126 ±5 % at 25°', '10 kOhm +/-5 % at 25 deg'],
  ['⌀5 −0.2 → Ø6 ∠30', 'Dia 5 -0.2 -> Ø6 angle 30'],
  ['Mu\u0308ller\tand\nŠimek', 'Müller and Šimek'],
  ['Średnica błędna ≠ Ø5', 'Srednica bledna ? Ø5'],
  ['図面 🙂\u0000', '?? ??'],
])('folds %j', (text, folded) => {
  expect(foldText(text)).toBe(folded);
});

test('no character of the basic plane fails to print', async () => {
  const writer = await ReportWriter.create('Test');
  const everything = Array.from({ length: 0x10000 }, (_, code) => String.fromCharCode(code)).join('');
  // Mainly shows that nothing throws, lone surrogates and control characters included.
  expect(writer.widthOf(everything, { size: 8 })).toBeGreaterThan(0);
});

test('wrapping keeps every letter inside the width', async () => {
  const writer = await ReportWriter.create('Test');
  // Forty Ws exceed 80 points at size 8, which forces breaks inside a word.
  const note = `Accept the moved hole only if ${'W'.repeat(40)} is redrilled`;
  const lines = writer.wrap(note, 80, { size: 8 });
  expect(lines[0]).toBe('Accept the moved');
  // Blanks are left out because wrapping drops those at its breaks.
  expect(lines.join('').replaceAll(' ', '')).toBe(note.replaceAll(' ', ''));
  expect(Math.max(...lines.map((line) => writer.widthOf(line, { size: 8 })))).toBeLessThanOrEqual(80);
});
