/** The changes that both table editors make to their working copy. */
import type { TableSpec } from '../../annotations/types';
import { ALIGNMENTS, type Cell, headerName, MAX_COLUMNS, MAX_ROWS } from './spec';

/**
 * The working copy. Its spec is replaced on a change and not altered in place, while the draft
 * object itself stays the same for those who hold it.
 */
export interface TableDraft {
  spec: TableSpec;
  /** The cell that last had the focus. */
  activeRow: number;
  activeCol: number;
}

/** Why a change was not made; nothing when it was. */
export type Refusal = string | undefined;

/**
 * Makes a new spec, so one kept from earlier, such as the inline editor's original, still has its
 * old values to compare with.
 */
export function revise(draft: TableDraft, changes: Partial<TableSpec>): void {
  draft.spec = { ...draft.spec, ...changes };
}

export function setCell(draft: TableDraft, { row, col }: Cell, text: string): void {
  const { cells } = draft.spec;
  revise(draft, { cells: cells.with(row, cells[row].with(col, text)) });
}

export function clearBody(draft: TableDraft): void {
  revise(draft, { cells: draft.spec.cells.map((texts, row) => (row === 0 ? texts : texts.map(() => ''))) });
}

export function cycleAlignment(draft: TableDraft): void {
  // An alignment that is not in the list gives −1, and the next is then the first.
  const index = ALIGNMENTS.findIndex(({ value }) => value === draft.spec.align);
  revise(draft, { align: ALIGNMENTS[(index + 1) % ALIGNMENTS.length].value });
}

/** The row that adding and removing refer to: the active one, but the last in place of the header. */
export const rowInHand = ({ spec, activeRow }: TableDraft): number => activeRow || spec.rows - 1;

export function insertRow(draft: TableDraft, at: number): Refusal {
  const { rows, cells } = draft.spec;
  if (rows >= MAX_ROWS) return `Maximum ${MAX_ROWS} rows reached.`;
  const emptyRow = cells[0].map(() => '');
  revise(draft, { rows: rows + 1, cells: cells.toSpliced(at, 0, emptyRow) });
  return undefined;
}

/**
 * The header cannot be removed: with it active, the last row goes instead. In a table of 4 rows
 * that is row 3, and the active row becomes 2, the new last one.
 */
export function removeRow(draft: TableDraft): Refusal {
  const { rows, cells } = draft.spec;
  if (rows <= 1) return 'Table must have at least 1 row.';
  const at = rowInHand(draft);
  revise(draft, { rows: rows - 1, cells: cells.toSpliced(at, 1) });
  draft.activeRow = Math.min(at, draft.spec.rows - 1);
  return undefined;
}

/**
 * Cells, widths and the count change together, as painting looks up a width for every cell. The
 * new column is as wide as the last one, and only its header gets a text.
 */
export function insertColumn(draft: TableDraft, at: number): Refusal {
  const { cols, cells, colWidths } = draft.spec;
  if (cols >= MAX_COLUMNS) return `Maximum ${MAX_COLUMNS} columns reached.`;
  revise(draft, {
    cols: cols + 1,
    cells: cells.map((texts, row) => texts.toSpliced(at, 0, row === 0 ? headerName(at) : '')),
    colWidths: colWidths.toSpliced(at, 0, colWidths[cols - 1]),
  });
  return undefined;
}

export function removeColumn(draft: TableDraft): Refusal {
  const { cols, cells, colWidths } = draft.spec;
  if (cols <= 1) return 'Table must have at least 1 column.';
  const at = draft.activeCol;
  revise(draft, {
    cols: cols - 1,
    cells: cells.map((texts) => texts.toSpliced(at, 1)),
    colWidths: colWidths.toSpliced(at, 1),
  });
  // The count is already the new one, so removing column 3 of 4 makes column 2 active.
  draft.activeCol = Math.min(at, draft.spec.cols - 1);
  return undefined;
}
