/*
 * Runs the editing of one table directly on the page, from opening to commit or cancel. Cell
 * changes collect in a working copy and reach the record only on commit, while a move is written
 * to the record at once. The open editor is registered with the document, which can then commit,
 * cancel or place it, or ask for its pending records. At most one table is open at a time, as
 * opening one first commits whatever editor is active.
 */
import { createEvent } from '#core/events';
import { clamp, type Point } from '#core/geometry';
import { sameRecord, setEditedRecord } from '../../annotations/identity';
import { currentVersionOf, here, listAt } from '../../annotations/page-records';
import { refresh, replaceAnn, select, updateAnn } from '../../annotations/store';
import type { ImageAnn, TableSpec } from '../../annotations/types';
import { pushAnnState } from '../../document/history';
import { commitInlineEditor, setInlineEditor } from '../../document/inline-editor';
import { currentDocument, type PendingRecords } from '../../document/state';
import { st } from '../../document/status';
import { EditorBox } from './editor-box';
import type { TableDraft } from './edits';
import { createTableSpec, dimensionsOf, hitTableCell, tableFields } from './spec';

/** The user goes on with this table in Table Studio. */
export const tableStudioWanted = createEvent<ImageAnn>();

interface InlineTableState extends TableDraft {
  /** Keeps its description until the commit. */
  ann: ImageAnn;
  origSpec: TableSpec;
  isMoved?: boolean;
}

export const tableEditing: { inlineTable: InlineTableState | null } = { inlineTable: null };
let box: EditorBox | undefined;

/**
 * Compares by content, so a text typed and then typed back counts as no change.
 */
const isChanged = ({ spec, origSpec }: InlineTableState): boolean => JSON.stringify(spec) !== JSON.stringify(origSpec);

/**
 * Shared by commit and cancel. The state is cleared before the refresh, so a further call finds
 * nothing open and does nothing.
 */
function close(): InlineTableState | null {
  const state = tableEditing.inlineTable;
  if (!state) return null;
  tableEditing.inlineTable = null;
  setInlineEditor(null);
  setEditedRecord(null);
  box?.remove();
  box = undefined;
  refresh();
  return state;
}

/** Answers whether an editor was open. */
export function commitInlineTableEditor(): boolean {
  const state = close();
  // Also false when the record no longer exists; the edits are then dropped with the editor.
  if (!state || !currentVersionOf(state.ann)) return false;
  if (isChanged(state)) updateAnn(state.ann, tableFields(state.spec), 'Edit table cells');
  st(`Updated ${dimensionsOf(state.spec)} table on PDF page — click any cell anytime to edit.`);
  return true;
}

export function cancelInlineTableEditor(): void {
  if (close()) st('Cancelled table edit.');
}

/**
 * The records as they would be after a commit, without touching the store. Only the current page's
 * list is rebuilt, with the edited table in its old position. Null when no cell or style has
 * changed, as a move is in the store already.
 */
function draftOf(state: InlineTableState): PendingRecords | null {
  if (!isChanged(state)) return null;
  const { ann, meas, cur } = currentDocument();
  const edited = { ...state.ann, ...tableFields(state.spec) };
  const list = listAt(here(), 'ann').map((other) => (sameRecord(other, state.ann) ? edited : other));
  return { ann: { ...ann, [cur]: list }, meas };
}

/** However often the table is moved while its editor is open, that is one undo step. It outlasts Cancel. */
function moveTable(state: InlineTableState, corner: Point): void {
  const current = currentVersionOf(state.ann);
  if (current?.t !== 'image') return;
  // Pushed before the record is replaced, so that undo returns to the place before the first move.
  if (!state.isMoved) pushAnnState('Move table');
  state.isMoved = true;
  // The box reads its corner from this record and the commit updates it, so it has to follow the
  // replacement.
  state.ann = { ...current, ...corner };
  replaceAnn(current, state.ann);
}

export function openInlineTableEditor(table: ImageAnn, focusRow = 0, focusCol = 0): InlineTableState | null {
  if (!table.tableSpec) return null;
  // Committing may replace the very record that was passed in, so the current version is looked up
  // only afterwards.
  commitInlineEditor();
  const ann = currentVersionOf(table);
  if (ann?.t !== 'image' || !currentDocument().doc) return null;

  const spec = createTableSpec(ann.tableSpec);
  const activeRow = clamp(focusRow, 0, spec.rows - 1);
  const activeCol = clamp(focusCol, 0, spec.cols - 1);
  // Both specs start as the same object. That is enough, since each change puts a new one in spec.
  const state: InlineTableState = { ann, origSpec: spec, spec, activeRow, activeCol };
  const ending = { commit: commitInlineTableEditor, cancel: cancelInlineTableEditor };
  tableEditing.inlineTable = state;
  // The box does not exist yet, so a call to place it before then does nothing.
  setInlineEditor({ kind: 'table', ...ending, place: () => box?.restyle(), draft: () => draftOf(state) });
  setEditedRecord(ann);
  select(ann);
  box = new EditorBox(state, {
    ...ending,
    corner: () => state.ann,
    moveTo: (corner) => moveTable(state, corner),
    openStudio: () => tableStudioWanted.emit(state.ann),
  });
  st('Editing Table Cells directly on PDF — type in any cell, press Tab/Arrows to navigate, or use +Row/+Col above.');
  return state;
}

/** Opens the editor in the cell under a page point, if the picture is a table. */
export function editTableAt(picture: ImageAnn, at: Point): void {
  if (!picture.tableSpec) return;
  const { row, col } = hitTableCell(picture.tableSpec, picture, at);
  openInlineTableEditor(picture, row, col);
}
