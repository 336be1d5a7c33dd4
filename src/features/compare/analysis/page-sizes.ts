import type { Size } from '#core/geometry';
import { MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import { type DiffRegion, type SheetRaster, turnedSize } from '#engines/raster';
import type { PlacedPage, SheetLayout } from './sheet-layout';

/** Printer drivers and scanners are this far apart on one paper size. */
const SAME_SIZE_SHARE = 0.01;

const inMillimetres = ({ width, height }: Size): string =>
  `${[width, height].map((side) => Math.round((side / POINTS_PER_INCH) * MM_PER_INCH)).join(' × ')} mm`;

/** The page of a CAD drawing, or of a picture that states no resolution, is of our own making. */
const hasOwnSize = ({ page: { source }, document: { picture } }: PlacedPage): boolean =>
  source !== undefined && (!picture || picture.dpi !== undefined);

/** Pages are laid on each other at their own scale, so one drawing on two papers differs everywhere. */
export function describeSizeChange({ A, B }: SheetLayout): string | undefined {
  if (!A || !B || B.pose.onto || !hasOwnSize(A) || !hasOwnSize(B)) return undefined;
  // A sheet that went from landscape to portrait differs until the reviewer has turned it back.
  const [a, b] = [A, B].map(({ size, pose }) => turnedSize(size, pose.deg));
  const isLike = (p: number, q: number): boolean => Math.abs(p - q) <= SAME_SIZE_SHARE * Math.max(p, q);
  if (isLike(a.width, b.width) && isLike(a.height, b.height)) return undefined;
  return `The page sizes differ (Rev A ${inMillimetres(a)}, Rev B ${inMillimetres(b)}), and neither is scaled.`;
}

/** What is wrong with a whole page is a difference of its own, which brings the reason for all others into every report. */
export function wholeSheetRegion(note: string, { W, H, dpi }: SheetRaster): DiffRegion {
  const counts = { subBoxes: [], onlyA: 0, onlyB: 0 };
  return { x: 0, y: 0, w: W, h: H, dpi, kind: 'c', ...counts, isWholeSheet: true, note, quoted: [] };
}
