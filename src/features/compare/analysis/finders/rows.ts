/** Rows that tell of more than the pixels in their box. */
import { type Box, clamp, type Rect, wholePixels } from '#core/geometry';
import { counted } from '#core/text';
import type { DiffRegion, SheetRaster } from '#engines/raster';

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

/** What is wrong with a whole page is a difference of its own, which brings the reason for all others into every report. */
export function wholeSheetRegion(note: string, { W, H, dpi }: SheetRaster): DiffRegion {
  const counts = { subBoxes: [], onlyA: 0, onlyB: 0 };
  return { x: 0, y: 0, w: W, h: H, dpi, kind: 'c', ...counts, isWholeSheet: true, note, quoted: [] };
}
