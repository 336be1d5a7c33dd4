import { type Box, boxCentre, clamp, type Point } from '#core/geometry';
import { ensureActiveParser } from '../document/active-drawing';
import { statusChanged } from '../document/events';
import { StudioState } from '../document/state';
import { canvasSize, measureCanvas } from './canvas';
import { BLANK_SHEET, get3DPivot, paneWidth, screenToWorld, shownBounds, shownViewMode } from './viewport';

const ZOOM = { min: 1e-6, max: 1e6 };
/** Pixels, but for the share of the canvas's shorter side. */
const MARGIN = { max: 54, share: 0.08 };
const MIN_ROOM = 80;
const MIN_EXTENT = 1e-4;

let fittedView: string | undefined;

const currentPanAndZoom = (): string => [StudioState.panX, StudioState.panY, StudioState.zoom].join();

function pin(world: Point, position: Point): void {
  StudioState.panX = position.x - world.x * StudioState.zoom;
  StudioState.panY = canvasSize().height - position.y - world.y * StudioState.zoom;
  statusChanged.emit();
}

const paneCentre = (): Point => ({ x: paneWidth() / 2, y: canvasSize().height / 2 });

/** Keeps what is shown at a canvas position in place; without one, the middle. */
export function zoomBy(factor: number, position = paneCentre()): void {
  const isInRightHalf = shownViewMode() === 'side' && position.x >= paneWidth();
  const anchor = isInRightHalf ? { x: position.x - paneWidth(), y: position.y } : position;
  const world = screenToWorld(anchor.x, anchor.y);
  StudioState.zoom = clamp(StudioState.zoom * factor, ZOOM.min, ZOOM.max);
  pin(world, anchor);
}

export function center3DPivotInViewport(): void {
  measureCanvas();
  pin(get3DPivot(), paneCentre());
}

/** Along an axis without extent, as much as a blank sheet is shown. */
const withExtent = ({ minX, minY, maxX, maxY }: Box): Box => ({
  minX,
  minY,
  maxX: maxX > minX ? maxX : minX + BLANK_SHEET.width,
  maxY: maxY > minY ? maxY : minY + BLANK_SHEET.height,
});

function fittingZoom(box: Box): number {
  const { width, height } = canvasSize();
  const margin = Math.min(MARGIN.max, Math.floor(Math.min(width, height) * MARGIN.share));
  const fit = (pixels: number, extent: number): number =>
    Math.max(MIN_ROOM, pixels - 2 * margin) / Math.max(MIN_EXTENT, extent);
  return clamp(Math.min(fit(paneWidth(), box.maxX - box.minX), fit(height, box.maxY - box.minY)), ZOOM.min, ZOOM.max);
}

export function zoomExtents(): void {
  const drawing = ensureActiveParser();
  // Switching a layer on or off leaves the bounds as they were.
  drawing?.recomputeBoundsAndCounts({ keepBoxes: true });
  const bounds = shownBounds();
  if (!bounds) return;
  // A canvas that is not on screen has no size to fit to, so the fit is made again when it is.
  StudioState._needsZoomExtents = !measureCanvas();
  const box = withExtent(bounds);
  StudioState.zoom = fittingZoom(box);
  StudioState.baseFitZoom = StudioState.zoom;
  StudioState._fittedParserRef = drawing;
  pin(boxCentre(box), paneCentre());
  fittedView = currentPanAndZoom();
}

/** A drawing that has been neither panned nor zoomed since it was fitted stays fitted when its pane changes size. */
export function keepFitted(): void {
  if (fittedView === currentPanAndZoom()) zoomExtents();
}
