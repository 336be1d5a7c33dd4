import type { Size } from '#core/geometry';
import { MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import type { DiffRegion, SheetRaster } from '#engines/raster';
import type { SheetLayout } from './sheet-layout';

/** Printer drivers and scanners are this far apart on one paper size. */
const SAME_SIZE_SHARE = 0.01;

const sidesOf = ({ width, height }: Size): number[] => [Math.min(width, height), Math.max(width, height)];

const inMillimetres = ({ width, height }: Size): string =>
  `${[width, height].map((side) => Math.round((side / POINTS_PER_INCH) * MM_PER_INCH)).join(' × ')} mm`;

/** Pages are laid on each other at their own scale, so one drawing on two papers differs everywhere. */
export function describeSizeChange({ A, B }: SheetLayout): string | undefined {
  // The page of a CAD drawing or an image is of our own making.
  if (!A || !B || [A, B].some(({ document }) => !document.pdf || document.isImage)) return undefined;
  const [a, b] = [sidesOf(A.size), sidesOf(B.size)];
  if (a.every((side, i) => Math.abs(side - b[i]) <= SAME_SIZE_SHARE * Math.max(side, b[i]))) return undefined;
  return `The page sizes differ (Rev A ${inMillimetres(A.size)}, Rev B ${inMillimetres(B.size)}), and neither is scaled.`;
}

/** Another paper is a difference of its own, which brings the reason for all the others into every report. */
export function sizeChangeRegion(note: string, { W, H, dpi }: SheetRaster): DiffRegion {
  return { x: 0, y: 0, w: W, h: H, dpi, kind: 'c', subBoxes: [], onlyA: 0, onlyB: 0, note, quoted: [] };
}
