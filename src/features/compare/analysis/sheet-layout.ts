import { sameBytes } from '#core/bytes';
import type { Size } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import type { RasterCeiling } from '#engines/raster';
import { fitRaster, pageToSheet, type SheetRaster, type SlotPose, turnedSize } from '#engines/raster';
import { nudgeAt } from '../alignment/pose';
import type { CompareSlotDocument, LayerView, SlotPage } from '../slots/document';

/** Where one slot's page lies on the raster. */
export interface PlacedPage {
  document: CompareSlotDocument;
  page: SlotPage;
  /** In points, as the page's own viewer shows it. */
  size: Size;
  pose: SlotPose;
  /** From those points to raster pixels. */
  toSheet: Matrix;
  /** Its images are drawn to a fraction of a pixel, as they must be on both sides for a nudge to lay them on each other. */
  hasExactImages: boolean;
  /** When it is not to be drawn with the layers that the screen shows. */
  layers?: LayerView;
}

/** The raster of a page pair. A side that lacks the page has no place on it. */
export interface SheetLayout extends SheetRaster, Record<Slot, PlacedPage | null> {}

/** The side that has a page, when the other has not. */
export const loneSide = (layout: SheetLayout): Slot | undefined => SLOTS.find((slot) => !layout[otherSlot(slot)]);

export async function showsOneFileTwice({ A, B }: SheetLayout): Promise<boolean> {
  const [a, b] = [await A?.page.source?.read(), await B?.page.source?.read()];
  return a !== undefined && b !== undefined && sameBytes(a, b);
}

/** Scans have small digits in strokes of two pixels at this resolution. On a coarser raster they cannot be told from grain. */
const LEAST_DPI_OF_SCANS = 300;

export interface LayoutRequest {
  n: number;
  dpi: number;
  ceiling: RasterCeiling;
  documents: Record<Slot, CompareSlotDocument | null>;
  poses: Record<Slot, SlotPose>;
  /** Of the raster whose pixels the poses are in. */
  posesDpi: number;
}

async function measurePage(
  slot: Slot,
  { n, documents, poses }: LayoutRequest,
): Promise<Omit<PlacedPage, 'toSheet'> | null> {
  const document = documents[slot];
  if (!document || n > document.numPages) return null;
  const page = await document.getPage(n);
  const { width, height } = page.getViewport({ scale: 1 });
  const hasExactImages = poses.B.dx !== 0 || poses.B.dy !== 0 || poses.B.onto !== undefined;
  return { document, page, size: { width, height }, pose: poses[slot], hasExactImages };
}

export async function layOutSheet(request: LayoutRequest): Promise<SheetLayout> {
  const pages = await Promise.all([measurePage('A', request), measurePage('B', request)]);
  const sizes = pages.flatMap((page) => (page ? turnedSize(page.size, page.pose.deg) : []));
  const dpi = request.poses.B.onto ? Math.max(request.dpi, LEAST_DPI_OF_SCANS) : request.dpi;
  const raster = fitRaster(sizes, dpi, request.ceiling);
  const [A, B] = pages.map((page) => {
    if (!page) return null;
    const pose = { ...page.pose, ...nudgeAt(raster.dpi, { ...page.pose, nudgeDpi: request.posesDpi }) };
    return { ...page, pose, toSheet: pageToSheet(page.size, pose, raster) };
  });
  return { ...raster, A, B };
}
