import type { Context2D } from '#core/context-2d';
import { createRegistry } from '#core/events';
import { type Box, boxesOverlap, emptyBox, includeBox, isEmptyBox, padBox, type Rect, rectToBox } from '#core/geometry';
import { contextOf, releaseCanvas } from '#platform/canvas';
import { oncePerFrame } from '#platform/scheduling';
import { centredOn, centreOf } from '../annotations/geometry';
import { isBeingEdited } from '../annotations/identity';
import { isOnShownLayer, recordsAt, screenPixels } from '../annotations/page-records';
import { measureScale } from '../annotations/scale';
import type { Ann, Shape } from '../annotations/types';
import { currentDocument } from '../document/state';
import { pointerState, styleFields, toolState } from '../tools/state';
import { overlayCanvas, pageCanvas, screenCanvas } from '../view/page-layers';
import { paintCommentMarkers } from './comment-markers';
import { paintCoveredMarks } from './covered-marks';
import { type OverlayView, paintEraserRing, paintSelectionFrame, paintTableHint } from './overlay-marks';
import { paintBounds, paintShape } from './paint-shape';
import type { Surroundings } from './painter';

/** Marks on the page's own text (hover box, ordered selection, find hits): over the records, under the comments. */
export const overlayLayers = createRegistry<(view: OverlayView) => void>();

/** Screen pixels around a change that its selection frame, handles and smoothed edges may reach. */
const FRINGE_PX = 8;

/** The things that move with the pointer. Shapes are values, so a changed one is another object. */
interface Scene {
  readonly shapes: readonly Shape[];
  readonly eraser: Rect | undefined;
}

let painted: Scene = { shapes: [], eraser: undefined };
/** Of the shapes in `painted`; labels change with the scale and the fonts, so a whole repaint starts afresh. */
let knownBounds = new WeakMap<Shape, Box>();

const ENDLESS_PAGE = { width: Infinity, height: Infinity };

const surroundings = (): Surroundings => ({ scale: measureScale(), page: currentDocument().vp ?? ENDLESS_PAGE });

function boundsOf(shape: Shape): Box {
  const bounds = knownBounds.get(shape) ?? rectToBox(paintBounds(shape, surroundings()));
  knownBounds.set(shape, bounds);
  return bounds;
}

const isShown = (ann: Ann): boolean => !isBeingEdited(ann) && isOnShownLayer(ann);

function currentScene(): Scene {
  const { tmp, tool } = toolState();
  const { eraserCur } = pointerState;
  const diameter = 2 * screenPixels(styleFields.size);
  return {
    shapes: [...recordsAt().filter(isShown), ...(tmp ? [tmp] : [])],
    eraser: tool === 'eraser' && eraserCur ? centredOn(eraserCur, diameter, diameter) : undefined,
  };
}

function paintSelection(view: OverlayView): void {
  const { sel } = currentDocument();
  if (!sel || isBeingEdited(sel)) return;
  paintSelectionFrame(view, sel);
  if (sel.t === 'image' && sel.tableSpec) paintTableHint(view, sel);
}

function paintEraser(view: OverlayView): void {
  const { eraser } = painted;
  if (eraser) paintEraserRing(view, centreOf(eraser), eraser.w / 2);
}

/** Repaints `area` of the page, in points; all of it without one. */
function repaint(scene: Scene, area?: Box): void {
  const { vp } = currentDocument();
  const canvas = overlayCanvas();
  if (!vp || canvas.width === 0) return;
  const context = contextOf(canvas);
  const zoom = canvas.width / vp.width;
  painted = scene;
  context.save();
  if (area) {
    const [left, top] = [Math.floor(area.minX * zoom), Math.floor(area.minY * zoom)];
    context.beginPath();
    context.rect(left, top, Math.ceil(area.maxX * zoom) - left, Math.ceil(area.maxY * zoom) - top);
    context.clip();
  }
  context.clearRect(0, 0, canvas.width, canvas.height);
  const reach = area && padBox(area, screenPixels(FRINGE_PX));
  for (const shape of scene.shapes) {
    if (!reach || boxesOverlap(boundsOf(shape), reach)) paintShape(context, shape, zoom, surroundings());
  }
  context.scale(zoom, zoom);
  for (const paintLayer of [
    paintCoveredMarks,
    paintEraser,
    ...overlayLayers.all(),
    paintCommentMarkers,
    paintSelection,
  ]) {
    context.save();
    paintLayer({ context, px: screenPixels(1) });
    context.restore();
  }
  context.restore();
}

/** Redraws the whole overlay now. */
export function overlay(): void {
  const canvas = overlayCanvas();
  const { width, height } = screenCanvas().width > 0 ? screenCanvas() : pageCanvas();
  if (!currentDocument().vp) releaseCanvas(canvas);
  else if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  knownBounds = new WeakMap();
  repaint(currentScene());
}

export const scheduleOverlay = oncePerFrame(overlay);

function changedArea(before: Scene, after: Scene): Box {
  const area = emptyBox();
  for (const [scene, other] of [
    [before, after],
    [after, before],
  ]) {
    const unchanged = new Set(other.shapes);
    for (const shape of scene.shapes) if (!unchanged.has(shape)) includeBox(area, boundsOf(shape));
    if (scene.eraser) includeBox(area, rectToBox(scene.eraser));
  }
  return area;
}

/**
 * For a gesture that changes only shapes or the eraser's ring: redraws just what moved, on the next frame.
 * The canvas has tens of millions of pixels, too many to clear for every step of the pointer.
 */
export const scheduleChangedShapes = oncePerFrame(() => {
  const { sel } = currentDocument();
  const scene = currentScene();
  const area = changedArea(painted, scene);
  const marksStandOff = sel && (!isShown(sel) || (sel.t === 'image' && sel.tableSpec));
  if (marksStandOff) repaint(scene);
  else if (!isEmptyBox(area)) repaint(scene, padBox(area, screenPixels(FRINGE_PX)));
});

/** Draws one record onto any canvas, `zoom` pixels per point, with the measuring scale of the document on screen. */
export const drawAnn = (context: Context2D, shape: Shape, zoom: number): void =>
  paintShape(context, shape, zoom, surroundings());
