import type { Box, Size } from '#core/geometry';
import type { Matrix } from '#core/matrix';

/** The page a drawing is shown on, in canvas pixels. As a PDF it measures half as many points. */
export const DXF_PAGE: Size = { width: 2200, height: 1600 };
export const DXF_PAGE_MARGIN = 40;

const FLAT_BOX_SIZE = 100;
const MIN_BOX_SIZE = 0.001;
const MIN_TARGET_SIZE = 10;

export interface PageFit {
  /** From the drawing (y up) to the page (y down). */
  matrix: Matrix;
  /** Page units per drawing unit. */
  scale: number;
  /** The size the box was taken to have, in drawing units. */
  boxWidth: number;
  boxHeight: number;
  /** The page inside its margin. */
  targetWidth: number;
  targetHeight: number;
}

/** The standard margin on a page of any resolution. */
export const marginFor = (pageWidth: number): number => (DXF_PAGE_MARGIN * pageWidth) / DXF_PAGE.width;

/** Centres a box of the drawing on a page. Pictures and difference regions line up because all of them use this. */
export function fitToPage(box: Box, page: Size, margin = marginFor(page.width)): PageFit {
  const boxWidth = Math.max(MIN_BOX_SIZE, box.maxX - box.minX || FLAT_BOX_SIZE);
  const boxHeight = Math.max(MIN_BOX_SIZE, box.maxY - box.minY || FLAT_BOX_SIZE);
  const targetWidth = Math.max(MIN_TARGET_SIZE, page.width - 2 * margin);
  const targetHeight = Math.max(MIN_TARGET_SIZE, page.height - 2 * margin);
  const scale = Math.min(targetWidth / boxWidth, targetHeight / boxHeight);
  const left = margin + (targetWidth - boxWidth * scale) / 2;
  const bottom = margin + (targetHeight - boxHeight * scale) / 2;
  const matrix: Matrix = [scale, 0, 0, -scale, left - box.minX * scale, page.height - bottom + box.minY * scale];
  return { matrix, scale, boxWidth, boxHeight, targetWidth, targetHeight };
}
