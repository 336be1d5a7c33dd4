/** What the reports say of the markups on a sheet. */
import { boxesOverlap, boxOfPoints } from '#core/geometry';
import type { StampType } from '#engines/measure';
import { CMP, pageTitle, REDACTED } from '#features/compare';
import {
  annotationAt,
  boundsOf,
  type CompareAnnotation,
  hasRedactions,
  isOnPage,
  QV_MEASURE,
  redactionsOn,
} from '#features/markup';
import { textOfMarkup } from '../markups/fields';

const markupsOn = (page: number): CompareAnnotation[] =>
  QV_MEASURE.annotations.filter((annotation) => isOnPage(annotation, page));

export const stampsOn = (page: number): StampType[] =>
  markupsOn(page).flatMap((annotation) => (annotation.kind === 'stamp' ? annotation.stampType : []));

/** A callout may lie under what was blacked out later. */
function isCovered(annotation: CompareAnnotation, page: number): boolean {
  const raster = CMP.scans.get(page);
  if (!raster) return hasRedactions();
  const bounds = boundsOf(annotationAt(annotation, raster.dpi));
  return redactionsOn(page, raster).some((corners) => boxesOverlap(boxOfPoints(corners), bounds));
}

function describeMarkup(annotation: CompareAnnotation, page: number): string {
  const [kind, text] = [annotation.kind.toUpperCase(), textOfMarkup(annotation)];
  if (!text) return kind;
  return `${kind}: ${isCovered(annotation, page) ? REDACTED : text}`;
}

/** A line for each, where several say the same for all of them. */
export function describeMarkups(page: number): string[] {
  const counts = new Map<string, number>();
  for (const annotation of markupsOn(page)) {
    const line = `${pageTitle(page)}, ${describeMarkup(annotation, page)}`;
    counts.set(line, (counts.get(line) ?? 0) + 1);
  }
  return [...counts].map(([line, count]) => (count > 1 ? `${line} (${count} times)` : line));
}
