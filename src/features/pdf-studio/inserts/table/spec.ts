import { isLightColour } from '#core/colour';
import { clamp, type Point } from '#core/geometry';
import type { TableSpec } from '../../annotations/types';
import { DEFAULT_INK, WHITE } from '../drawing';

export const MAX_ROWS = 30;
export const MAX_COLUMNS = 12;
export const DEFAULT_TABLE_FONT_SIZE = 11;
export const MIN_TABLE_FONT_SIZE = 8;
/** The grid lies this many points inside the record's box, which leaves room for its outline. */
export const GRID_INSET = 2;

const DEFAULT_COUNT = 4;
const DEFAULT_HEADERS = ['Parameter', 'Symbol', 'Value', 'Unit', 'Notes', 'Status', 'Tolerance', 'Ref'];
/** In points. */
const MIN_COLUMN_WIDTH = 40;
const MIN_ROW_HEIGHT = 20;
const DEFAULT_ROW_HEIGHT = 28;
const MAX_FONT_SIZE = 28;
const DEFAULT_CORNER = 8;

export interface TableOptions extends Partial<Omit<TableSpec, 'cells'>> {
  cells?: readonly (readonly unknown[])[];
  /** The header cells, with commas between. */
  headers?: string;
  /** Another name for `headerColor`. */
  color?: string;
}

export interface Cell {
  row: number;
  col: number;
}

export const headerName = (col: number): string => `Header ${col + 1}`;

const countOf = (given: number | undefined, max: number): number =>
  clamp(Math.floor(Number(given) || DEFAULT_COUNT), 1, max);

function cellsOf({ cells, headers }: TableOptions, rows: number, cols: number): string[][] {
  const titles = headers ? headers.split(',').map((title) => title.trim()) : DEFAULT_HEADERS;
  const textAt = (row: number, col: number) => cells?.[row]?.[col] ?? (row === 0 ? titles[col] || headerName(col) : '');
  return Array.from({ length: rows }, (_, row) => Array.from({ length: cols }, (_, col) => String(textAt(row, col))));
}

function widthsOf({ colWidths }: TableOptions, cols: number): number[] {
  const standard = clamp(Math.round(440 / cols), 64, 180);
  if (colWidths?.length !== cols) return Array.from({ length: cols }, () => standard);
  return colWidths.map((width) => Math.max(MIN_COLUMN_WIDTH, Number(width) || standard));
}

/** A whole description within the limits, from any part of one. Its fields always come in the same order. */
export function createTableSpec(given: TableOptions = {}): TableSpec {
  const rows = countOf(given.rows || given.cells?.length, MAX_ROWS);
  const cols = countOf(given.cols || given.cells?.[0]?.length, MAX_COLUMNS);
  return {
    rows,
    cols,
    cells: cellsOf(given, rows, cols),
    colWidths: widthsOf(given, cols),
    rowHeight: Math.max(MIN_ROW_HEIGHT, Number(given.rowHeight) || DEFAULT_ROW_HEIGHT),
    headerColor: given.headerColor || given.color || '#185abd',
    headerTextColor: given.headerTextColor || WHITE,
    textColor: given.textColor || DEFAULT_INK,
    borderColor: given.borderColor || '#cbd5e1',
    zebraColor: given.zebraColor || '#f8fafc',
    zebra: given.zebra !== false,
    fontSize: clamp(Number(given.fontSize) || DEFAULT_TABLE_FONT_SIZE, MIN_TABLE_FONT_SIZE, MAX_FONT_SIZE),
    fontFamily: given.fontFamily || 'Calibri',
    align: given.align || 'left',
    borderRadius: Number(given.borderRadius ?? DEFAULT_CORNER) || 0,
  };
}

/** Where each column ends, from the grid's left edge. */
export function columnEnds({ colWidths }: TableSpec): number[] {
  let end = 0;
  return colWidths.map((width) => {
    end += width;
    return end;
  });
}

export const naturalSize = (spec: TableSpec) => ({
  w: (columnEnds(spec).at(-1) ?? 0) + 2 * GRID_INSET,
  h: spec.rows * spec.rowHeight + 2 * GRID_INSET,
});

/** What a table's record takes from its description. */
export const tableFields = (tableSpec: TableSpec) => ({ ...naturalSize(tableSpec), tableSpec });

export const scaledTable = (spec: TableSpec, across: number, down: number): TableSpec =>
  createTableSpec({
    ...spec,
    colWidths: spec.colWidths.map((width) => Math.max(MIN_COLUMN_WIDTH, Math.round(width * across))),
    rowHeight: Math.max(MIN_ROW_HEIGHT, Math.round(spec.rowHeight * down)),
  });

/** The cell under a page point, or the nearest one. `corner` is the top left of the table's record. */
export function hitTableCell(spec: TableSpec, corner: Point, at: Point): Cell {
  const col = columnEnds(spec).findIndex((end) => at.x - corner.x - GRID_INSET < end);
  const row = Math.floor((at.y - corner.y - GRID_INSET) / spec.rowHeight);
  return { row: clamp(row, 0, spec.rows - 1), col: col < 0 ? spec.cols - 1 : col };
}

/** Where typing begins in a table: below the header, if there is such a row. */
export const firstBodyRow = ({ rows }: TableSpec): number => Math.min(1, rows - 1);

export const dimensionsOf = ({ rows, cols }: TableSpec): string => `${rows}×${cols}`;

export const ALIGNMENTS = [
  { value: 'left', label: 'Left' },
  { value: 'center', label: 'Center' },
  { value: 'right', label: 'Right' },
] as const;

export const alignmentOf = ({ align }: TableSpec) => ALIGNMENTS.find(({ value }) => value === align) ?? ALIGNMENTS[0];

/** The white of the standard header would be lost on a light fill. */
const headerInk = ({ headerColor, headerTextColor }: TableSpec): string =>
  headerTextColor === WHITE && isLightColour(headerColor) ? DEFAULT_INK : headerTextColor;

export function rowLook(spec: TableSpec, row: number) {
  if (row === 0) return { fill: spec.headerColor, ink: headerInk(spec), weight: 700 };
  return { fill: spec.zebra && row % 2 === 1 ? spec.zebraColor : WHITE, ink: spec.textColor, weight: 400 };
}
