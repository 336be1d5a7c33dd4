/** The crosshair and the loupe, drawn in viewport pixels above everything on the sheet. */
import { type Box, boxToRect, type Point, padBox, type Size, TAU } from '#core/geometry';
import {
  CMP,
  getCurtainPct,
  isCurtainActive,
  pageOffsets,
  resizeCanvas,
  screenFilterCss,
  sheetElements,
  shownPage,
  viewportSize,
  viewportToSheet,
} from '#features/compare';
import { contextOf } from '#platform/canvas';
import { cursorOnSheet } from '../pointer/cursor';
import { redactionsOn } from '../sheet';
import { isCursorInViewport, QV_MEASURE } from '../state';
import { paintRedactedAreas } from './markups';

const LOUPE = {
  radius: 92,
  magnification: 4,
  backdrop: '#0a120f',
  reticle: 'rgba(56, 189, 248, 0.7)',
  ring: '#ff4d4d',
};
const CROSSHAIR = { color: 'rgba(255, 77, 77, 0.65)', dash: [5, 4] };

/**
 * The side is twice `half`, with the point in the middle.
 */
const squareAround = ({ x, y }: Point, half: number): Box => padBox({ minX: x, minY: y, maxX: x, maxY: y }, half);

function strokeCross(context: CanvasRenderingContext2D, { x, y }: Point, within: Box, color: string): void {
  context.beginPath();
  context.moveTo(x, within.minY);
  context.lineTo(x, within.maxY);
  context.moveTo(within.minX, y);
  context.lineTo(within.maxX, y);
  context.strokeStyle = color;
  context.lineWidth = 1;
  context.stroke();
}

function paintCrosshair(context: CanvasRenderingContext2D, { width, height }: Size): void {
  context.setLineDash(CROSSHAIR.dash);
  strokeCross(context, QV_MEASURE.cursorScreen, { minX: 0, minY: 0, maxX: width, maxY: height }, CROSSHAIR.color);
  // Without this, the loupe's reticle and ring would be dashed as well.
  context.setLineDash([]);
}

function copyPart(context: CanvasRenderingContext2D, canvas: HTMLCanvasElement, part: Box): void {
  const { x, y, w, h } = boxToRect(part);
  // A part that lies wholly beyond the divider comes out with a negative width and is skipped.
  if (w > 0) context.drawImage(canvas, x, y, w, h, x, y, w, h);
}

/** Under the curtain, Rev A shows left of the divider. */
function copySheet(context: CanvasRenderingContext2D, part: Box): void {
  const { cv, cvA } = sheetElements();
  // The two canvases share one divider in sheet pixels, so a split is made only when they are
  // equally wide.
  const isSplit = isCurtainActive() && cvA.width === cv.width;
  // The curtain is a share of the viewport, not of the sheet: 40% of 1000 pixels is x = 400, which
  // is then turned into a sheet x. With no split, minus infinity leaves nothing for `cvA` and the
  // whole part for `cv`.
  const divider = isSplit ? viewportToSheet({ x: (getCurtainPct() / 100) * viewportSize().width, y: 0 }).x : -Infinity;
  // Smoothing would blur the enlarged pixels into each other.
  context.imageSmoothingEnabled = false;
  context.filter = screenFilterCss();
  copyPart(context, cvA, { ...part, maxX: Math.min(part.maxX, divider) });
  copyPart(context, cv, { ...part, minX: Math.max(part.minX, divider) });
  // The redactions are drawn next on the same context and must not pass through the screen filter.
  context.filter = 'none';
}

function paintMagnifiedSheet(context: CanvasRenderingContext2D, redactions: readonly Point[][]): void {
  const zoom = LOUPE.magnification * CMP.view.k;
  const centre = cursorOnSheet();
  // The lens radius is in viewport pixels, so it shrinks with the zoom: at a view scale of 0.5 the
  // zoom is 2, and 46 sheet pixels show on each side of the centre.
  const visible = squareAround(centre, LOUPE.radius / zoom);
  // Read from the last call to the first: the sheet point goes to the origin, is enlarged there,
  // and lands under the cursor. As the centre follows a snap, the lens shows the snapped feature
  // in its middle.
  context.translate(QV_MEASURE.cursorScreen.x, QV_MEASURE.cursorScreen.y);
  context.scale(zoom, zoom);
  context.translate(-centre.x, -centre.y);
  copySheet(context, visible);
  // Redactions are in page coordinates, so each copy of the page needs them shifted by its own
  // offset. They come after the sheet in order to cover it.
  for (const offset of pageOffsets()) {
    const areas = redactions.map((area) => area.map(({ x, y }) => ({ x: x + offset, y })));
    paintRedactedAreas({ context, zoom }, areas);
  }
}

function paintLoupe(context: CanvasRenderingContext2D, redactions: readonly Point[][]): void {
  const { cursorScreen } = QV_MEASURE;
  const lens = new Path2D();
  lens.arc(cursorScreen.x, cursorScreen.y, LOUPE.radius, 0, TAU);
  // The restore below takes off both the lens clip and the magnification, so the reticle and the
  // ring are drawn in viewport pixels and the ring keeps its full width.
  context.save();
  context.clip(lens);
  context.fillStyle = LOUPE.backdrop;
  context.fill(lens);
  paintMagnifiedSheet(context, redactions);
  context.restore();
  strokeCross(context, cursorScreen, squareAround(cursorScreen, LOUPE.radius), LOUPE.reticle);
  context.strokeStyle = LOUPE.ring;
  context.lineWidth = 3;
  context.stroke(lens);
}

export function renderViewportHUD(): void {
  const { crosshairEnabled, loupeEnabled } = QV_MEASURE;
  const { hud } = sheetElements();
  const size = viewportSize();
  const page = shownPage();
  resizeCanvas(hud, Math.round(size.width * devicePixelRatio), Math.round(size.height * devicePixelRatio));
  const context = contextOf(hud);
  // Clears the last frame before the cursor is checked, so the aids vanish when the pointer leaves
  // the viewport.
  context.reset();
  if (!isCursorInViewport()) return;
  // From here on, drawing is in viewport pixels whatever the density of the screen.
  context.scale(devicePixelRatio, devicePixelRatio);
  if (crosshairEnabled) paintCrosshair(context, size);
  // The loupe comes last, and its backdrop hides the crosshair inside the lens.
  if (loupeEnabled && page) paintLoupe(context, redactionsOn(page.n, page));
}
