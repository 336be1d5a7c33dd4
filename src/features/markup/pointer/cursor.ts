import { createEvent } from '#core/events';
import type { Point } from '#core/geometry';
import type { Slot } from '#core/slots';
import { CMP, sheetToRaster, viewportPointOf, viewportSize, viewportToSheet } from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { isCursorInViewport, OUTSIDE_VIEWPORT, QV_MEASURE, type ToolName } from '../state';
import { slotsInSight, snapIndex } from './snap';

export const cursorMoved = createEvent();

/** The sheet x at which the copy of the page under the cursor begins; side by side there are two. */
let copyOffset = 0;
let copyIsHeld = false;

/** A circle is taken where its line is clicked: the next corner or centre lies on another line, and would change its size. */
const FREE_TOOLS: readonly (ToolName | null)[] = ['eraser', 'rad3'];

function snapsNow(): boolean {
  const { osnapEnabled, activeTool } = QV_MEASURE;
  return osnapEnabled && !FREE_TOOLS.includes(activeTool) && (activeTool !== null || FiducialAligner.active);
}

/** PDFs and images have no corners that are known. */
export const hasNothingToSnapTo = (): boolean => snapsNow() && snapIndex(copyOffset > 0).features.length === 0;

/** Puts the cursor at a point of the viewport, and answers the raster point that a tool takes there. */
export function moveCursorTo(onScreen: Point): Point {
  const onSheet = viewportToSheet(onScreen);
  if (!copyIsHeld) copyOffset = onSheet.x - sheetToRaster(onSheet).x;
  const free = { x: onSheet.x - copyOffset, y: onSheet.y };
  QV_MEASURE.currentSnap = snapsNow() ? snapIndex(copyOffset > 0).snap(free.x, free.y, CMP.view.k) : null;
  const { x, y } = QV_MEASURE.currentSnap ?? free;
  QV_MEASURE.cursorScreen = onScreen;
  QV_MEASURE.cursorImg = { x, y };
  cursorMoved.emit();
  return QV_MEASURE.cursorImg;
}

export const getImgCoords = (event: MouseEvent): Point => moveCursorTo(viewportPointOf(event));

/** A drag stays on the copy of the page where it began, or a stroke would jump at the seam. */
export function holdPageCopy(held: boolean): void {
  copyIsHeld = held;
}

/** The revisions that can be seen there. */
export const slotsAtCursor = (): readonly Slot[] => slotsInSight(copyOffset > 0);

/** The cursor on the copy of the page that it is over, in sheet pixels. */
export const cursorOnSheet = (): Point => ({ x: QV_MEASURE.cursorImg.x + copyOffset, y: QV_MEASURE.cursorImg.y });

export function leaveViewport(): void {
  QV_MEASURE.cursorScreen = OUTSIDE_VIEWPORT;
  QV_MEASURE.currentSnap = null;
  cursorMoved.emit();
}

/** So that an aid switched on from the ribbon shows at once. */
export function ensureHudCursorPosition(): void {
  const { width, height } = viewportSize();
  if (!isCursorInViewport()) moveCursorTo({ x: Math.round(width / 2), y: Math.round(height / 2) });
}
