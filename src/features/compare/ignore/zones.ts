import type { Point, Rect } from '#core/geometry';
import { scaleRect } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { type IgnoreZone, transformRect, zoneToRaster } from '#engines/raster';
import { onPresentFit, onSwappedSheet } from '../drawing-fit';
import { documentsChanged, scaleChanged, slotsSwapped } from '../events';
import { CMP, ignoreZonesOn, shownPage } from '../state';
import { type Grip, gripAt } from './zone-geometry';

const HANDLE_REACH_PX = 7;

/** What the marker layer shows of the editing in progress. */
export const zoneEditing: { selectedId: IgnoreZone['id'] | null; draft: Rect | null } = {
  selectedId: null,
  draft: null,
};

export const zoneInPoints = (rect: Rect, dpi: number): Rect => scaleRect(rect, POINTS_PER_INCH / dpi);

const movedZone = (zone: IgnoreZone, move: Matrix): IgnoreZone => ({ ...zone, ...transformRect(move, zone) });

/** Left where it was on the sheet, a zone would hide another part of a drawing that is fitted anew. */
export const zonesOnPresentFit = (zones: readonly IgnoreZone[]): IgnoreZone[] =>
  zones.map((zone) => onPresentFit(zone, movedZone));

export const zonesOnSwappedSheet = (zones: readonly IgnoreZone[]): IgnoreZone[] =>
  zones.map((zone) => onSwappedSheet(zone, movedZone));

export function keepZonesOnDrawings(): void {
  const followRefit = (): void => {
    CMP.ignore = zonesOnPresentFit(CMP.ignore);
  };
  documentsChanged.on(followRefit);
  scaleChanged.on(followRefit);
  slotsSwapped.on(() => {
    CMP.ignore = zonesOnSwappedSheet(CMP.ignore);
  });
}

/** The topmost zone at a point of the page on screen, and where it was caught. */
export function zoneAt(point: Point): { zone: IgnoreZone; grip: Grip } | null {
  const page = shownPage();
  if (!page) return null;
  for (const zone of ignoreZonesOn(page.n).reverse()) {
    const grip = gripAt(zoneToRaster(zone, page.dpi), point, HANDLE_REACH_PX / CMP.view.k);
    if (grip) return { zone, grip };
  }
  return null;
}
