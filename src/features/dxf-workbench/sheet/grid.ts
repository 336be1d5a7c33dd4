import { isLightBackground, marginFor, pageGrid } from '#engines/dxf';
import { hasNativeDXF, type OverlayFrame } from '#features/compare';
import { DXFState } from '../state/state';

/** The grid lies over the sheet: on the rasters it would count as ink, and differ as soon as a side is nudged. */
export function paintGrid(context: CanvasRenderingContext2D, { W, H, offsets, target, zoom }: OverlayFrame): void {
  if (target !== 'screen' || !DXFState.showGrid || !hasNativeDXF()) return;
  const { lines, color, width } = pageGrid(
    { width: W, height: H },
    marginFor(W),
    isLightBackground(DXFState.background),
  );
  context.strokeStyle = color;
  context.lineWidth = width / zoom;
  context.beginPath();
  for (const offset of offsets) {
    for (const {
      points: [[x1, y1], [x2, y2]],
    } of lines) {
      context.moveTo(offset + x1, y1);
      context.lineTo(offset + x2, y2);
    }
  }
  context.stroke();
}
