/** Plain text has no styles within a line, so lists, indents and raised figures are made of characters. */
export type Transform = (text: string) => string;

const pairUp = (plain: string, forms: string): ReadonlyMap<string, string> =>
  new Map([...plain].map((character, i) => [character, forms[i]]));

export const SUP_DIGITS = pairUp('0123456789+-=()nixabcekmt', '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿⁱˣᵃᵇᶜᵉᵏᵐᵗ');
export const SUB_DIGITS = pairUp('0123456789+-=()aeijkmnoprstuvx', '₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎ₐₑᵢⱼₖₘₙₒₚᵣₛₜᵤᵥₓ');

export const superscript: Transform = (text) => text.replace(/./g, (plain) => SUP_DIGITS.get(plain) ?? plain);
export const subscript: Transform = (text) => text.replace(/./g, (plain) => SUB_DIGITS.get(plain) ?? plain);

export const indent: Transform = (text) => text.replace(/^/gm, '    ');
export const outdent: Transform = (text) => text.replace(/^ {1,4}/gm, '');

/** In the order in which Change Case goes round: upper, lower, title, sentence. */
export const CASES: readonly Transform[] = [
  (text) => text.toUpperCase(),
  (text) => text.toLowerCase(),
  (text) => text.replace(/(?<![\p{L}\p{M}\d_])\p{L}/gu, (initial) => initial.toUpperCase()),
  (text) => text.charAt(0).toUpperCase() + text.slice(1).toLowerCase(),
];

/** The space after the mark tells a list from "-5 V" and "1.25 mm". */
const LIST_PREFIX = /^\s*(?:[•*-]|\d+\.)\s+/;

/** Takes `marker` off when every line has it, else gives every line its prefix. Blank lines stay as they are. */
function toggleMarker(text: string, marker: RegExp, prefixOf: (number: number) => string): string {
  const lines = text.split('\n');
  const allMarked = lines.every((line) => !line.trim() || marker.test(line));
  let number = 0;
  const toggled = (line: string): string =>
    allMarked
      ? line.replace(marker, '')
      : prefixOf(++number) + line.replace(marker.test(line) ? marker : LIST_PREFIX, '');
  return lines.map((line) => (line.trim() ? toggled(line) : line)).join('\n');
}

export const toggleBullets: Transform = (text) => toggleMarker(text, /^\s*•\s+/, () => '• ');
export const toggleNumbers: Transform = (text) => toggleMarker(text, /^\s*\d+\.\s+/, (number) => `${number}. `);
export const toggleChecklist: Transform = (text) => toggleMarker(text || 'Checklist item', /^\s*[☑☐]\s+/, () => '☑ ');
