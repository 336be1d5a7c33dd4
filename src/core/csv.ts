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

/** A number cell with a set count of decimals, empty where there is no number. */
export const csvFixed = (value: number, decimals: number): WrittenCell => ({
  written: Number.isNaN(value) ? '' : fixed(value, decimals),
});

/** The columns of a table, in order: each heading with its cell of an item. */
export type CsvColumns<Item> = Readonly<Record<string, (item: Item) => CsvCell>>;

export const csvRow = <Item>(columns: CsvColumns<Item>, item: Item): CsvCell[] =>
  Object.values(columns).map((cell) => cell(item));

/** A row that says something in a few of the columns only. */
export function sparseCsvRow<Heading extends string>(
  columns: Readonly<Record<Heading, unknown>>,
  cells: Readonly<Partial<Record<Heading, CsvCell>>>,
): CsvCell[] {
  const byHeading: Readonly<Record<string, CsvCell>> = cells;
  return Object.keys(columns).map((heading) => byHeading[heading]);
}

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
