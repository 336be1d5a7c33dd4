import type { Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import type {
  ComparedPixels,
  DiffOptions,
  DiffRegion,
  PixelDiff,
  RasterImage,
  SheetRaster,
  WordChanges,
} from '#engines/raster';
import type { HiddenLayers } from '../slots/document';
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
  /** For the status line: what explains a list that does not seem to fit the sheet. */
  notice?: string;
}

/** One page pair as it is drawn, before it is compared. */
export interface DrawnPair extends SheetRaster, Pick<ComparedPixels, 'A' | 'B' | 'background'> {
  n: number;
  layout: SheetLayout;
  /** Where each side shows scans and photographs, in pixels. */
  imageAreas: Record<Slot, readonly Rect[]>;
  /** What each side's picture lacks. */
  omissions: Record<Slot, string | null>;
  hiddenLayers: Record<Slot, HiddenLayers>;
}

/** The same after the pixel pass. */
export interface ComparedPair extends DrawnPair, PixelDiff {
  options: DiffOptions;
  /** What closer settings find, where the user's are too coarse to be trusted alone. */
  foundCloser?: readonly DiffRegion[];
}

/** All that is known of the page on screen. */
export interface PageAnalysis extends PageResult, ComparedPair {
  words: WordChanges;
}

/** A page of the only loaded slot. */
export interface SlotPreview extends SheetRaster {
  slot: Slot;
  n: number;
  image: RasterImage;
  problem: string | null;
  layout: SheetLayout;
}
