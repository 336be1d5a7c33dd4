/**
 * The proportions of the sans-serif fonts that lettering is shown in. The height of a text in a drawing is that of its
 * capitals, so all of these count in text heights.
 */

export const FONT_SIZE = 1.4;

/** By the shape of the character; the first match wins. */
const ADVANCES: [RegExp, number][] = [
  [/[ !'(),\-./:;I[\\\]`fijlrt|]/, 0.4],
  // Scripts that are set in squares.
  [/[\u2e80-\uffff]/, FONT_SIZE],
  [/[%@MWmwЖМШЩЫЮшщ]/, 1.2],
  [/[&\p{Lu}]/u, 0.95],
];
const USUAL_ADVANCE = 0.76;
const LAST_ASCII = 0x7f;

const advanceOf = (character: string): number =>
  ADVANCES.find(([shape]) => shape.test(character))?.[1] ?? USUAL_ADVANCE;

const asciiAdvances = Array.from({ length: LAST_ASCII + 1 }, (_, code) => advanceOf(String.fromCharCode(code)));

/** An estimate that needs no font, so it is the same on every machine. */
export function letteringWidth(line: string): number {
  let width = 0;
  for (let i = 0; i < line.length; i++) width += asciiAdvances[line.charCodeAt(i)] ?? advanceOf(line[i]);
  return width;
}
