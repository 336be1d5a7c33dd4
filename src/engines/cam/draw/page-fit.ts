import type { Box, Rect, Size } from '#core/geometry';
import { IDENTITY, type Matrix, scaling, sequence, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';

export interface Sheet extends Size {
  margin: number;
}

/** The page of every CAM layer, in points. */
export const CAM_PAGE: Readonly<Sheet> = { width: 1100, height: 800, margin: 36 };

/** A board area fitted into a sheet and centred. */
export interface BoardFit {
  /** In inches. */
  bounds: Box;
  sheet: Sheet;
  /** Sheet units for each inch of board. */
  scale: number;
  /** Where the board area lies on the sheet. */
  area: Rect;
}

/** How one layer is laid on the fitted area: shifted first, then mirrored about the area's middle. */
export interface Placement {
  mirrored?: boolean;
  offsetInches?: { dxIn?: number; dyIn?: number };
}

const SMALLEST_BOARD_INCHES = 0.0001;

export function fitBoard(bounds: Box, sheet: Sheet = CAM_PAGE): BoardFit {
  const width = Math.max(SMALLEST_BOARD_INCHES, bounds.maxX - bounds.minX);
  const height = Math.max(SMALLEST_BOARD_INCHES, bounds.maxY - bounds.minY);
  const scale = Math.min((sheet.width - 2 * sheet.margin) / width, (sheet.height - 2 * sheet.margin) / height);
  const [w, h] = [width * scale, height * scale];
  return { bounds, sheet, scale, area: { x: (sheet.width - w) / 2, y: (sheet.height - h) / 2, w, h } };
}

/** Board inches to the sheet with y up, as in a PDF. */
export function boardToPage({ bounds, scale, area }: BoardFit, { mirrored, offsetInches }: Placement = {}): Matrix {
  return sequence(
    translation(offsetInches?.dxIn ?? 0, offsetInches?.dyIn ?? 0),
    mirrored ? [-1, 0, 0, 1, bounds.minX + bounds.maxX, 0] : IDENTITY,
    translation(-bounds.minX, -bounds.minY),
    scaling(scale),
    translation(area.x, area.y),
  );
}

/** Board inches to the sheet with y down. */
export const boardToCanvas = (fit: BoardFit, placement?: Placement): Matrix =>
  sequence(boardToPage(fit, placement), [1, 0, 0, -1, 0, fit.sheet.height]);

/** Board inches to the pixels of a layer page rendered at `dpi`. */
export const boardToRaster = (fit: BoardFit, dpi: number, placement?: Placement): Matrix =>
  sequence(boardToCanvas(fit, placement), scaling(dpi / POINTS_PER_INCH));
