import { boxOfPoints, boxToRect, type Point, rectToBox } from '#core/geometry';
import { type Matrix, transformBox, transformPoint } from '#core/matrix';
import { calc3PointCircle } from '#engines/measure';
import { ACI } from '../model/palettes';
import type { CompareMarkKind, ExportedDefect, ExportedMarkup, ExportedTally } from './review-records';
import { CALLOUT_HEIGHT, LABEL_GAP, LABEL_HEIGHT, MEASUREMENT_INK, markupInk, type SheetWriter } from './sheet-writer';

/** Points. */
const STAMP = { width: 160, height: 36, textLeft: 8, textRise: 12 };
const BADGE_RADIUS = 8;
/** Raster pixels, for a stamp that has no position. */
const STAMP_FALLBACK_POSITION = 50;

const DEFECT_COLORS = new Map<string | undefined, number>([
  ['added', ACI.GREEN],
  ['removed', ACI.RED],
]);

export function writeDefect(out: SheetWriter, defect: ExportedDefect, toSheet: Matrix, scalloped: boolean): void {
  const rect = boxToRect(transformBox(toSheet, rectToBox(defect)));
  const ink = { layer: 'TAVRICK_DIFFS', color: DEFECT_COLORS.get(defect.type) ?? ACI.YELLOW };
  if (scalloped) out.cloud(rect, `#${defect.id ?? ''} ${(defect.type || 'diff').toUpperCase()}`, ink);
  else out.rectangle(rect, ink);
}

export function writeTally(out: SheetWriter, item: ExportedTally, toSheet: Matrix): void {
  const ink = { layer: 'TAVRICK_BOM', color: ACI.ORANGE };
  out.badge(transformPoint(toSheet, item), BADGE_RADIUS, `#${item.number}: ${item.label || 'BOM'}`, ink);
}

function writeMeasurement(out: SheetWriter, points: Point[], closed: boolean, label: string | undefined): void {
  const { x, y } = points[closed ? 0 : Math.floor(points.length / 2)];
  out.polyline(points, closed, MEASUREMENT_INK);
  out.text(label, { x, y: y + LABEL_GAP }, LABEL_HEIGHT, MEASUREMENT_INK);
}

function writeStamp(out: SheetWriter, stamp: ExportedMarkup, toSheet: Matrix): void {
  const corner = { x: stamp.x || STAMP_FALLBACK_POSITION, y: stamp.y || STAMP_FALLBACK_POSITION };
  const { x, y: top } = transformPoint(toSheet, corner);
  const y = top - STAMP.height;
  const ink = markupInk(ACI.GREEN);
  const wording = `${stamp.stampType || 'APPROVED'} (${stamp.docHash ?? ''})`;
  out.rectangle({ x, y, w: STAMP.width, h: STAMP.height }, ink);
  out.text(wording, { x: x + STAMP.textLeft, y: y + STAMP.textRise }, CALLOUT_HEIGHT, ink);
}

/** `points` are on the sheet. */
type MarkWriter = (out: SheetWriter, mark: ExportedMarkup, points: Point[], toSheet: Matrix) => void;

const centreOf = ({ x = 0, y = 0 }: ExportedMarkup, toSheet: Matrix): Point => transformPoint(toSheet, { x, y });

const measurementWriter =
  (closed: boolean): MarkWriter =>
  (out, { label }, points) => {
    if (points.length > Number(closed) + 1) writeMeasurement(out, points, closed, label);
  };

const WRITERS: Readonly<Record<CompareMarkKind, MarkWriter>> = {
  dist: measurementWriter(false),
  poly: measurementWriter(false),
  angle: measurementWriter(false),
  area: measurementWriter(true),
  rad3(out, { label }, points) {
    const { cx: x, cy: y, r, valid } = calc3PointCircle(...points);
    if (!valid) return;
    out.circle({ x, y }, r, MEASUREMENT_INK);
    out.text(label, { x, y: y + LABEL_GAP }, LABEL_HEIGHT, MEASUREMENT_INK);
  },
  cloud(out, { revText }, points) {
    if (points.length > 1) out.cloud(boxToRect(boxOfPoints(points)), revText || 'REV', markupInk(ACI.MAGENTA));
  },
  leader(out, { label }, [from, to]) {
    if (to) out.callout(from, to, label, markupInk(ACI.MAGENTA));
  },
  pen: (out, _mark, points) => out.polyline(points, false, markupInk(ACI.RED)),
  pin: (out, mark, _points, toSheet) => out.pin(centreOf(mark, toSheet), mark.pinNum, mark.label),
  fai(out, mark, _points, toSheet) {
    out.badge(centreOf(mark, toSheet), BADGE_RADIUS, mark.label || `#${mark.charNo ?? 1}`, markupInk(ACI.RED));
  },
  stamp: (out, mark, _points, toSheet) => writeStamp(out, mark, toSheet),
  // What it hides is left out of the page.
  redact: () => undefined,
};

export function writeMarkup(out: SheetWriter, markup: ExportedMarkup, toSheet: Matrix): void {
  const points = (markup.pts ?? []).map((point) => transformPoint(toSheet, point));
  WRITERS[markup.kind](out, markup, points, toSheet);
}
