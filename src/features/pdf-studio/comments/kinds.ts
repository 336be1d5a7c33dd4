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

export const NOTE_YELLOW = '#ffc400';
