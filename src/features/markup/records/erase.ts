import { boxContains, distance, lerp, type Point, padBox } from '#core/geometry';
import { type AnnotationOf, boundsOf, type CompareAnnotation, isOnPage, scalePoint, scaleTo } from './annotation';
import { ASSUMED_LINE_WIDTH, hitCompareAnnotation, type MarkupSheet } from './hit-test';

export interface Eraser {
  /** On the sheet's raster. */
  centre: Point;
  /** In screen pixels. */
  radius: number;
  /** Cuts pen strokes, where otherwise it takes them whole. */
  cuts: boolean;
}

/** The ends that a cut leaves lie on the eraser's rim, and must not count as touched again. */
const LEAST_CUT = 1e-6;

/** The stretch of a segment inside a circle, as fractions of its length. */
function stretchInCircle(from: Point, to: Point, centre: Point, radius: number): [number, number] | undefined {
  const length = distance(from, to);
  if (length === 0) return distance(from, centre) < radius - LEAST_CUT ? [0, 1] : undefined;
  const nearest = ((centre.x - from.x) * (to.x - from.x) + (centre.y - from.y) * (to.y - from.y)) / length ** 2;
  const half = Math.sqrt(radius ** 2 - distance(lerp(from, to, nearest), centre) ** 2) / length;
  const [enters, leaves] = [Math.max(0, nearest - half), Math.min(1, nearest + half)];
  return (leaves - enters) * length > LEAST_CUT ? [enters, leaves] : undefined;
}

/** What is left of a path outside a circle; nothing when the circle does not touch it. */
function cutPath(pts: readonly Point[], centre: Point, radius: number): Point[][] | undefined {
  if (pts.length === 1) return distance(pts[0], centre) <= radius ? [] : undefined;
  const runs = [[pts[0]]];
  for (let index = 1; index < pts.length; index++) {
    const [from, to] = [pts[index - 1], pts[index]];
    const run = runs[runs.length - 1];
    const inside = stretchInCircle(from, to, centre, radius);
    if (inside) {
      const [enters, leaves] = inside;
      if (enters > 0) run.push(lerp(from, to, enters));
      runs.push(leaves < 1 ? [lerp(from, to, leaves), to] : [to]);
    } else {
      run.push(to);
    }
  }
  return runs.length > 1 ? runs.filter((run) => run.length > 1) : undefined;
}

function cutStroke(stroke: AnnotationOf<'pen'>, eraser: Eraser, sheet: MarkupSheet): CompareAnnotation[] {
  const scale = scaleTo(stroke, sheet.dpi);
  const centre = scalePoint(eraser.centre, 1 / scale);
  const reach = (eraser.radius + (stroke.lineWidth ?? ASSUMED_LINE_WIDTH) / 2) / (sheet.zoom * scale);
  const pieces = boxContains(padBox(boundsOf(stroke), reach), centre) ? cutPath(stroke.pts, centre, reach) : undefined;
  return pieces?.map((pts) => ({ ...stroke, id: crypto.randomUUID(), pts })) ?? [stroke];
}

/** The records after one touch of the eraser; nothing when it touched none. */
export function eraseFrom(
  annotations: readonly CompareAnnotation[],
  eraser: Eraser,
  sheet: MarkupSheet,
): CompareAnnotation[] | undefined {
  const left = annotations.flatMap((annotation) => {
    if (eraser.cuts && annotation.kind === 'pen' && isOnPage(annotation, sheet.page)) {
      return cutStroke(annotation, eraser, sheet);
    }
    return hitCompareAnnotation(annotation, eraser.centre, eraser.radius, sheet) ? [] : [annotation];
  });
  const untouched = left.length === annotations.length && left.every((kept, index) => kept === annotations[index]);
  return untouched ? undefined : left;
}
