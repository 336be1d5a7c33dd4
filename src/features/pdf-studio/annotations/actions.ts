/** What the user does to the selected record, or to a page's records as a whole. */
import { QVNotePreview } from '#ui/note-card';
import { delC } from '../comments/actions';
import { pushAnnState } from '../document/history';
import { inlineEditor } from '../document/inline-editor';
import { currentDocument } from '../document/state';
import { st } from '../document/status';
import { takePinNumber } from '../tools/state';
import { moveAnn } from './geometry';
import { sameRecord } from './identity';
import { currentVersionOf, here, listAt, recordsAt } from './page-records';
import { addAnn, addMeasurement, refresh, removeWhere, replaceAnn, select, setList } from './store';
import { type Ann, bucketOf, isMeasurement } from './types';

/** How far right and down of its source a copy lands, in points. */
const COPY_OFFSET = 14;

let clip: Ann | null = null;

export const annClipboard = (): Ann | null => clip;

function deleteSelectedComment(): boolean {
  const document = currentDocument();
  const comment = document.comments.find(({ key }) => key === document.selC);
  if (!comment) return false;
  document.selC = null;
  QVNotePreview.hide(true);
  void delC(comment);
  return true;
}

/** Deletes the selected record with its group, or else the selected comment. Answers whether there was either. */
export function deleteSelection(): boolean {
  if (inlineEditor()?.kind === 'table') inlineEditor()?.cancel();
  const { sel } = currentDocument();
  if (!sel) return deleteSelectedComment();
  pushAnnState('Delete annotation');
  removeWhere((ann) => sameRecord(ann, sel) || (sel.g !== undefined && ann.g === sel.g));
  QVNotePreview.hide(true);
  select(null);
  return true;
}

/** A copy leaves its group, or deleting it would delete the text edit it was copied from. */
function copyOf(ann: Ann): Ann {
  const { g, ...copy } = moveAnn(ann, COPY_OFFSET, COPY_OFFSET);
  return copy;
}

export function duplicateSelectedAnn(): boolean {
  const { sel } = currentDocument();
  if (!sel) return false;
  const copy = copyOf(sel);
  if (isMeasurement(copy)) {
    addMeasurement(copy, 'Duplicate measurement');
    select(copy);
  } else {
    addAnn(copy.t === 'pin' ? { ...copy, pinNum: takePinNumber() } : copy);
  }
  st('Duplicated selected annotation');
  return true;
}

export function copySelectedAnn(): void {
  const { sel } = currentDocument();
  if (!sel) return;
  clip = sel;
  st('Copied annotation to clipboard');
}

export function pasteAnn(): void {
  if (!clip) return;
  addAnn(copyOf(clip));
  st('Pasted annotation');
}

export function nudgeSelection(dx: number, dy: number): void {
  const { sel } = currentDocument();
  if (!sel) return;
  pushAnnState('Nudge annotation');
  replaceAnn(sel, moveAnn(sel, dx, dy));
  refresh();
}

function restack(label: string, arrange: (others: Ann[], moved: Ann) => Ann[]): void {
  const { sel } = currentDocument();
  const moved = sel && currentVersionOf(sel);
  if (!moved) return;
  const others = listAt(here(), bucketOf(moved)).filter((ann) => ann !== moved);
  pushAnnState(label);
  setList(here(), bucketOf(moved), arrange(others, moved));
  refresh();
}

export const bringSelToFront = (): void => restack('Bring to front', (others, moved) => [...others, moved]);
export const sendSelToBack = (): void => restack('Send to back', (others, moved) => [moved, ...others]);

export function clearPage(): void {
  if (recordsAt().length === 0) {
    st('No markups on this page to clear.');
    return;
  }
  pushAnnState('Clear page markups');
  removeWhere(() => true);
  select(null);
  st('Cleared all markups on current page.');
}

export function clearMeasurements(): void {
  const document = currentDocument();
  pushAnnState('Clear measurements');
  document.meas = {};
  select(document.sel && isMeasurement(document.sel) ? null : document.sel);
}
