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

/** The line of an underline or a strikeout, and how far an underline lies above the end of its box. In points. */
export const RULE = { width: 1.2, raise: 1 };

export const NOTE_YELLOW = '#ffc400';
