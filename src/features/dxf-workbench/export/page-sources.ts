/** Where a page that is converted to DXF comes from. A source gives the marks of its own document and no others. */
import { createRegistry } from '#core/events';
import { POINTS_PER_INCH } from '#core/numbers';
import type { ExportedDefect, PDFExportOptions, SourcePage } from '#engines/dxf';
import { KIND_LABELS } from '#engines/raster';
import { CMP, shownPage } from '#features/compare';
import { SLOTS } from '../state/state';

export interface PageExportChoices {
  unit: 'mm' | 'mils' | 'in';
  scale: number;
  differences: boolean;
  markups: boolean;
  badges: boolean;
  text: boolean;
}

export interface ExportedPage
  extends Pick<PDFExportOptions, 'imgWidth' | 'diffRegions' | 'annotations' | 'tallyItems'> {
  documentName: string;
  /** From 1. */
  pageNumber: number;
  page: SourcePage;
}

/** Asked while Compare holds no PDF. Answers the page on screen, or nothing without a document. */
export const exportedPageSources = createRegistry<() => Promise<ExportedPage | undefined>>();

/** The checklist of the page on screen, where one is kept; it takes the place of the plain differences. */
export const exportedDefectSources = createRegistry<() => readonly ExportedDefect[]>();

function defectsOnScreen(): readonly ExportedDefect[] {
  const checklist = exportedDefectSources.all().at(0);
  if (checklist) return checklist();
  return (CMP.cur?.regions ?? []).map((region, i) => ({ ...region, id: i + 1, type: KIND_LABELS[region.kind] }));
}

async function comparePage(): Promise<ExportedPage | undefined> {
  const pageNumber = CMP.n;
  const slot = SLOTS.find((candidate) => (CMP[candidate]?.pdf?.numPages ?? 0) >= pageNumber);
  const page = slot && (await CMP[slot]?.pdf?.getPage(pageNumber));
  if (!slot || !page) return undefined;
  // The raster itself may be wider than this page, when the other revision's is.
  const dpi = shownPage()?.dpi;
  const imgWidth = dpi && (page.getViewport({ scale: 1 }).width * dpi) / POINTS_PER_INCH;
  return { documentName: CMP.names[slot], pageNumber, page, imgWidth, diffRegions: defectsOnScreen() };
}

export async function pageToExport(): Promise<ExportedPage | undefined> {
  for (const source of [comparePage, ...exportedPageSources.all()]) {
    const page = await source();
    if (page) return page;
  }
  return undefined;
}
