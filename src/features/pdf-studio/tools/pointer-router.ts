/**
 * One set of listeners on the page's wrapper serves the overlay and the text layer alike, so no press is acted on
 * twice, and none is missed because it came before the move that would have given the overlay the pointer.
 */
import { oncePerFrame } from '#platform/scheduling';
import { heldPresses } from '#ui/held-input';
import { QVNotePreview } from '#ui/note-card';
import { findNoteNearPoint } from '../annotations/notes';
import { here } from '../annotations/page-records';
import { pagesReshaped } from '../document/events';
import { commitInlineEditor, inlineEditor } from '../document/inline-editor';
import { currentDocument } from '../document/state';
import { reportError } from '../document/status';
import { overlayCanvas, pageCanvas, pagePointOf, pageWrap, textLayer } from '../view/page-layers';
import { commentToEdit, editComment } from './comments';
import { moveEraserRing } from './eraser';
import type { Gesture, PagePointer, ToolHandler } from './handler';
import { TOOL_HANDLERS } from './handlers';
import { showEditorNoteHover } from './note-hover';
import { beginPan } from './pan';
import { activeTool, toolState } from './state';

const PRIMARY_BUTTON = 0;
const MIDDLE_BUTTON = 1;

let gesture: Gesture | undefined;
let lastHover: PagePointer | undefined;
/** How often a page may have been turned or exchanged. */
let reshapings = 0;

const handler = (): ToolHandler => TOOL_HANDLERS[activeTool()] ?? {};

const pointerOf = (event: MouseEvent): PagePointer => ({ at: pagePointOf(event), event });

/** Editors and bars float inside the wrapper too; what happens on them is their own business. */
function isOnPage(target: EventTarget | null | undefined): boolean {
  if (!currentDocument().doc || !(target instanceof Node)) return false;
  return [pageWrap(), pageCanvas(), overlayCanvas()].some((layer) => layer === target) || textLayer().contains(target);
}

function reportingFailure(result: unknown): void {
  Promise.resolve(result).catch(reportError);
}

export function abortGesture(): void {
  const aborted = gesture;
  gesture = undefined;
  aborted?.abort?.();
}

function onPress(event: PointerEvent): void {
  if (isOnPage(event.target)) press(event);
}

function begin(pointer: PagePointer): void {
  abortGesture();
  QVNotePreview.hide(true);
  lastHover = undefined;
  const { button } = pointer.event;
  if (button === MIDDLE_BUTTON) {
    gesture = beginPan(pointer);
  } else if (button === PRIMARY_BUTTON) {
    const hasFinished = activeTool() !== 'hand' && commitInlineEditor();
    reportingFailure(handler().click?.({ ...pointer, hasFinished }));
    gesture = handler().press?.({ ...pointer, hasFinished });
  }
}

/** For a press that also comes from what floats over the page. */
export function press(event: PointerEvent): void {
  begin(pointerOf(event));
  if (gesture && event.isTrusted) overlayCanvas().setPointerCapture(event.pointerId);
}

/**
 * A press on the page must start neither the browser's text selection nor autoscroll, nor pull the focus out of the dialog or
 * editor it has just opened. It does end typing in a ribbon field, so that keys act on the page again.
 */
function onMouseDown(event: MouseEvent): void {
  if (!isOnPage(event.target)) return;
  event.preventDefault();
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && !pageWrap().contains(focused) && focused.closest('.view')) focused.blur();
  if (event.button === PRIMARY_BUTTON && !pageWrap().contains(focused) && gesture) getSelection()?.removeAllRanges();
}

/** A pinned card stays with its note, wherever the pointer goes on its way to the card's buttons. */
const followNotes = oncePerFrame(() => {
  if (!lastHover || gesture || toolState().tmp || QVNotePreview.isPinned()) return;
  showEditorNoteHover(findNoteNearPoint(lastHover.at.x, lastHover.at.y));
});

function onMove(event: PointerEvent): void {
  if (gesture) {
    gesture.move?.(pointerOf(event));
  } else if (isOnPage(event.target)) {
    lastHover = pointerOf(event);
    handler().hover?.(lastHover);
    followNotes();
  }
}

function end(pointer: PagePointer): void {
  const ended = gesture;
  gesture = undefined;
  reportingFailure(ended?.release?.(pointer));
}

function onDoubleClick(event: MouseEvent): void {
  if (!isOnPage(event.target)) return;
  event.preventDefault();
  doubleClick(pointerOf(event));
}

function doubleClick(pointer: PagePointer): void {
  QVNotePreview.hide(true);
  const finishesShape = activeTool() === 'poly' || activeTool() === 'area';
  const comment = finishesShape ? null : commentToEdit(pointer.at);
  reportingFailure(comment ? editComment(comment) : handler().doubleClick?.(pointer));
}

function onLeave(): void {
  lastHover = undefined;
  moveEraserRing(null);
  QVNotePreview.scheduleHide();
}

/** For a press behind the veil: it is made once that is down, at the same place of the page that was pressed. */
function holdPress(event: MouseEvent): (() => boolean) | undefined {
  const { clientX, clientY, button, type } = event;
  const pressed = document.elementsFromPoint(clientX, clientY).find((layer) => !layer.matches('.busy-veil'));
  if (button !== PRIMARY_BUTTON || !isOnPage(pressed)) return undefined;
  const pointer = pointerOf(event);
  const { document: shown, page } = here();
  const then = reshapings;
  return () => {
    if (here().document !== shown || here().page !== page || reshapings !== then) return false;
    if (type === 'pointerdown') {
      begin(pointer);
      end(pointer);
    } else if (!inlineEditor()) {
      doubleClick(pointer);
    }
    return true;
  };
}

export function initPointerRouter(): void {
  heldPresses.add(holdPress);
  pagesReshaped.on(() => {
    reshapings++;
  });
  const wrap = pageWrap();
  wrap.addEventListener('pointerdown', onPress);
  wrap.addEventListener('mousedown', onMouseDown);
  wrap.addEventListener('pointermove', onMove);
  wrap.addEventListener('pointerup', (event) => end(pointerOf(event)));
  wrap.addEventListener('pointercancel', abortGesture);
  wrap.addEventListener('pointerleave', onLeave);
  wrap.addEventListener('dblclick', onDoubleClick);
  overlayCanvas().style.touchAction = 'none';
}
