/*
 * Turns pointer events over the viewport into work for the active tool or the fiducial aligner. A
 * press is first noted for double-clicks, then offered to the aligner and after that to the tool,
 * which may answer with a drag to be followed until release. Moves without a button keep the
 * cursor and the note cards up to date, and a double-click ends a multi-point tool or opens a note
 * for editing.
 */
import { distance } from '#core/geometry';
import { isOnSheet, sheetElements, sheetMoved, sheetPointOf, sheetToRaster, shownPage } from '#features/compare';
import { perform } from '#ui/commands';
import { trackDrag } from '#ui/drag';
import { showToast } from '#ui/toast';
import { FiducialAligner } from '../fiducial/aligner';
import { editCompareAnnotation, isEditableNote } from '../notes/edit-dialogs';
import { dismissNoteCard, hideNoteCard, scheduleNoteHover } from '../notes/hover-card';
import { findCompareAnnotationAt } from '../sheet';
import { isCursorInViewport, QV_MEASURE, toolChanged } from '../state';
import { finishMultiPointTool, isMultiPointTool } from '../tools/multi-point';
import { TOOLS } from '../tools/table';
import type { ToolDrag } from '../tools/tool';
import { getImgCoords, holdPageCopy, leaveViewport, moveCursorTo } from './cursor';

const PRIMARY_BUTTON = 0;
const CONTROLS = 'button, select, input, a, label';

/** A pointer event carries no click count, so the second press of a double-click is told by time and place. */
const DOUBLE_CLICK = { withinMs: 400, withinPx: 4 };
let lastPress = { x: 0, y: 0, time: -Infinity, isRepeat: false };

/** Hears of every press, as one on a control in between makes two clicks of a double-click. */
function notePress({ clientX: x, clientY: y, timeStamp: time }: PointerEvent): void {
  // Each press is compared with the one just before it, so a third quick press counts as a repeat
  // too.
  const isRepeat =
    time - lastPress.time <= DOUBLE_CLICK.withinMs && distance(lastPress, { x, y }) <= DOUBLE_CLICK.withinPx;
  lastPress = { x, y, time, isRepeat };
}

/** Keeps the press from the panning. The keyboard leaves the ribbon, so that Enter and Backspace act on the sheet. */
function consume(event: PointerEvent): void {
  event.preventDefault();
  event.stopPropagation();
  hideNoteCard();
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

function follow(press: PointerEvent, drag: ToolDrag): void {
  const tool = QV_MEASURE.activeTool;
  // If the tool is switched during the drag, later moves and the release no longer reach the old
  // drag.
  const isStillOn = (): boolean => QV_MEASURE.activeTool === tool;
  holdPageCopy(true);
  trackDrag(press, {
    move(_, event) {
      if (isStillOn()) drag.move?.(getImgCoords(event));
    },
    end(_, event) {
      // A cancelled pointer has no dependable position, so the last known cursor point is used.
      const point = event.type === 'pointercancel' ? QV_MEASURE.cursorImg : getImgCoords(event);
      // The hold ends after the final point is read, so that point still belongs to the copy where
      // the drag began. It ends even if the tool has changed, or later moves would stay tied to
      // that copy.
      holdPageCopy(false);
      if (isStillOn()) void perform(() => drag.release?.(point), 'The tool');
    },
  });
}

function onPress(event: PointerEvent): void {
  const { activeTool } = QV_MEASURE;
  // Other buttons, and presses with neither tool nor aligner active, are left alone for other
  // listeners.
  if (event.button !== PRIMARY_BUTTON || !(activeTool || FiducialAligner.active)) return;
  // The hint is kept back for presses on controls, which work without a drawing.
  if (!shownPage() && event.target instanceof Element && !event.target.closest(CONTROLS)) {
    showToast('Open a drawing first to measure or place markups.');
  }
  if (!isOnSheet(event)) return;
  const point = getImgCoords(event);
  // The aligner has the first say, and the tool gets the press only if the aligner turns the point
  // down.
  if (FiducialAligner.addPoint(point.x, point.y)) {
    consume(event);
  } else if (activeTool) {
    consume(event);
    // The repeat flag already describes this press, because the window's capturing listener runs
    // before the viewport's.
    const drag = TOOLS[activeTool].press(point, lastPress.isRepeat);
    toolChanged.emit();
    if (drag) follow(event, drag);
  }
}

function onMove(event: PointerEvent): void {
  // With a button held the cursor is followed even off the sheet, so a drag can run past its edge.
  const isHovering = event.buttons === 0;
  if (isHovering && !isOnSheet(event)) {
    onLeave();
    return;
  }
  getImgCoords(event);
  if (isHovering) scheduleNoteHover();
}

function onLeave(): void {
  // Hovering beside the sheet calls this for every move, and the check lets just the first one
  // through.
  if (!isCursorInViewport()) return;
  leaveViewport();
  dismissNoteCard();
}

function onDoubleClick(event: MouseEvent): void {
  if (!isOnSheet(event)) return;
  // Finishing the figure takes precedence over opening a note that lies under the pointer.
  if (isMultiPointTool()) {
    finishMultiPointTool();
    return;
  }
  // The lookup uses the bare pointer position, without any snapping.
  const { x, y } = sheetToRaster(sheetPointOf(event));
  const found = findCompareAnnotationAt(x, y)?.ann;
  if (found && isEditableNote(found)) void perform(() => editCompareAnnotation(found), 'Edit');
}

export function listenToPointer(): void {
  const { vp } = sheetElements();
  // Listening on the window in the capture phase hears presses that other handlers stop further
  // down.
  window.addEventListener('pointerdown', notePress, { capture: true });
  vp.addEventListener('pointerdown', onPress, { capture: true });
  // Capturing, so that the footer's readout finds the snap of this very move.
  vp.addEventListener('pointermove', onMove, { capture: true });
  vp.addEventListener('pointerleave', onLeave);
  vp.addEventListener('dblclick', onDoubleClick);
  // When the sheet moves under a resting pointer, the same screen position falls on another raster
  // point, so the cursor is worked out again.
  sheetMoved.on(() => isCursorInViewport() && moveCursorTo(QV_MEASURE.cursorScreen));
}
