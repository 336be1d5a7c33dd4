/*
 * Puts together what lies over the drawing: the grid, the redactions and placed markups, then the
 * tally badges and the work in progress. Each pass runs once for every visible copy of the page,
 * clipped to that copy and shifted so that painters can use page coordinates. Placed markups may
 * go through a cached layer while a tool is active on screen. A report leaves out the grid and the
 * unfinished work.
 */
import { type Point, rectToBox } from '#core/geometry';
import { transformBox, translation } from '#core/matrix';
import { usableZoom } from '#engines/measure';
import { type OverlayFrame, shownPage } from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { paintSnapMarker } from '../pointer/snap';
import { type CompareAnnotation, isOnPage } from '../records/annotation';
import { posedRaster, sharedRedactionsOn, shownSheet } from '../sheet';
import { isCursorInViewport, QV_MEASURE } from '../state';
import { TOOLS } from '../tools/table';
import { paintAnnotation } from './annotation';
import { type Brush, fill, setBoldFont, stroke, traceCircle, tracePath } from './brush';
import { paintGrid } from './grid';
import { paintRedactedAreas } from './markups';
import { paintThroughLayer, releaseLayer } from './placed-layer';

/** From this many markups on, copying a picture of them is quicker than drawing them for every move of a tool. */
const LAYERED_FROM = 100;

const PICK = { radius: 10, cross: 14, tagRight: 13, tagAbove: 8, colors: { A: '#ef4444', B: '#22c55e' } };
const LEAST_ERASER_RADIUS = 4;
const ERASER_DASH = [4, 3];

/** Runs `paint` in raster pixels, once for each copy of the page: side by side there are two. */
function onEachCopy(context: CanvasRenderingContext2D, frame: OverlayFrame, paint: (brush: Brush) => void): void {
  const { offsets, visible, W, H, keepClear = [] } = frame;
  const sheet = rectToBox({ x: 0, y: 0, w: W, h: H });
  for (const [index, offset] of offsets.entries()) {
    // Brings the visible box into this copy's own coordinates, where the page begins at x = 0.
    const own = transformBox(translation(-offset, 0), visible);
    // Only the sides that face another copy are cut, so markups may still reach past the outer
    // edges of the sheet. With W = 1000, offsets 0 and 1040 and a view from 700 to 1500, the first
    // copy gets 700 to 1000 and the second 0 to 460.
    if (index > 0) own.minX = Math.max(own.minX, 0);
    if (index < offsets.length - 1) own.maxX = Math.min(own.maxX, W);
    // A copy out of view is skipped before the save, which keeps saves and restores in pairs.
    if (own.minX >= own.maxX) continue;
    context.save();
    context.translate(offset, 0);
    context.beginPath();
    context.rect(own.minX, own.minY, own.maxX - own.minX, own.maxY - own.minY);
    context.clip();
    paint({ context, zoom: usableZoom(frame.zoom), visible: own, sheet, keepClear });
    context.restore();
  }
}

function paintPlaced(context: CanvasRenderingContext2D, frame: OverlayFrame): void {
  const raster = posedRaster(frame.page, frame);
  const records = QV_MEASURE.annotations.filter((record) => isOnPage(record, frame.page));
  // Redactions go straight to the context before the markups, so markups show on top of them, and
  // they are not part of the cached layer.
  onEachCopy(context, frame, (brush) => paintRedactedAreas(brush, sharedRedactionsOn(frame.page, raster)));
  const paint = (target: CanvasRenderingContext2D): void =>
    onEachCopy(target, frame, (brush) => {
      for (const record of records) paintAnnotation(brush, record, raster);
    });
  // The layer pays off while a tool makes the same markups appear again and again. In all other
  // cases it is given back and the records are drawn directly.
  if (frame.target === 'screen' && QV_MEASURE.activeTool && records.length >= LAYERED_FROM) {
    // The raster and the offsets are compared by their text, but the records by identity. An edit
    // must therefore put a new object in the list, or the old picture stays.
    paintThroughLayer(context, [JSON.stringify([raster, frame.offsets]), ...records], paint);
  } else {
    releaseLayer();
    paint(context);
  }
}

function paintPick(brush: Brush, { x, y }: Point, tag: string, color: string): void {
  const { context, zoom } = brush;
  const arm = PICK.cross / zoom;
  traceCircle(brush, { x, y }, PICK.radius);
  stroke(brush, color, 2);
  // One pass for the horizontal arm and one for the vertical, each reaching 14 screen pixels to
  // both sides and so past the ring of 10.
  for (const [across, down] of [
    [arm, 0],
    [0, arm],
  ]) {
    tracePath(brush, [
      { x: x - across, y: y - down },
      { x: x + across, y: y + down },
    ]);
    stroke(brush, color, 2);
  }
  setBoldFont(brush, 12);
  context.fillStyle = color;
  context.fillText(tag, x + PICK.tagRight / zoom, y - PICK.tagAbove / zoom);
}

function paintFiducialPicks(brush: Brush): void {
  for (const slot of ['A', 'B'] as const) {
    for (const [index, point] of FiducialAligner[`points${slot}`].entries()) {
      // Tags count from one within each slot: A1, A2, B1.
      paintPick(brush, point, `${slot}${index + 1}`, PICK.colors[slot]);
    }
  }
}

function paintEraserRing(brush: Brush): void {
  // The eraser's radius is in screen pixels, and the ring never gets smaller than 4.
  traceCircle(brush, QV_MEASURE.cursorImg, Math.max(LEAST_ERASER_RADIUS, QV_MEASURE.eraserRadius));
  fill(brush, 'rgba(239, 68, 68, 0.14)');
  // Dash lengths are measured in the context's raster pixels, so they are divided by the zoom to
  // look alike at any scale.
  brush.context.setLineDash(ERASER_DASH.map((length) => length / brush.zoom));
  stroke(brush, '#ef4444', 1.6);
}

function paintWorkInProgress(brush: Brush): void {
  const { activeTool, points, cursorImg, osnapEnabled, currentSnap } = QV_MEASURE;
  if (FiducialAligner.active) paintFiducialPicks(brush);
  if (activeTool === 'eraser' && isCursorInViewport()) paintEraserRing(brush);
  // The cursor stands in for the point still to come. There is no preview before the first point,
  // or for a tool that offers none.
  const preview = activeTool && points.length > 0 && TOOLS[activeTool].preview?.([...points, cursorImg]);
  if (preview) paintAnnotation(brush, preview, shownSheet());
  if (osnapEnabled && currentSnap?.type) paintSnapMarker(brush.context, currentSnap, brush.zoom);
}

export function paintMarkupOverlay(context: CanvasRenderingContext2D, frame: OverlayFrame): void {
  const showsAids = frame.target !== 'report';
  if (showsAids && QV_MEASURE.gridEnabled) onEachCopy(context, frame, (brush) => paintGrid(brush, frame));
  paintPlaced(context, frame);
  // Comes after the placed markups so that badges and previews stay on top.
  onEachCopy(context, frame, (brush) => {
    QV_MEASURE.tally.drawBadges(context, frame.page, brush.zoom, frame.dpi);
    // Pending points belong to the page on screen, so a frame of another page must not show them.
    if (showsAids && frame.page === shownPage()?.n) paintWorkInProgress(brush);
  });
}

/** Draws one record in pixels of the raster on screen, as it looks at zoom `k`. */
export function renderSingleAnnotation(context: CanvasRenderingContext2D, record: CompareAnnotation, k = 1): void {
  const { width, height } = context.canvas;
  // The inverse transform takes the corners of the canvas back to raster pixels, which gives the
  // part that can be seen.
  const { a, b, c, d, e, f } = context.getTransform().inverse();
  const visible = transformBox([a, b, c, d, e, f], { minX: 0, minY: 0, maxX: width, maxY: height });
  const shown = shownSheet();
  const sheet = rectToBox({ x: 0, y: 0, w: shown.W, h: shown.H });
  context.save();
  paintAnnotation({ context, zoom: usableZoom(k), visible, sheet, keepClear: [] }, record, shown);
  context.restore();
}
