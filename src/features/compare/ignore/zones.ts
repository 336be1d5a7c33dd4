import { groupBy } from '#core/collections';
import type { Point, Rect } from '#core/geometry';
import { scaleRect } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { type IgnoreZone, transformRect, zoneToRaster } from '#engines/raster';
import { onPresentFit, onSwappedSheet, onTurnedSheet } from '../drawing-fit';
import { documentsChanged, pictureResized, type SheetTurn, scaleChanged, sheetsTurned, slotsSwapped } from '../events';
import { CMP, ignoreZonesOn, pageCount, shownPage } from '../state';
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

const liesLike = (a: Rect, b: Rect): boolean =>
  (['x', 'y', 'w', 'h'] as const).every((side) => Math.abs(a[side] - b[side]) < 0.01);

/**
 * Turned about their own centres, pages of unlike sizes have a zone for all of them in unlike places. Then it becomes
 * one zone of that id for each page, until they all lie alike again.
 */
function turnedZone(zones: readonly IgnoreZone[], turn: SheetTurn): IgnoreZone[] {
  const pages = Array.from({ length: pageCount() }, (_, index) => index + 1);
  const onPages = zones.flatMap((zone) => (zone.page ? zone : pages.map((page) => ({ ...zone, page }))));
  const turned = onPages.map((zone) => onTurnedSheet(turn)(zone, movedZone));
  const isForAll = (!zones[0].page || zones.length > 1) && turned.length === pages.length;
  return isForAll && turned.every((zone) => liesLike(zone, turned[0])) ? [{ ...turned[0], page: null }] : turned;
}

export const zonesOnTurnedSheet = (zones: readonly IgnoreZone[], turn: SheetTurn): IgnoreZone[] =>
  [...groupBy(zones, ({ id }) => id).values()].flatMap((same) => turnedZone(same, turn));

export function keepZonesOnDrawings(): void {
  const followRefit = (): void => {
    CMP.ignore = zonesOnPresentFit(CMP.ignore);
  };
  documentsChanged.on(followRefit);
  scaleChanged.on(followRefit);
  pictureResized.on(({ growth }) => {
    CMP.ignore = CMP.ignore.map((zone) => ({ ...zone, ...scaleRect(zone, growth) }));
  });
  slotsSwapped.on(() => {
    CMP.ignore = zonesOnSwappedSheet(CMP.ignore);
  });
  sheetsTurned.on((turn) => {
    CMP.ignore = zonesOnTurnedSheet(CMP.ignore, turn);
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
