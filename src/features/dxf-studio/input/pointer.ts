/*
 * Turns the pointer, wheel, double-click and menu events of the canvas into drags, picks, tool
 * points and zooming. A press either returns a Drag, which then receives the moves and one end, or
 * does its work at once and returns undefined. While no drag runs, a move updates the cursor point
 * in StudioState and asks for a hover test in the next frame. The running drag and the last
 * position live in the closure of `attachCanvasInput`, and positions are in pixels from the canvas
 * corner until `pickPoint` turns them into drawing points.
 */
import type { Point } from '#core/geometry';
import { oncePerFrame } from '#platform/scheduling';
import { perform } from '#ui/commands';
import { showCtx } from '#ui/menu';
import { isModalOpen } from '#ui/modal';
import { ensureActiveParser, setActiveSlot } from '../document/active-drawing';
import { activeOrBlankDrawing } from '../document/blank';
import { refreshAllUI, statusChanged, studioChanged } from '../document/events';
import { isSelected, select } from '../document/selection';
import { StudioState } from '../document/state';
import { activeTool } from '../tools/catalog';
import { applyOrthoAndSnap } from '../tools/cursor-point';
import { editEntityText } from '../tools/dialog-tools';
import { finishMultiVertexTool, handleCanvasClickPoint } from '../tools/dispatch';
import { findEntityAt, type Hit, hitIn } from '../tools/picking';
import { pickPoint, slotAt } from '../view/viewport';
import { zoomBy } from '../view/zoom';
import { canvasMenu } from './context-menu';
import { type Drag, orbitDrag, panDrag } from './drags';
import { pressToSelect } from './select-press';

/**
 * The numbers are those of `PointerEvent.button`. The right button, 2, falls through `press`
 * without effect and is served by the contextmenu event.
 */
const Button = { left: 0, middle: 1 } as const;
const WHEEL_FACTOR = 1.18;

/**
 * The tool gets both points: the one after ortho and snap to place things with, and the raw one
 * from under the pointer.
 */
function pressWithTool(position: Point): void {
  const pointer = pickPoint(position);
  const point = applyOrthoAndSnap(pointer);
  StudioState.cursorWorld = point;
  void perform(() => handleCanvasClickPoint(point, pointer));
}

function press({ button, altKey, shiftKey }: PointerEvent, position: Point): Drag | undefined {
  const tool = StudioState.activeTool;
  const asksOrbit = (button === Button.left && altKey) || (button === Button.middle && shiftKey);
  // Orbit is tested before pan, because Shift with the middle button would otherwise be taken for
  // a plain middle-button pan. Neither of them changes the active slot.
  if (tool === 'orbit' || asksOrbit) return orbitDrag(position);
  if (tool === 'pan' || button === Button.middle) return panDrag(position);
  if (button !== Button.left) return undefined;
  // The slot under the pointer becomes active before the drawing is fetched, since the calls that
  // fetch it take no slot and go by the active one.
  setActiveSlot(slotAt(position));
  const drawing = activeTool().draws ? activeOrBlankDrawing() : ensureActiveParser();
  if (drawing && tool === 'select') return pressToSelect(position, drawing, shiftKey);
  if (drawing) pressWithTool(position);
  return undefined;
}

/** Merely passing over the other drawing does not make it the active one, so nothing there is snapped to or lit. */
function follow(position: Point): void {
  const slot = slotAt(position);
  const point = pickPoint(position, slot);
  const takesPoints = StudioState.activeTool !== 'select' && StudioState.activeTool !== 'pan';
  // Cleared on every move, so that a snap mark does not outlast the place it belonged to when the
  // pointer goes over the other drawing or the tool takes no points.
  StudioState.snapPoint = null;
  StudioState.cursorWorld = takesPoints && slot === StudioState.activeSlot ? applyOrthoAndSnap(point) : point;
}

/**
 * Without a position, as after the pointer has left the canvas, the hovered id becomes null. The
 * event goes out only when the id differs from the one before, so moving about within one entity
 * causes no extra emit from here.
 */
function hover(position: Point | undefined): void {
  const { activeTool: tool, activeSlot, hoveredId } = StudioState;
  const isOverActive = position && tool === 'select' && slotAt(position) === activeSlot;
  StudioState.hoveredId = (isOverActive && hitIn(activeSlot, pickPoint(position))?.entity._id) || null;
  if (StudioState.hoveredId !== hoveredId) statusChanged.emit();
}

function clickedAt(position: Point): Hit | null {
  setActiveSlot(slotAt(position));
  return findEntityAt(pickPoint(position));
}

/**
 * With a tool that has a `finish`, presses at A and B and a double click at C have set A, B, C, C.
 * The `pop` leaves A, B, C to be finished. With any other tool, only a text or a dimension under
 * the pointer reacts.
 */
function doubleClick(position: Point): void {
  if (activeTool().finish) {
    // The second press has set the last point once more.
    StudioState.tempPoints.pop();
    finishMultiVertexTool(false);
    return;
  }
  const entity = clickedAt(position)?.entity;
  if (entity?.type === 'TEXT' || entity?.type === 'DIMENSION') void perform(() => editEntityText(entity));
}

function openMenu(event: MouseEvent, position: Point): void {
  event.preventDefault();
  // The menu is how a command in progress is finished, so it must not carry the user off to the other drawing.
  const hit =
    StudioState.tempPoints.length > 0 ? hitIn(StudioState.activeSlot, pickPoint(position)) : clickedAt(position);
  // An entity that is already selected leaves the selection alone, so the menu can act on all of
  // it. A click on an empty place changes nothing in the selection either.
  if (hit && !isSelected(hit.entity)) select([hit.entity]);
  refreshAllUI();
  showCtx(event.clientX, event.clientY, canvasMenu());
}

/**
 * Call this once for a canvas: the listeners are never removed, and a second call would handle
 * each event twice.
 */
export function attachCanvasInput(canvas: HTMLCanvasElement): void {
  let drag: Drag | undefined;
  /** Where the pointer was last seen; nothing while it is off the canvas. */
  let lastPosition: Point | undefined;
  // The position is read when the frame comes, so several moves within one frame cost a single hit
  // test, made at the latest place.
  const hoverSoon = oncePerFrame(() => hover(lastPosition));
  const positionOf = ({ clientX, clientY }: MouseEvent): Point => {
    const { left, top } = canvas.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  // Harmless when nothing is being dragged. A normal release arrives as pointerup and then as
  // lostpointercapture, and the second finds `drag` already cleared.
  const endDrag = (position: Point | undefined): void => {
    if (position) drag?.end(position);
    drag = undefined;
  };
  const showCursor = (): void => {
    canvas.style.cursor = activeTool().cursor ?? 'crosshair';
  };

  canvas.addEventListener('pointerdown', (event) => {
    // A second pointer may press while a drag is still running. The old drag is ended where it was
    // last seen, before the new press replaces it.
    endDrag(lastPosition);
    lastPosition = positionOf(event);
    drag = press(event, lastPosition);
    // The pointer of a scripted event does not exist, and cannot be captured.
    if (drag && event.isTrusted) canvas.setPointerCapture(event.pointerId);
    statusChanged.emit();
  });
  // A press that has just opened a dialog must not take the focus back from it.
  canvas.addEventListener('mousedown', (event) => isModalOpen() && event.preventDefault());
  canvas.addEventListener('pointermove', (event) => {
    lastPosition = positionOf(event);
    if (drag) {
      drag.move(lastPosition);
    } else {
      follow(lastPosition);
      hoverSoon();
    }
    statusChanged.emit();
  });
  canvas.addEventListener('pointerup', (event) => endDrag(positionOf(event)));
  // The browser can take the capture away without a pointerup, and the drag would otherwise go on
  // with no button held.
  canvas.addEventListener('lostpointercapture', () => endDrag(lastPosition));
  canvas.addEventListener('pointerleave', () => {
    // A drag goes on outside the canvas, and `lastPosition` must stay set, because `endDrag` needs
    // a position to call the drag's `end`.
    if (drag) return;
    lastPosition = undefined;
    hoverSoon();
  });
  canvas.addEventListener('dblclick', (event) => doubleClick(positionOf(event)));
  canvas.addEventListener('contextmenu', (event) => openMenu(event, positionOf(event)));
  const onWheel = (event: WheelEvent): void => {
    event.preventDefault();
    // One step in and one step out cancel each other: 1.18 times 1 / 1.18 is 1. The position goes
    // along as the place to zoom about.
    zoomBy(event.deltaY < 0 ? WHEEL_FACTOR : 1 / WHEEL_FACTOR, positionOf(event));
  };
  // `preventDefault` works only in a listener that is not passive; without it the page could
  // scroll along with the zoom.
  canvas.addEventListener('wheel', onWheel, { passive: false });
  studioChanged.on(showCursor);
  showCursor();
}
