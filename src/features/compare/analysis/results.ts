import type { Slot } from '#core/slots';
import type { ComparedPixels, DiffRegion, RasterImage, SheetRaster, WordChanges } from '#engines/raster';
import type { SheetLayout } from './sheet-layout';

/** What is remembered of every compared page; small enough to keep for a whole document. */
export interface PageResult extends SheetRaster {
  n: number;
  /** What it was computed from: the key of its job. It holds for as long as the page's present job has that key. */
  basis: string;
  regions: DiffRegion[];
  /** The side that has this page, when the other has not. */
  onlyIn: Slot | null;
  /** Why the page could not be compared whole. Such a page never counts as free of differences. */
  problem: string | null;
}

/** One page pair with its pixels. */
export interface PageAnalysis extends PageResult, ComparedPixels {
  words: WordChanges;
  isNativeDXF: boolean;
  layout: SheetLayout;
  /** What each side's picture lacks. */
  omissions: Record<Slot, string | null>;
}

/** A page of the only loaded slot. */
export interface SlotPreview extends SheetRaster {
  slot: Slot;
  n: number;
  image: RasterImage;
  problem: string | null;
  layout: SheetLayout;
}
