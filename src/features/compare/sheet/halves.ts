import type { Point } from '#core/geometry';
import { paneOffsets, shownToRaster } from '#engines/raster';
import { CMP } from '../state';

/** The sheet x of each copy of the page: two in side-by-side mode, else one. */
export const pageOffsets = (): number[] => (CMP.cur ? paneOffsets(CMP.mode, CMP.cur.W) : [0]);

/** The point of the page's raster under a point of the sheet, whichever half it lies in. */
export const sheetToRaster = (point: Point): Point => (CMP.cur ? shownToRaster(CMP.mode, CMP.cur.W, point) : point);
