import type { Context2D } from '#core/context-2d';
import { clamp, toRadians } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import { type DimensionPicture, readingDirection } from '#engines/dxf/geometry/dimension-picture';
import type { Pen } from '#engines/dxf/render/surface';
import { FONT_SIZE } from '#engines/dxf/text/lettering';
import { transformVector } from '../geometry/motion';
import { ORIGIN, polarPoint, signedHeading } from '../geometry/points';
import { drawLabel, drawShape, labelWidth, plate, SANS_SERIF } from './marks';
import { isDarkBackground } from './style';

/** The lift is in font sizes, the rest in pixels. */
const LABEL = { minSize: 11, maxSize: 2048, lift: 0.65, padX: 10, padY: 6 };

/** The boxed label of a dimension without a block. `height` is in pixels; a lower one is raised to stay legible. */
export function drawDimensionLabel(
  ctx: Context2D,
  label: DimensionPicture['label'],
  toCanvas: Matrix,
  height: number,
  pen: Pen,
): void {
  const anchor = transformPoint(toCanvas, label);
  const baseline = transformVector(toCanvas, polarPoint(ORIGIN, 1, label.rotation ?? 0));
  const size = clamp(height * FONT_SIZE, LABEL.minSize, LABEL.maxSize);
  const font = `700 ${size}px ${SANS_SERIF}`;
  const centre = { x: 0, y: -LABEL.lift * size };
  const [w, h] = [labelWidth(ctx, label.text, font) + LABEL.padX, size + LABEL.padY];
  const fill = isDarkBackground() ? plate(0.92) : 'rgba(255, 255, 255, 0.95)';
  ctx.save();
  ctx.translate(anchor.x, anchor.y);
  // The canvas has y down.
  ctx.rotate(-toRadians(readingDirection(-signedHeading(ORIGIN, baseline))));
  drawShape(ctx, { stroke: pen.color, width: pen.width, fill }, () => ctx.rect(-w / 2, centre.y - h / 2, w, h));
  drawLabel(ctx, label.text, centre, { font, color: pen.color, centred: true });
  ctx.restore();
}
