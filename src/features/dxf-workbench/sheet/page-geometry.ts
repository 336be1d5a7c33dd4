import { type Box, boxCorners, boxOfPoints, normalizeDegrees, type Size } from '#core/geometry';
import { type Matrix, rotation, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { DXF_PAGE, fitToPage, type PageFit } from '#engines/dxf';
import type { SlotViewport } from '#features/compare';

/** In points. */
export const SHEET_SIZE: Size = { width: DXF_PAGE.width / 2, height: DXF_PAGE.height / 2 };

/** Between the page's own space, where y points up, and the sheet as it is seen. It is its own inverse. */
export const FLIP_SHEET: Matrix = [1, 0, 0, -1, 0, SHEET_SIZE.height];

export interface ViewportRequest {
  scale?: number;
  rotation?: number;
  /** Shift the page on the canvas, in canvas pixels. */
  offsetX?: number;
  offsetY?: number;
}

export interface SheetViewport extends SlotViewport, Required<ViewportRequest> {
  transform: Matrix;
}

/** From drawing coordinates to points of the sheet. */
export const fitToSheet = (frame: Box): PageFit => fitToPage(frame, SHEET_SIZE);

export function sheetViewport(request: ViewportRequest = {}): SheetViewport {
  const { scale = 1, offsetX = 0, offsetY = 0 } = request;
  const degrees = normalizeDegrees(request.rotation ?? 0);
  const turned = sequence(FLIP_SHEET, scaling(scale), rotation(degrees));
  const corners = boxCorners({ minX: 0, minY: 0, maxX: SHEET_SIZE.width, maxY: SHEET_SIZE.height });
  const { minX, minY, maxX, maxY } = boxOfPoints(corners.map((corner) => transformPoint(turned, corner)));
  const transform = sequence(turned, translation(offsetX - minX, offsetY - minY));
  return { scale, rotation: degrees, offsetX, offsetY, width: maxX - minX, height: maxY - minY, transform };
}
