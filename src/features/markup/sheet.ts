import type { Point } from '#core/geometry';
import type { SheetRaster } from '#engines/raster';
import { CMP, compareParams, drawingFit, pagesSharingWith, shownPage, slotPose } from '#features/compare';
import { isOnPage } from './records/annotation';
import { hitCompareAnnotation, type MarkupSheet } from './records/hit-test';
import { type PosedRaster, redactedAreas } from './records/redaction';
import { QV_MEASURE } from './state';

export const shownDpi = (): number => shownPage()?.dpi ?? compareParams.dpi;

export const shownPageNumber = (): number => shownPage()?.n ?? CMP.n;

/** So many screen pixels, in pixels of the raster on screen. */
export const screenToSheet = (pixels: number): number => pixels / CMP.view.k;

const fitsOf = (page: number) => ({ A: drawingFit(page, 'A'), B: drawingFit(page, 'B') });

/** The page on screen keeps the poses it was drawn with until it has been compared again. */
export function posedRaster(page: number, { W, H, dpi }: SheetRaster): PosedRaster {
  const shown = shownPage();
  const layout = shown?.n === page ? shown.layout : null;
  const poses = { A: layout?.A?.pose ?? slotPose('A'), B: layout?.B?.pose ?? slotPose('B', { dpi, page }) };
  return { W, H, dpi, poses, fits: fitsOf(page) };
}

export function shownSheet(page = shownPageNumber()): MarkupSheet {
  return { ...posedRaster(page, shownPage() ?? { W: 0, H: 0, dpi: shownDpi() }), page, zoom: CMP.view.k };
}

const redactionsPlacedOn = (page: number, raster: PosedRaster): Point[][] =>
  QV_MEASURE.annotations.flatMap((annotation) =>
    annotation.kind === 'redact' && isOnPage(annotation, page) ? redactedAreas(annotation, raster) : [],
  );

/** What was redacted of a layer on its own page stays so on the composite page, and the other way round. */
export const sharedRedactionsOn = (page: number, raster: PosedRaster): Point[][] =>
  pagesSharingWith(page).flatMap((other) => redactionsPlacedOn(other, { ...raster, fits: fitsOf(other) }));

/** The quadrilaterals that are blacked out on a page, in pixels of its raster. */
export function redactionsOn(page: number, raster: SheetRaster): Point[][] {
  const posed = posedRaster(page, raster);
  return [...sharedRedactionsOn(page, posed), ...redactionsPlacedOn(page, posed)];
}

/**
 * The topmost record at a raster point, or else within `reach` screen pixels of it, with its place in the list.
 */
export function findCompareAnnotationAt(x: number, y: number, page?: number, reach = 10) {
  const { annotations } = QV_MEASURE;
  const sheet = shownSheet(page);
  const topmostWithin = (pixels: number): number =>
    annotations.findLastIndex((annotation) => hitCompareAnnotation(annotation, { x, y }, pixels, sheet));
  const under = topmostWithin(0);
  const idx = under < 0 ? topmostWithin(reach) : under;
  return idx < 0 ? null : { ann: annotations[idx], idx };
}
