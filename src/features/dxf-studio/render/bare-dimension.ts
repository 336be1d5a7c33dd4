import type { Context2D } from '#core/context-2d';
import { clamp, midpoint } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import { fixed } from '#core/numbers';
import type { DimensionEntity } from '#engines/dxf';
import type { Pen } from '#engines/dxf/render/surface';
import { drawLabel, drawShape, labelWidth, MONOSPACE, plate, SANS_SERIF, shifted, tracePath } from './marks';
import { isDarkBackground } from './style';

/** The height is in drawing units, the lift in font sizes, the rest in pixels. */
const LABEL = { height: 2.5, minSize: 11, maxSize: 2048, lift: 0.65, padX: 10, padY: 6 };

function labelOf({ text, x1, y1, x2, y2 }: DimensionEntity): string {
  return text && text !== '<>' ? text : fixed(Math.hypot(x2 - x1, y2 - y1), 2);
}

/** A dimension without a block: two extension lines, a level line at the height of its text, and a boxed label. */
export function drawBareDimension(
  ctx: Context2D,
  dimension: DimensionEntity,
  toCanvas: Matrix,
  scale: number,
  pen: Pen,
): void {
  const { x1, y1, x2, y2, textX, textY } = dimension;
  const anchor = transformPoint(toCanvas, { x: textX, y: textY });
  if (!Number.isFinite(x1 + x2)) {
    drawLabel(ctx, dimension.text, anchor, { font: `600 ${LABEL.minSize}px ${MONOSPACE}`, color: pen.color });
    return;
  }
  const [start, end] = [transformPoint(toCanvas, { x: x1, y: y1 }), transformPoint(toCanvas, { x: x2, y: y2 })];
  const [lineStart, lineEnd] = [start, end].map(({ x }) => ({ x, y: anchor.y }));
  const outline = { stroke: pen.color, width: pen.width };
  drawShape(ctx, outline, () => tracePath(ctx, [start, lineStart, lineEnd, end]));

  const text = labelOf(dimension);
  const size = clamp(LABEL.height * scale, LABEL.minSize, LABEL.maxSize);
  const font = `700 ${size}px ${SANS_SERIF}`;
  const centre = shifted(midpoint(lineStart, lineEnd), 0, -LABEL.lift * size);
  const [width, height] = [labelWidth(ctx, text, font) + LABEL.padX, size + LABEL.padY];
  const fill = isDarkBackground() ? plate(0.92) : 'rgba(255, 255, 255, 0.95)';
  drawShape(ctx, { ...outline, fill }, () => ctx.rect(centre.x - width / 2, centre.y - height / 2, width, height));
  drawLabel(ctx, text, centre, { font, color: pen.color, centred: true });
}
