/*
 * Picks the zones that hold for one page, scales them from points to raster pixels, and tests
 * whether a rectangle's centre falls in such an area.
 */
import { type Rect, rectContains } from '#core/geometry';
import { POINTS_PER_INCH } from '#core/numbers';
import type { IgnoreZone } from './model';

/**
 * A zone that names no page holds on every page.
 */
export const zoneAppliesTo = (zone: IgnoreZone, page: number): boolean => (zone.page ?? page) === page;

export function zoneToRaster({ x, y, w, h }: Rect, dpi: number): Rect {
  const scale = dpi / POINTS_PER_INCH;
  return { x: x * scale, y: y * scale, w: w * scale, h: h * scale };
}

/** The ignored areas of a page, in raster pixels. */
export const ignoredAreas = (zones: readonly IgnoreZone[], page: number, dpi: number): Rect[] =>
  zones.filter((zone) => zoneAppliesTo(zone, page)).map((zone) => zoneToRaster(zone, dpi));

/**
 * Overlap is not enough: the midpoint itself has to lie inside.
 */
export const isCentredIn = (areas: readonly Rect[], { x, y, w, h }: Rect): boolean =>
  areas.some((area) => rectContains(area, { x: x + w / 2, y: y + h / 2 }));
