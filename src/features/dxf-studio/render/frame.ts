/**
 * One frame of the canvas. The scene, the selection and the hover are pictures that are kept between frames, so a
 * pointer move costs only the marks drawn over them.
 */
import type { Context2D } from '#core/context-2d';
import { lazy } from '#core/lazy';
import type { DXFParser } from '#engines/dxf';
import { DXFState } from '#features/dxf-workbench';
import { contextOf } from '#platform/canvas';
import { debounce } from '#platform/scheduling';
import { ensureActiveParser } from '../document/active-drawing';
import { shownSelection } from '../document/selection';
import { StudioState } from '../document/state';
import { canvasElements, canvasSize, measureCanvas } from '../view/canvas';
import { shownViewMode } from '../view/viewport';
import { drawGrid } from './grid';
import { paintHover, paintSelection } from './highlights';
import { Picture, type Subject } from './picture';
import { drawDynamicInput, drawGrips, drawSelectionBox, drawSnapMarker } from './pointer-marks';
import { ScenePicture } from './scene-picture';
import { drawToolPreview } from './tool-preview';
import { drawOrbitGimbal, drawSideBySideFrame } from './view-marks';

/** How long a pan or zoom must pause before a stretched picture is painted again. */
const SETTLE_MS = 120;

const pictures = lazy(() => ({ scene: new ScenePicture(), selection: new Picture(), hover: new Picture() }));
const sharpenSoon = debounce(() => drawFrame(false), SETTLE_MS);

let pendingFrame: number | undefined;
/** Rises with every change of the drawings, their layers or the compare colours. */
let edition = 0;

function viewSubject(): Subject {
  const { yaw, pitch, roll, orbitDrag, visualStyle, auto3DExtrude, auto3DDepth } = StudioState;
  const { background, showLineweights, showDiffBoxes } = StudioState;
  const { width, height } = canvasSize();
  const space = [yaw, pitch, roll, orbitDrag, visualStyle, auto3DExtrude, auto3DDepth];
  const look = [background, showLineweights, showDiffBoxes, DXFState.highlightBoxMils];
  return [shownViewMode(), width, height, ...space, ...look];
}

function contentSubject(drawing: DXFParser): Subject {
  // A compare view looks the same whichever drawing is active.
  const followsActive = shownViewMode() === 'single';
  return [edition, StudioState.activeGrip?.entId, ...(followsActive ? [drawing, drawing._mutationRev] : [])];
}

/** False when a picture could only be stretched. */
function showPictures(ctx: Context2D, drawing: DXFParser, isHurried: boolean): boolean {
  const { scene, selection, hover } = pictures();
  const { activeGrip, cursorWorld, hoveredId } = StudioState;
  const [view, content] = [viewSubject(), contentSubject(drawing)];
  const selected = shownSelection(drawing);
  const subject = [...view, ...content, selected];
  const drag = activeGrip ? [cursorWorld.x, cursorWorld.y] : [];
  return [
    scene.show(ctx, drawing, view, content, isHurried),
    selected.length === 0 ||
      selection.show(ctx, [...subject, ...drag], isHurried, (own) => paintSelection(own, selected)),
    hoveredId === null || hover.show(ctx, [...subject, hoveredId], isHurried, (own) => paintHover(own, drawing)),
  ].every(Boolean);
}

function drawMarks(ctx: Context2D, drawing: DXFParser): void {
  const { dragBox, snapPoint, tempPoints, dynInputEnabled } = StudioState;
  const selection = shownSelection(drawing);
  const lastPoint = tempPoints.at(-1);
  if (shownViewMode() === 'side') drawSideBySideFrame(ctx);
  drawGrips(ctx, selection);
  drawToolPreview(ctx, drawing, selection);
  if (dragBox) drawSelectionBox(ctx, dragBox);
  if (snapPoint) drawSnapMarker(ctx, snapPoint);
  if (lastPoint && dynInputEnabled) drawDynamicInput(ctx, lastPoint, drawing.unitName);
}

function clearedContext(): Context2D {
  const { canvas } = canvasElements();
  const { width, height } = canvasSize();
  const ctx = contextOf(canvas);
  ctx.reset();
  ctx.fillStyle = StudioState.background;
  ctx.fillRect(0, 0, width, height);
  return ctx;
}

/** A hurried frame may patch or stretch a costly picture instead of painting it. */
function drawFrame(isHurried: boolean): void {
  if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame);
  pendingFrame = undefined;
  sharpenSoon.cancel();
  if (!measureCanvas()) return;
  const ctx = clearedContext();
  if (StudioState.gridEnabled) drawGrid(ctx);
  const drawing = ensureActiveParser();
  if (!drawing) return;
  if (StudioState.activeTool === 'orbit' || StudioState.orbitDrag) drawOrbitGimbal(ctx);
  if (!showPictures(ctx, drawing, isHurried)) sharpenSoon();
  drawMarks(ctx, drawing);
}

/** Asks for one frame, however often it is called before that. */
export function requestRender(): void {
  if (StudioState.initialized) pendingFrame ??= requestAnimationFrame(() => drawFrame(true));
}

/** Has the next frame paint the drawings afresh. */
export function discardPictures(): void {
  edition++;
  requestRender();
}

/** Draws everything afresh, now. */
export function renderCanvas(): void {
  edition++;
  drawFrame(false);
}
