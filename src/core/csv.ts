import { fixed } from './numbers';
import { encodeUtf8 } from './text';

/** A cell that is written as it stands; make one with `csvFixed` or `csvQuoted`. */
interface WrittenCell {
  readonly written: string;
}

/** Strings are text, quoted when they need it; numbers stay numbers; nothing is an empty cell. */
export type CsvCell = string | number | WrittenCell | null | undefined;

/** Spreadsheets run a cell that begins like a formula; an apostrophe keeps it text. */
const defuse = (text: string): string => (/^[=+\-@\t\r]/.test(text) ? `'${text}` : text);

/** A text cell that is always quoted. */
export const csvQuoted = (text: string): WrittenCell => ({ written: `"${defuse(text).replaceAll('"', '""')}"` });

/** A number cell with a set count of decimals. */
export const csvFixed = (value: number, decimals: number): WrittenCell => ({ written: fixed(value, decimals) });

function writeCell(cell: CsvCell): string {
  if (cell === null || cell === undefined) return '';
  if (typeof cell === 'number') return String(cell);
  if (typeof cell === 'object') return cell.written;
  return /[",\r\n]/.test(cell) ? csvQuoted(cell).written : defuse(cell);
}

/** The rows alone, with no line end after the last. */
export const csvRows = (rows: readonly (readonly CsvCell[])[], lineEnd: '\r\n' | '\n' = '\r\n'): string =>
  rows.map((row) => row.map(writeCell).join(',')).join(lineEnd);

/** The text of a CSV file: a byte-order mark, then the rows, with no line end after the last. */
export function csvText(rows: readonly (readonly CsvCell[])[], lineEnd: '\r\n' | '\n' = '\r\n'): string {
  return `\uFEFF${csvRows(rows, lineEnd)}`;
}

export const csvBytes = (...args: Parameters<typeof csvText>): Uint8Array => encodeUtf8(csvText(...args));
