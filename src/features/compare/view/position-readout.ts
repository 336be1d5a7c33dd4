import type { Point } from '#core/geometry';
import { lazy } from '#core/lazy';
import { element } from '#ui/mount';
import { sheetMoved } from '../events';
import { sheetToRaster } from '../sheet/halves';
import { sheetPointOf } from '../sheet/viewport';
import { formatPointFromPx } from '../sheet-scale';
import { shownPage } from '../state';

type PositionText = (point: Point, dpi: number) => string;

let textAt: PositionText = ({ x, y }, dpi) => formatPointFromPx(x, y, dpi);

/** Where on the page's raster the pointer was last seen. */
let lastSeen: { point: Point; dpi: number } | null = null;

/** The footer's `pos`. */
export const positionReadout = lazy(() => element('span', { id: 'pos' }));

/** Lets the measuring tools word the cursor position; the point is on the page's raster. */
export function providePositionText(text: PositionText): void {
  textAt = text;
}

function showPosition(): void {
  positionReadout().textContent = lastSeen && shownPage() ? textAt(lastSeen.point, lastSeen.dpi) : '';
}

export function followPointerIn(viewport: HTMLElement): void {
  viewport.addEventListener('pointermove', (event) => {
    const page = shownPage();
    lastSeen = page ? { point: sheetToRaster(sheetPointOf(event)), dpi: page.dpi } : null;
    showPosition();
  });
  // The text names the zoom, which also changes while the pointer rests.
  sheetMoved.on(showPosition);
}
