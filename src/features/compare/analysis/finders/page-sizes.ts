import type { Size } from '#core/geometry';
import { MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import { turnedSize } from '#engines/raster';
import type { PlacedPage, SheetLayout } from '../sheet-layout';
import type { Finder } from './finder';
import { wholeSheetRegion } from './rows';

/** Printer drivers and scanners are this far apart on one paper size. */
const SAME_SIZE_SHARE = 0.01;

const inMillimetres = ({ width, height }: Size): string =>
  `${[width, height].map((side) => Math.round((side / POINTS_PER_INCH) * MM_PER_INCH)).join(' × ')} mm`;

/** The page of a CAD drawing, or of a picture that states no resolution, is of our own making. */
const hasOwnSize = ({ page: { source }, document: { picture } }: PlacedPage): boolean =>
  source !== undefined && (!picture || picture.dpi !== undefined);

/** Pages are laid on each other at their own scale, so one drawing on two papers differs everywhere. */
function differingSizes({ A, B }: SheetLayout): [Size, Size] | undefined {
  if (!A || !B || B.pose.onto || !hasOwnSize(A) || !hasOwnSize(B)) return undefined;
  // A sheet that went from landscape to portrait differs until the reviewer has turned it back.
  const [a, b] = [turnedSize(A.size, A.pose.deg), turnedSize(B.size, B.pose.deg)];
  const isLike = (p: number, q: number): boolean => Math.abs(p - q) <= SAME_SIZE_SHARE * Math.max(p, q);
  return isLike(a.width, b.width) && isLike(a.height, b.height) ? undefined : [a, b];
}

export const findSizeChange: Finder = (pair, found) => {
  const sizes = differingSizes(pair.layout)?.map(inMillimetres);
  if (!sizes) return undefined;
  const notice = `The page sizes differ (Rev A ${sizes[0]}, Rev B ${sizes[1]}), and neither is scaled.`;
  return { notice, rows: [{ ...wholeSheetRegion(notice, pair), fingerprint: sizes.sort().join() }, ...found] };
};
