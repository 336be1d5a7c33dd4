import { type Box, clamp, type Rect, wholePixels } from '#core/geometry';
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

/** One page pair as it is drawn, before it is compared. */
export interface DrawnPair extends SheetRaster, Pick<ComparedPixels, 'A' | 'B' | 'background'> {
  n: number;
  layout: SheetLayout;
  /** Where each side shows scans and photographs, in pixels. */
  imageAreas: Record<Slot, readonly Rect[]>;
}

/** One page pair with its pixels. */
export interface PageAnalysis extends PageResult, ComparedPixels, DrawnPair {
  words: WordChanges;
  isNativeDXF: boolean;
  /** What each side's picture lacks. */
  omissions: Record<Slot, string | null>;
  hiddenLayers: Record<Slot, HiddenLayers>;
}

/** A page of the only loaded slot. */
export interface SlotPreview extends SheetRaster {
  slot: Slot;
  n: number;
  image: RasterImage;
  problem: string | null;
  layout: SheetLayout;
}

const LEAST_SIDE_PX = 12;

/** What cannot be shown may have no size, or lie beyond the sheet; its row still needs a box that can be found. */
export function rectOnSheet(box: Box, { W, H }: SheetRaster): Rect {
  const minX = clamp(box.minX, 0, W - LEAST_SIDE_PX);
  const minY = clamp(box.minY, 0, H - LEAST_SIDE_PX);
  const [maxX, maxY] = [clamp(box.maxX, minX + LEAST_SIDE_PX, W), clamp(box.maxY, minY + LEAST_SIDE_PX, H)];
  return wholePixels({ minX, minY, maxX, maxY });
}

const CANNOT_BE_SHOWN = 'It cannot be shown: check it in a PDF viewer.';

/** What a row says whose box holds nothing to see. */
export const unshown = (change: string): Pick<DiffRegion, 'note' | 'isUnshown'> => ({
  note: `${change}. ${CANNOT_BE_SHOWN}`,
  isUnshown: true,
});

export function describeUnshown(regions: readonly DiffRegion[]): string {
  const count = regions.filter(({ isUnshown }) => isUnshown).length;
  return count > 0 ? `${counted(count, 'change')} cannot be shown: see the notes.` : '';
}
