import type { Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import type { ComparedPixels, DiffRegion, RasterImage, SheetRaster, WordChanges } from '#engines/raster';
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

/** One page pair with its pixels. */
export interface PageAnalysis extends PageResult, ComparedPixels {
  words: WordChanges;
  isNativeDXF: boolean;
  layout: SheetLayout;
  /** What each side's picture lacks. */
  omissions: Record<Slot, string | null>;
  hiddenLayers: Record<Slot, HiddenLayers>;
  /** Where each side shows scans and photographs, in pixels. */
  imageAreas: Record<Slot, readonly Rect[]>;
}

/** A page of the only loaded slot. */
export interface SlotPreview extends SheetRaster {
  slot: Slot;
  n: number;
  image: RasterImage;
  problem: string | null;
  layout: SheetLayout;
}

const CANNOT_BE_SHOWN = 'It cannot be shown: check it in a PDF viewer.';

/** The note of a row whose box holds nothing to see. */
export const cannotBeShown = (change: string): string => `${change}. ${CANNOT_BE_SHOWN}`;

export function describeUnshown(regions: readonly DiffRegion[]): string {
  const count = regions.filter(({ note }) => note?.endsWith(CANNOT_BE_SHOWN)).length;
  return count > 0 ? `${counted(count, 'change')} of annotations or layers cannot be shown: see the notes.` : '';
}
