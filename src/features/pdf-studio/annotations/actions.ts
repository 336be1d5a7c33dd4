/** What the user does to the selected record, or to a page's records as a whole. */
import { QVNotePreview } from '#ui/note-card';
import { delC } from '../comments/actions';
import { pushAnnState } from '../document/history';
import { inlineEditor } from '../document/inline-editor';
import { countPending, currentDocument } from '../document/state';
import { st } from '../document/status';
import { takePinNumber } from '../tools/state';
import { bbox, centreOf, moveAnn } from './geometry';
import { belongsTo } from './identity';
import { currentVersionOf, here, listAt, recordsAt } from './page-records';
import { addAnn, addMeasurement, refresh, removeWhere, replaceAnn, select, setList } from './store';
import { type Ann, bucketOf, isMeasurement, standsForPageText } from './types';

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
  removeWhere((ann) => belongsTo(ann, sel));
  QVNotePreview.hide(true);
  select(null);
  return true;
}

/** A copy from a larger sheet would lie beside the page, where it is not seen. */
function broughtOntoPage(ann: Ann): Ann {
  const { vp } = currentDocument();
  const box = bbox(ann);
  const { x, y } = centreOf(box);
  if (!vp || (x <= vp.width && y <= vp.height)) return ann;
  return moveAnn(ann, Math.min(0, vp.width - box.x - box.w), Math.min(0, vp.height - box.y - box.h));
}

/** A copy leaves its group, or deleting it would delete the text edit it was copied from. */
function copyOf(ann: Ann): Ann {
  const { g, ...copy } = moveAnn(ann, COPY_OFFSET, COPY_OFFSET);
  return broughtOntoPage(copy);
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

/** As the last nudge left it. */
let nudged: Ann | undefined;

/** Each press is a step. A held key is one press, or its repeats would drive everything else out of the history. */
export function nudgeSelection(dx: number, dy: number, isRepeat: boolean): void {
  const { sel } = currentDocument();
  if (!sel) return;
  if (!isRepeat || sel !== nudged) pushAnnState('Nudge annotation');
  nudged = moveAnn(sel, dx, dy);
  replaceAnn(sel, nudged);
  refresh();
}

function restack(label: string, arrange: (others: Ann[], moved: Ann) => Ann[]): void {
  const { sel } = currentDocument();
  const moved = sel && currentVersionOf(sel);
  if (!moved) return;
  const before = listAt(here(), bucketOf(moved));
  const after = arrange(
    before.filter((ann) => ann !== moved),
    moved,
  );
  if (after.every((ann, i) => ann === before[i])) return;
  pushAnnState(label);
  setList(here(), bucketOf(moved), after);
  refresh();
}

export const bringSelToFront = (): void => restack('Bring to front', (others, moved) => [...others, moved]);
export const sendSelToBack = (): void => restack('Send to back', (others, moved) => [moved, ...others]);

/** Edited text is no markup: the old value would be back in the drawing, with nothing to show it. */
export function clearPage(): void {
  if (recordsAt().every(standsForPageText)) {
    st('No markups on this page to clear.');
    return;
  }
  pushAnnState('Clear page markups');
  removeWhere((ann) => !standsForPageText(ann));
  select(null);
  st('Cleared all markups on current page.');
}

export function clearMeasurements(): void {
  const document = currentDocument();
  if (countPending({ ann: {}, meas: document.meas }) === 0) return;
  pushAnnState('Clear measurements');
  document.meas = {};
  select(document.sel && isMeasurement(document.sel) ? null : document.sel);
}
