import { boxOfPoints, boxToRect, type Point, rectToBox } from '#core/geometry';
import { type Matrix, transformBox, transformPoint } from '#core/matrix';
import { ACI } from '../model/palettes';
import type { ExportedDefect, ExportedMarkup, ExportedTally } from './review-records';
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

export function writeMarkup(out: SheetWriter, markup: ExportedMarkup, toSheet: Matrix): void {
  const { kind, label } = markup;
  const points = (markup.pts ?? []).map((point) => transformPoint(toSheet, point));
  if (kind === 'pin') out.pin(transformPoint(toSheet, { x: markup.x ?? 0, y: markup.y ?? 0 }), markup.pinNum, label);
  if (kind === 'stamp') writeStamp(out, markup, toSheet);
  if (points.length < 2) return;

  if (kind === 'dist' || kind === 'poly') writeMeasurement(out, points, false, label);
  if (kind === 'area' && points.length > 2) writeMeasurement(out, points, true, label);
  if (kind === 'cloud') out.cloud(boxToRect(boxOfPoints(points)), markup.revText || 'REV', markupInk(ACI.MAGENTA));
  if (kind === 'leader') out.callout(points[0], points[1], label, markupInk(ACI.MAGENTA));
  if (kind === 'pen') out.polyline(points, false, markupInk(ACI.RED));
}
