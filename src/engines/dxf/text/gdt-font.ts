/** The drafting fonts whose small letters are the signs of geometric tolerancing. */
const GDT_FONT = /^(?:am|ai)?gdt/i;

/** The frames of a tolerance use the same characters. */
const SIGNS: Record<string, string> = {
  '`': '±',
  '~': '°',
  a: '∠',
  b: '⊥',
  c: '⏥',
  d: '⌓',
  e: '○',
  f: '∥',
  g: '⌭',
  h: '↗',
  i: '≡',
  j: '⌖',
  k: '⌒',
  l: 'Ⓛ',
  m: 'Ⓜ',
  n: '⌀',
  o: '□',
  p: 'Ⓟ',
  r: '◎',
  s: 'Ⓢ',
  t: '⌰',
  u: '―',
  v: '⌴',
  w: '⌵',
  x: '↧',
  y: '⌲',
  z: '⌳',
};

/** A change of font comes first, since its name is wanted. Of all other codes the letters must stay. */
const PIECE = /\\f([^;\\]*);|\\[hwtqacp][^;\\]*;|\\.|%%.|[{}]|[`~a-z]/gi;

export const isGdtFont = (font: string | undefined): boolean => font !== undefined && GDT_FONT.test(font);

/** Spells out what such a font shows. `startsInFont` is for a text whose style has one. */
export function spellOutSigns(text: string, startsInFont = false): string {
  if (!startsInFont && !/\\f\w*gdt/i.test(text)) return text;
  const outerGroups: boolean[] = [];
  let isInFont = startsInFont;
  return text.replace(PIECE, (piece, font?: string) => {
    if (font !== undefined) isInFont = isGdtFont(font);
    else if (piece === '{') outerGroups.push(isInFont);
    else if (piece === '}') isInFont = outerGroups.pop() ?? isInFont;
    else if (isInFont) return SIGNS[piece] ?? piece;
    return piece;
  });
}
