const FOREIGN_OPENINGS = ['%PDF-', 'PK\u0003\u0004', '\u0089PNG', 'AUTOCAD BINARY DXF'];
const OPENING_LENGTH = 32;
const PARAMETER = /%(FS|MO|ADD|AM|LP|TF|TA|TD|IN|IP|IR|LN|SR|OF)/i;
const WORD = /(G0*[0-4]|G3[67]|G54|G7[0145]|G9[01]|D0*[123]|D[1-9]\d+|[XYIJ][+-]?\d+|M0*[012])\s*\*/i;

/** Generous: one statement anywhere will do. */
export function mayBeGerber(text: string): boolean {
  const opening = text.trimStart().slice(0, OPENING_LENGTH).toUpperCase();
  if (text.includes('\0') || FOREIGN_OPENINGS.some((foreign) => opening.startsWith(foreign))) return false;
  return PARAMETER.test(text) || WORD.test(text);
}

/** Strict: a parameter that no report or drill file would hold. */
export const hasGerberParameters = (text: string): boolean => /%(FS|MO(MM|IN)|ADD\d)/i.test(text);
