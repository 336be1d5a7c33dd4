const RENDERINGS: readonly [characters: string, rendering: string][] = [
  ['\u03a9\u2126', 'Ohm'],
  ['\u00b5\u03bc', 'u'],
  ['Δ', 'Delta '],
  ['⌀', 'Dia '],
  ['∠', 'angle '],
  ['±', '+/-'],
  ['°', ' deg'],
  ['×', 'x'],
  ['—–−·•', '-'],
  ['≤', '<='],
  ['≥', '>='],
  ['✓', 'OK'],
  ['✗', 'X'],
  ['→', '->'],
  ['↔', '<->'],
  ['ł', 'l'],
  ['Ł', 'L'],
  ['đ', 'd'],
  ['Đ', 'D'],
  ['ı', 'i'],
];

const RENDERING_OF = new Map(
  RENDERINGS.flatMap(([characters, rendering]) => [...characters].map((character) => [character, rendering] as const)),
);

/** The rest of the Windows Latin encoding, which is all that the standard fonts have. */
const PRINTABLE = /[\u00a1-\u00ff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”˜™š›œžŸ]/;

/** A Latin letter without its marks, else nothing. */
const bareLetter = (character: string): string | undefined =>
  /\p{Script=Latin}/u.test(character) ? /^[a-z]/i.exec(character.normalize('NFD'))?.[0] : undefined;

function fold(character: string): string {
  if (/\s/.test(character)) return ' ';
  return RENDERING_OF.get(character) ?? (PRINTABLE.test(character) ? character : (bareLetter(character) ?? '?'));
}

/** Makes a text printable in Helvetica. A character with no rendering shows as "?", so its loss can be seen. */
export const foldText = (text?: string | null): string => (text ?? '').normalize('NFC').replace(/[^ -~]/gu, fold);
