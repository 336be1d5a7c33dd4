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
];

const RENDERING_OF = new Map(
  RENDERINGS.flatMap(([characters, rendering]) => [...characters].map((character) => [character, rendering] as const)),
);

/** The rest of the Windows Latin encoding, which is all that the standard fonts have. */
const PRINTABLE = /[\u00a1-\u00ff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”˜™š›œžŸ]/;

function fold(character: string): string {
  if (/\s/.test(character)) return ' ';
  return RENDERING_OF.get(character) ?? (PRINTABLE.test(character) ? character : '?');
}

/** Makes a text printable in Helvetica. A character with no rendering shows as "?", so its loss can be seen. */
export const foldText = (text?: string | null): string => (text ?? '').normalize('NFC').replace(/[^ -~]/gu, fold);
