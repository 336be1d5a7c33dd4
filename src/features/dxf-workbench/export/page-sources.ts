/** Where a page that is converted to DXF comes from. A source gives the marks of its own document and no others. */

import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { createRegistry } from '#core/events';
import { boxOfPoints } from '#core/geometry';
import { invert, scaling, sequence } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import type { ExportedDefect, ExportedMarkup, PDFExportOptions, SourcePage } from '#engines/dxf';
import { badgeCentre } from '#engines/measure';
import {
  CMP,
  calibrationFactor,
  comparisonSettled,
  drawingFit,
  type PageAnalysis,
  type SlotPreview,
  shownPage,
} from '#features/compare';
import { annotationAt, QV_MEASURE, redactionsOn } from '#features/markup';
import { readableContent } from '#platform/page-text';

export interface PageExportChoices {
  unit: 'mm' | 'mils' | 'in';
  scale: number;
  differences: boolean;
  markups: boolean;
  badges: boolean;
  text: boolean;
}

export interface ExportedPage
  extends Pick<PDFExportOptions, 'imgWidth' | 'shownToPage' | 'diffRegions' | 'annotations' | 'tallyItems' | 'layers'> {
  documentName: string;
  /** From 1. */
  pageNumber: number;
  page: SourcePage;
  /** The true size of what the page shows, over its size on the page: as calibrated, or as a board is fitted. */
  trueScale: number;
  /** Call once the page has been read. */
  release?(): void;
}

/** Asked while Compare holds no PDF. Answers the page on screen, or nothing without a document. */
export const exportedPageSources = createRegistry<() => Promise<ExportedPage | undefined>>();

/** The checklist of the page on screen, where one is kept; it takes the place of the plain differences. */
export const exportedDefectSources = createRegistry<() => readonly ExportedDefect[]>();

/**
 * Asked for a copy of a file in which the comments are drawn that the renderer leaves out. Answers nothing where there
 * are none.
 */
export const copiesWithComments =
  createRegistry<(renderer: PDFDocumentProxy, bytes: Uint8Array) => Promise<PDFDocumentProxy | undefined>>();

function pageWithComments(renderer: PDFDocumentProxy, bytes: Uint8Array, pageNumber: number) {
  let copy: Promise<PDFDocumentProxy | undefined> | undefined;
  return {
    async getPage(): Promise<PDFPageProxy> {
      copy ??= Promise.all(copiesWithComments.all().map((make) => make(renderer, bytes))).then(([made]) => made);
      return ((await copy) ?? renderer).getPage(pageNumber);
    },
    release: (): void => void copy?.then((made) => made?.loadingTask.destroy()),
  };
}

const DEFECT_TYPES = { r: 'removed', a: 'added', c: 'modified' };

function defectsOnScreen(): readonly ExportedDefect[] {
  const checklist = exportedDefectSources.all().at(0);
  if (checklist) return checklist();
  return (CMP.cur?.regions ?? []).map((region, i) => ({ ...region, id: i + 1, type: DEFECT_TYPES[region.kind] }));
}

/** Where the redactions lie on the sheet as it is posed now, which need not be where they were drawn. */
function redactionsOf(sheet: PageAnalysis | SlotPreview): ExportedMarkup[] {
  return redactionsOn(sheet.n, sheet).map((corners) => {
    const { minX, minY, maxX, maxY } = boxOfPoints(corners);
    return {
      kind: 'redact',
      pts: [
        { x: minX, y: minY },
        { x: maxX, y: maxY },
      ],
    };
  });
}

/** The page on screen, of the first of these slots that has it as a PDF page. */
export async function comparePage(slots = SLOTS): Promise<ExportedPage | undefined> {
  await comparisonSettled();
  const sheet = shownPage();
  const isPdf = (slot: Slot) =>
    sheet ? sheet.layout[slot]?.page.source !== undefined : CMP[slot] !== null && !CMP[slot].isNativeDXF;
  const slot = slots.find(isPdf);
  if (!slot) return undefined;
  const placed = sheet?.layout[slot];
  const source = placed?.page.source;
  if (!sheet || !placed || !source) throw new Error(`page ${CMP.n} could not be shown.`);
  const { n, dpi } = sheet;
  const pdf = await source.open();
  const page = await pdf.getPage(source.n);
  const { getPage, release } = pageWithComments(pdf, await source.read(), source.n);
  const markups = QV_MEASURE.annotations.filter(({ kind }) => kind !== 'redact').map((mark) => annotationAt(mark, dpi));
  const boardFit = drawingFit(n, slot);
  return {
    documentName: CMP.names[slot],
    pageNumber: n,
    page: {
      getViewport: (options) => page.getViewport(options),
      getOperatorList: async () => (await getPage()).getOperatorList(),
      getTextContent: async () => readableContent(await getPage()),
    },
    release,
    layers: await pdf.getOptionalContentConfig(),
    trueScale: calibrationFactor() * (boardFit ? POINTS_PER_INCH / Math.abs(boardFit[0]) : 1),
    // The raster itself may be wider than this page, when the other revision's is.
    imgWidth: (placed.size.width * dpi) / POINTS_PER_INCH,
    shownToPage: sequence(scaling(dpi / POINTS_PER_INCH), invert(placed.toSheet)),
    diffRegions: defectsOnScreen(),
    annotations: [...markups, ...redactionsOf(sheet)],
    tallyItems: QV_MEASURE.tally.items.map((item) => ({ ...item, ...badgeCentre(item, dpi) })),
  };
}

export async function pageToExport(): Promise<ExportedPage | undefined> {
  for (const source of [comparePage, ...exportedPageSources.all()]) {
    const page = await source();
    if (page) return page;
  }
  return undefined;
}
