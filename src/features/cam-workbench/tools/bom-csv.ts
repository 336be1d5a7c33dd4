import { parseDecimal } from '#core/numbers';
import type { BOMItem } from '../state/state';

/** A quoted field, in which a doubled quote is one quote, or a plain one; then what ends it. */
const FIELD = /[ \t]*"((?:[^"]|"")*)"[ \t]*(,|\r\n?|\n|$)|([^,\r\n]*)(,|\r\n?|\n|$)/gy;
const HEADER_WORD = /ref|des|part|val/i;
const X_COLUMN = 4;
const Y_COLUMN = 5;

function readRows(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, quoted, afterQuoted, plain, afterPlain] of text.matchAll(FIELD)) {
    const field = quoted?.replaceAll('""', '"') ?? plain.trim().replace(/^'(.*)'$/, '$1');
    rows[rows.length - 1].push(field.trim());
    if ((afterQuoted ?? afterPlain) !== ',') rows.push([]);
  }
  return rows.filter((fields) => fields.some((field) => field !== ''));
}

/** A part number such as REF3025 holds a header word too, but no header has numbers over the centroid. */
function isHeader(fields: readonly string[]): boolean {
  const hasCentroid = [X_COLUMN, Y_COLUMN].every((column) => parseDecimal(fields[column] ?? '') !== undefined);
  return !hasCentroid && HEADER_WORD.test(fields.join(' '));
}

const itemOf = ([refDes, partNumber, value, pkg, x = '', y = '', status]: readonly string[]): BOMItem => ({
  refDes,
  partNumber: partNumber || '—',
  value: value || '—',
  pkg: pkg || 'SMD',
  xMil: parseDecimal(x) ?? 0,
  yMil: parseDecimal(y) ?? 0,
  status: status || 'Populated',
});

/** The columns are designator, part number, value, package, centroid x and y in mils, and status. */
export function parseBOM(text: string): BOMItem[] {
  return readRows(text)
    .filter((fields, index) => fields[0] !== '' && !(index === 0 && isHeader(fields)))
    .map(itemOf);
}
