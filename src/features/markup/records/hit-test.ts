import { boxContains, distance, distanceToSegment, type Point, padBox, polygonContains } from '#core/geometry';
import { badgeCentre, type TallyItem } from '#engines/measure';
import { boundsOf, type CompareAnnotation, DEFAULT_PIN_SIZE, isOnPage, scalePoint, scaleTo } from './annotation';
import { type PosedRaster, redactedAreas } from './redaction';

/** A page as the user sees it. */
export interface MarkupSheet extends PosedRaster {
  page: number;
  /** Screen pixels to one of the raster. */
  zoom: number;
}

/** In screen pixels. */
export const ASSUMED_LINE_WIDTH = 3;
const LINE_SLACK = 4;
/** In marker sizes. */
const PIN_MIDDLE = 0.6;
const MARKER_REACH = 0.75;

function isNearPath(pts: readonly Point[], closed: boolean, point: Point, reach: number): boolean {
  const before = (index: number): Point => pts[index - 1] ?? pts[closed ? pts.length - 1 : 0];
  return pts.some((end, index) => distanceToSegment(point, before(index), end) <= reach);
}

/** `point` and `radius` are in the record's own pixels, and `zoom` is screen pixels to one of those. */
function touches(annotation: CompareAnnotation, point: Point, radius: number, zoom: number): boolean {
  if (annotation.kind === 'stamp') return boxContains(padBox(boundsOf(annotation), radius), point);
  if (annotation.kind === 'pin' || annotation.kind === 'fai') {
    const size = (annotation.size ?? DEFAULT_PIN_SIZE) / zoom;
    const middle = { x: annotation.x, y: annotation.y - (annotation.kind === 'pin' ? PIN_MIDDLE * size : 0) };
    return distance(point, middle) <= Math.max(radius, MARKER_REACH * size);
  }
  const reach = Math.max(radius, ((annotation.lineWidth ?? ASSUMED_LINE_WIDTH) / 2 + LINE_SLACK) / zoom);
  const closed = annotation.kind === 'cloud' || annotation.kind === 'area';
  return boxContains(padBox(boundsOf(annotation), reach), point) && isNearPath(annotation.pts, closed, point, reach);
}

/** Whether a raster point is within `reach` screen pixels of a record of the sheet's page. */
export function hitCompareAnnotation(
  annotation: CompareAnnotation,
  point: Point,
  reach: number,
  sheet: MarkupSheet,
): boolean {
  if (!isOnPage(annotation, sheet.page)) return false;
  if (annotation.kind === 'redact') {
    return redactedAreas(annotation, sheet).some(
      (area) => polygonContains(area, point) || isNearPath(area, true, point, reach / sheet.zoom),
    );
  }
  const scale = scaleTo(annotation, sheet.dpi);
  const zoom = sheet.zoom * scale;
  return touches(annotation, scalePoint(point, 1 / scale), reach / zoom, zoom);
}

/** The nearest badge of the sheet's page within `reach` screen pixels. */
export function badgeNear(
  badges: readonly TallyItem[],
  point: Point,
  reach: number,
  { page, dpi, zoom }: MarkupSheet,
): TallyItem | undefined {
  const distanceTo = (badge: TallyItem): number => distance(badgeCentre(badge, dpi), point);
  return badges
    .filter((badge) => badge.page === page && distanceTo(badge) <= reach / zoom)
    .sort((a, b) => distanceTo(a) - distanceTo(b))[0];
}
