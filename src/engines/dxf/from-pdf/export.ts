import { type Box, boxCorners, boxOfPoints, rectToBox } from '#core/geometry';
import { IDENTITY, type Matrix, scaling, sequence, transformBox } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { ACI } from '../model/palettes';
import { DXFWriter } from '../write/builder';
import { annotationText } from './annotation-text';
import { writeDefect, writeMarkup, writeTally } from './compare-marks';
import { pathOperators, textOperators } from './operator-adapter';
import { shownItems, textRuns } from './page-text';
import { traceOutlines } from './paths';
import type { ExportedDefect, ExportedMark, ExportedTally } from './review-records';
import { SheetWriter } from './sheet-writer';
import { type LayerStates, type Sheet, type SourcePage, sheetOf } from './source-page';
import { annotationRect, writeAnnotation } from './studio-marks';

export interface PDFExportOptions {
  unit?: string;
  scale?: number;
  /** The width in pixels of the raster on which markups and badges were placed. */
  imgWidth?: number;
  /** From where the raster shows a place to where the page has it, in points with y down: undoes a turn or nudge. */
  shownToPage?: Matrix;
  /** Marks of other pages are left out. */
  pageNumber?: number;
  diffRegions?: readonly ExportedDefect[];
  scallopedDiffs?: boolean;
  /** Text and geometry under a redaction among these are left out. */
  annotations?: readonly ExportedMark[];
  /** Marks that are not written but whose redactions still hold: for an export without the markups. */
  redactions?: readonly ExportedMark[];
  tallyItems?: readonly ExportedTally[];
  includeText?: boolean;
  /** What lies on a layer that is off is left out. */
  layers?: LayerStates;
  /** Told of damaged content. The export goes on with the marks and whatever could be read before the damage. */
  onUnreadable?: (content: 'text' | 'geometry') => void;
}

function redactedBoxes(marks: readonly ExportedMark[], sheet: Sheet, fromRaster: Matrix): Box[] {
  return marks.flatMap((mark) => {
    if ('t' in mark) {
      return mark.t === 'redact' ? [boxOfPoints(boxCorners(rectToBox(annotationRect(mark, sheet.height))))] : [];
    }
    const corners = mark.pts?.slice(0, 2) ?? [];
    return mark.kind === 'redact' && corners.length === 2 ? [transformBox(fromRaster, boxOfPoints(corners))] : [];
  });
}

async function writePageText(out: SheetWriter, page: SourcePage, sheet: Sheet, layers?: LayerStates): Promise<void> {
  const { items } = await page.getTextContent();
  const operators = await page.getOperatorList();
  const shown = layers ? shownItems(items, textOperators(operators, layers)) : items;
  for (const run of textRuns([...shown, ...annotationText(operators, layers)], sheet))
    out.textRun(run, { layer: 'TEXT', color: ACI.YELLOW });
}

async function writePagePaths(out: SheetWriter, page: SourcePage, sheet: Sheet, layers?: LayerStates): Promise<void> {
  const operators = pathOperators(await page.getOperatorList(), layers);
  for (const { points, closed, isBorder } of traceOutlines(operators, sheet)) {
    out.polyline(points, closed, { layer: isBorder ? 'SHEET_BORDER' : 'GEOMETRY' });
  }
}

/** One PDF page as it is shown, with its review marks, as the text of a layered DXF drawing. */
export async function exportPDFToDXF(page: SourcePage, options: PDFExportOptions = {}): Promise<string> {
  const { pageNumber, imgWidth, shownToPage = IDENTITY, onUnreadable } = options;
  const sheet = sheetOf(page);
  const writer = new DXFWriter({ unit: options.unit, scale: options.scale });
  const rasterToSheet = (pointsPerPixel: number): Matrix =>
    sequence(scaling(pointsPerPixel), shownToPage, [1, 0, 0, -1, 0, sheet.height]);
  const fromRaster = rasterToSheet(imgWidth ? sheet.width / imgWidth : 1);
  const isOnPage = (mark: { page?: number | null }) => !pageNumber || !mark.page || mark.page === pageNumber;
  const marks = (options.annotations ?? []).filter(isOnPage);
  const redacted = redactedBoxes([...marks, ...(options.redactions ?? []).filter(isOnPage)], sheet, fromRaster);
  const out = new SheetWriter(writer, redacted);

  out.rectangle({ x: 0, y: 0, w: sheet.width, h: sheet.height }, { layer: 'SHEET_BORDER', color: ACI.CYAN });
  for (const defect of options.diffRegions ?? []) {
    const toSheet = defect.dpi ? rasterToSheet(POINTS_PER_INCH / defect.dpi) : fromRaster;
    writeDefect(out, defect, toSheet, options.scallopedDiffs !== false);
  }
  for (const mark of marks) {
    if ('t' in mark) writeAnnotation(out, mark, sheet.height);
    else writeMarkup(out, mark, fromRaster);
  }
  for (const item of (options.tallyItems ?? []).filter(isOnPage)) writeTally(out, item, fromRaster);

  if (options.includeText !== false)
    await writePageText(out, page, sheet, options.layers).catch(() => onUnreadable?.('text'));
  await writePagePaths(out, page, sheet, options.layers).catch(() => onUnreadable?.('geometry'));
  return writer.generateString();
}
