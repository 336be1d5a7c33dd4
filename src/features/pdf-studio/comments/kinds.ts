/** The annotation subtypes that count as comments, and what the user reads for each. */
export const CT: ReadonlyMap<string, string> = new Map([
  ['Text', 'Note'],
  ['Highlight', 'Highlight'],
  ['Underline', 'Underline'],
  ['StrikeOut', 'Strikeout'],
  ['Squiggly', 'Squiggly'],
  ['FreeText', 'Text box'],
  ['Square', 'Box'],
  ['Circle', 'Circle'],
  ['Line', 'Line'],
  ['Ink', 'Drawing'],
  ['Stamp', 'Stamp'],
  ['Caret', 'Caret'],
  ['Polygon', 'Polygon'],
  ['PolyLine', 'Polyline'],
]);

export type MarkupSubtype = 'Highlight' | 'Underline' | 'StrikeOut';

/** The line over a marked text, whose box is `h` high. In points. */
export interface Rule {
  /** From the top of the box. */
  readonly y: number;
  readonly width: number;
}

const RULE_WIDTH = 1.2;
/** How far an underline lies above the end of its box. */
const UNDERLINE_RAISE = 1;
/** Below lower boxes an underline is finer, or it would run through the feet of the letters. */
const FULL_RULE_FROM = 12;

export function ruleOf(subtype: 'Underline' | 'StrikeOut', h: number): Rule {
  if (subtype === 'StrikeOut') return { y: h / 2, width: RULE_WIDTH };
  const share = Math.min(1, h / FULL_RULE_FROM);
  return { y: h - share * UNDERLINE_RAISE, width: share * RULE_WIDTH };
}

export const NOTE_YELLOW = '#ffc400';
