import type { Point } from '#core/geometry';
import { element, lazy } from '#ui/mount';
import { sheetToRaster } from '../sheet/halves';
import { sheetPointOf } from '../sheet/viewport';
import { formatPointFromPx } from '../sheet-scale';
import { shownPage } from '../state';

type PositionText = (point: Point, dpi: number) => string;

let textAt: PositionText = ({ x, y }, dpi) => formatPointFromPx(x, y, dpi);

/** The footer's `pos`. */
export const positionReadout = lazy(() => element('span', { id: 'pos' }));

/** Lets the measuring tools word the cursor position; the point is on the page's raster. */
export function providePositionText(text: PositionText): void {
  textAt = text;
}

export function showPosition(event: PointerEvent): void {
  const page = shownPage();
  positionReadout().textContent = page ? textAt(sheetToRaster(sheetPointOf(event)), page.dpi) : '';
}
