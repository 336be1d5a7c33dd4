/*
 * Checks that the ribbon and the catalogue agree, that family names are quoted safely for CSS, and
 * which characters the standard PDF faces can write.
 */
import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { canEncodeAll, safeText } from '#engines/pdf/encodable-text';
import { cssFam, FONT_STACKS } from '#platform/fonts/catalog';
import { FONT_GROUPS } from './choices';
import { standardFace } from './standard-faces';

test('the ribbon offers each family of the catalogue once', () => {
  const offered = FONT_GROUPS.flatMap(({ choices }) => choices.map(({ value }) => value));
  // Comparing sorted lists rather than sets also catches a family offered twice.
  expect(offered.sort()).toEqual([...FONT_STACKS.keys()].sort());
});

test("a font file's name cannot break out of the family list", () => {
  // The inner quotes and the backslash go, while the comma stays harmless inside the quoted name.
  expect(cssFam('My "Font", serif\\')).toMatch(/^"My Font, serif", Helvetica, Arial, sans-serif, "Noto Sans", /);
});

test('a standard face writes WinAnsi and nothing else', async () => {
  const font = await (await PDFDocument.create()).embedFont(standardFace('Times', { italic: true }));
  expect(['±5 µm €\r\n', '', '5 Ω', '⌀'].map((text) => canEncodeAll(font, text))).toEqual([true, true, false, false]);
  // The emoji takes two UTF-16 units but yields one question mark.
  expect(safeText(font, '5 Ω\r\n😀°')).toBe('5 ??\n?°');
});
