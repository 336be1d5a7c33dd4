import { clamp, type Point } from '#core/geometry';
import { bbox, moveAnn } from '../annotations/geometry';
import { type Handle, hitHandle, liesOn } from '../annotations/hit-test';
import { sameRecord } from '../annotations/identity';
import { carriesNote, isSticky, noteOfComment, noteOfRecord } from '../annotations/notes';
import { HIT_REACH_PX, recordAt, recordUnder, recordWithin, screenPixels } from '../annotations/page-records';
import { resizeAnn } from '../annotations/resize';
import { refresh, replaceAnn, select } from '../annotations/store';
import { type Ann, standsForPageText } from '../annotations/types';
import { pushAnnState } from '../document/history';
import { currentDocument } from '../document/state';
import { scheduleChangedShapes } from '../paint/overlay';
import { editPageTextAt } from '../text/editing/text-editor';
import { pickInOrder } from '../text/ordered/list';
import { isOnLetters, itemAt } from '../text/page/readable';
import { distanceToRun } from '../text/page/runs';
import { beginTextSelection } from '../text/selection/drag-selection';
import { selInfo } from '../text/selection/selection';
import { givePointerTo, overlayCanvas, textLayer } from '../view/page-layers';
import { commentToSelect, dragNote, selectComment } from './comments';
import { openEditor, recordClicked, recordResized } from './editors';
import type { Gesture, PagePointer, ToolHandler } from './handler';
import { showEditorNoteHover } from './note-hover';
import { syncRibbonFromSelectedAnn } from './styling';

/** On letters a record is met this closely. In screen pixels. */
const LEAST_REACH_PX = 2;

/** With Ctrl, Alt or Meta held, whatever lies there joins the ordered selection, or leaves it. */
export const isOrderedPick = ({ event }: PagePointer): boolean => event.ctrlKey || event.altKey || event.metaKey;

/** On a small text among others the handles would leave no place to move it by. */
function handleAt(at: Point): Handle | undefined {
  const { sel } = currentDocument();
  if (!sel || (standsForPageText(sel) && sameRecord(recordAt(at), sel))) return undefined;
  // Beside the handle a press is meant for the record that lies there.
  const isOnNeighbour = recordUnder(at, (ann) => !sameRecord(ann, sel) && !liesOn(bbox(ann), sel)) !== undefined;
  return hitHandle(sel, at, screenPixels(isOnNeighbour ? 0.5 : 1));
}

/** The undo step is taken on the first real movement, so that a plain click leaves the redo list alone. */
function dragSelection(before: Ann, from: Point, label: string, reshape: (to: Point) => Ann): Gesture {
  let moved = false;
  return {
    move({ at }) {
      const atRest = !moved && at.x === from.x && at.y === from.y;
      if (atRest || !sameRecord(currentDocument().sel, before)) return;
      if (!moved) pushAnnState(label);
      moved = true;
      replaceAnn(before, reshape(at));
      scheduleChangedShapes();
    },
    abort: refresh,
  };
}

/** Selects a record and lets it follow the pointer. */
export function beginMove(ann: Ann, from: Point): Gesture {
  select(ann);
  syncRibbonFromSelectedAnn(ann);
  return {
    ...dragSelection(ann, from, 'Move annotation', (to) => moveAnn(ann, to.x - from.x, to.y - from.y)),
    release() {
      refresh();
      if (currentDocument().sel === ann) recordClicked.emit({ ann, at: from });
    },
  };
}

/** An edited text is selected as it was before the edit. A click takes it as a markup, which can then be moved. */
function beginOnEditedText(ann: Ann, press: PagePointer): Gesture {
  select(null);
  syncRibbonFromSelectedAnn(null);
  return {
    ...beginTextSelection(press),
    release: () => selInfo() || beginMove(ann, press.at).release?.(press),
  };
}

const isAtRest = (ann: Ann): boolean => standsForPageText(ann) && !sameRecord(ann, currentDocument().sel);

function beginResize(before: Ann, handle: Handle, from: Point): Gesture {
  return {
    ...dragSelection(before, from, 'Resize annotation', (to) => resizeAnn(before, handle, from, to)),
    release() {
      const after = currentDocument().sel;
      refresh();
      syncRibbonFromSelectedAnn(after);
      if (after && after !== before) recordResized.emit({ before, after });
    },
  };
}

/**
 * The record that a press is meant for. Where text is nearer than a record, it is meant for the text, and so it is on the
 * letters that a revision cloud is drawn around.
 */
export function recordToSelect(at: Point): Ann | undefined {
  const text = itemAt(at.x, at.y);
  const toText = text ? distanceToRun(text, at) / screenPixels(1) : Infinity;
  const reach = clamp(toText, LEAST_REACH_PX, HIT_REACH_PX);
  const within = { radius: screenPixels(reach), pixel: screenPixels(reach / HIT_REACH_PX) };
  return recordWithin(within, at, ({ t }) => t !== 'cloud' || toText > LEAST_REACH_PX);
}

function cursorAt(at: Point): string | undefined {
  const handle = handleAt(at);
  if (handle) return handle === 'nw' || handle === 'se' ? 'nwse-resize' : 'nesw-resize';
  if (commentToSelect(at)) return 'pointer';
  const ann = recordToSelect(at);
  return ann && !isAtRest(ann) ? 'move' : undefined;
}

/** Opens the editor of the record under the point, else of the selected one. Answers whether there was either. */
export function editRecordAt(at: Point): boolean {
  const ann = recordAt(at) ?? currentDocument().sel;
  if (!ann) return false;
  select(ann);
  void openEditor(ann, at);
  return true;
}

export const selectTool: ToolHandler = {
  press(pointer) {
    const { at } = pointer;
    const document = currentDocument();
    if (isOrderedPick(pointer)) {
      pickInOrder(at);
      // An empty gesture, so that the press starts no text selection.
      return {};
    }
    const handle = handleAt(at);
    if (handle && document.sel) return beginResize(document.sel, handle, at);

    const comment = commentToSelect(at);
    if (comment) {
      selectComment(comment);
      showEditorNoteHover(noteOfComment(comment), true);
      return isSticky(comment) ? dragNote(comment, at) : {};
    }
    const ann = recordToSelect(at);
    if (ann && carriesNote(ann)) showEditorNoteHover(noteOfRecord(ann));
    if (ann) return isAtRest(ann) ? beginOnEditedText(ann, pointer) : beginMove(ann, at);
    select(null);
    syncRibbonFromSelectedAnn(null);
    return beginTextSelection(pointer);
  },
  hover({ at }) {
    const cursor = cursorAt(at);
    givePointerTo(cursor ? overlayCanvas() : textLayer());
    overlayCanvas().style.cursor = cursor ?? 'text';
  },
  doubleClick(pointer) {
    const { at } = pointer;
    if (isOrderedPick(pointer)) return;
    // The frame of the selected record may reach over the text beside it.
    const isBesideRecords = !recordToSelect(at) && isOnLetters(at);
    if (isBesideRecords || !editRecordAt(at)) editPageTextAt(at);
  },
};
