import type { Context2D } from '#core/context-2d';
import { type Point, TAU } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { canvasFont } from '../text/fonts';
import { type DashKind, firstBaselineDrop, type Outline, type Pen, type Surface, type TextBlock } from './surface';

/** As much of a 2D context as drawing needs. */
export type DrawingContext = Pick<Context2D, 'moveTo' | 'lineTo' | 'arc' | 'rect' | 'closePath'> &
  Pick<Context2D, 'beginPath' | 'stroke' | 'fill' | 'fillRect' | 'fillText' | 'save' | 'restore' | 'transform'> &
  Pick<Context2D, 'strokeStyle' | 'fillStyle' | 'globalAlpha' | 'lineWidth' | 'lineCap' | 'lineJoin' | 'setLineDash'> &
  Pick<Context2D, 'font' | 'textAlign' | 'textBaseline'> & { measureText(text: string): { width: number } };

/** A canvas on the page or an offscreen one. */
export interface DrawingCanvas {
  width: number;
  height: number;
  getContext(kind: '2d'): DrawingContext | null;
}

const DASHES: Record<DashKind, number[]> = {
  solid: [],
  dashed: [6, 4],
  centre: [12, 3.5, 2.5, 3.5],
  dotted: [2.5, 3.5],
};
const TEXT_WEIGHT = 500;
const TOP_ASCENT = 0.88;
/** The cost of anti-aliasing one path grows faster than its length, so a batch is kept short. */
const MAX_BATCH_POINTS = 128;

const dashesOf = (pen: Pen): number[] => pen.pattern ?? DASHES[pen.dash];

const isSamePen = (a: Pen, b: Pen): boolean =>
  a.color === b.color && a.width === b.width && dashesOf(a) === dashesOf(b) && a.opacity === b.opacity;

/** Consecutive strokes of one pen go out as one path; call `finish` after the last. */
export class CanvasSurface implements Surface {
  private pen?: Pen;
  private batchPoints = 0;

  constructor(private readonly ctx: DrawingContext) {
    ctx.lineCap = 'round';
    ctx.lineJoin = 'round';
  }

  stroke({ points, closed }: Outline, [a, b, c, d, e, f]: Matrix, pen: Pen): void {
    const { ctx } = this;
    this.joinBatch(pen, points.length);
    for (let i = 0; i < points.length; i++) {
      const x = points[i][0];
      const y = points[i][1];
      if (i === 0) ctx.moveTo(a * x + c * y + e, b * x + d * y + f);
      else ctx.lineTo(a * x + c * y + e, b * x + d * y + f);
    }
    if (closed) ctx.closePath();
  }

  circle({ x, y }: Point, radius: number, pen: Pen): void {
    this.joinBatch(pen, MAX_BATCH_POINTS);
    this.ctx.moveTo(x + radius, y);
    this.ctx.arc(x, y, radius, 0, TAU);
  }

  disc({ x, y }: Point, radius: number, pen: Pen): void {
    this.takeUp(pen);
    this.ctx.beginPath();
    this.ctx.arc(x, y, radius, 0, TAU);
    this.ctx.fill();
  }

  fill(polygon: readonly Point[], pen: Pen): void {
    const { ctx } = this;
    this.takeUp(pen);
    ctx.beginPath();
    for (const { x, y } of polygon) ctx.lineTo(x, y);
    ctx.closePath();
    ctx.fill();
  }

  text(block: TextBlock, pen: Pen): void {
    const { ctx } = this;
    const { lines, size, fitWidth } = block;
    const [a, b, c, d, e, f] = block.frame;
    this.takeUp(pen);
    ctx.save();
    ctx.font = canvasFont(TEXT_WEIGHT, size);
    ctx.textAlign = block.hMode;
    ctx.textBaseline = 'alphabetic';
    const naturalWidth = lines.length === 1 && fitWidth > 0 ? ctx.measureText(lines[0]).width : 0;
    const stretch = naturalWidth > 1 ? Math.min(block.widthFactor, fitWidth / naturalWidth) : block.widthFactor;
    // Glyphs are set with y down.
    ctx.transform(a * stretch, b * stretch, -c, -d, e, f);
    const lineStep = size * block.lineSpacing;
    const drop = firstBaselineDrop(block, lineStep, TOP_ASCENT);
    for (const [index, line] of lines.entries()) ctx.fillText(line, 0, drop + index * lineStep);
    ctx.restore();
  }

  finish(): void {
    this.strokeBatch();
    this.ctx.setLineDash([]);
    this.ctx.globalAlpha = 1;
    this.pen = undefined;
  }

  private joinBatch(pen: Pen, points: number): void {
    if (!this.pen || !isSamePen(this.pen, pen) || this.batchPoints + points > MAX_BATCH_POINTS) this.takeUp(pen);
    if (this.batchPoints === 0) this.ctx.beginPath();
    this.batchPoints += points;
  }

  private strokeBatch(): void {
    if (this.batchPoints > 0) this.ctx.stroke();
    this.batchPoints = 0;
  }

  private takeUp(pen: Pen): void {
    const { ctx } = this;
    this.strokeBatch();
    if (pen.color !== this.pen?.color) {
      ctx.strokeStyle = pen.color;
      ctx.fillStyle = pen.color;
    }
    if (!this.pen || dashesOf(pen) !== dashesOf(this.pen)) ctx.setLineDash(dashesOf(pen));
    ctx.lineWidth = pen.width;
    ctx.globalAlpha = pen.opacity;
    this.pen = pen;
  }
}
