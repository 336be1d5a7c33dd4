/*
 * Draws outlines, circles, fills and text on a 2D canvas context. Strokes are not painted at once:
 * `joinBatch` gathers them into one open path until the pen changes, the batch is full or
 * something filled comes next, and `takeUp` then paints them and switches the context to the new
 * pen. The surface remembers which pen the context holds, so other code must not change the
 * context's style between calls. `finish` paints what is left.
 */
import type { Context2D } from '#core/context-2d';
import { type Point, TAU } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { canvasFont } from '../text/fonts';
import { FONT_SIZE } from '../text/lettering';
import {
  type DashKind,
  firstBaselineDrop,
  type Outline,
  type Pen,
  type Surface,
  stretchOf,
  type TextBlock,
} from './surface';

/** As much of a 2D context as drawing needs. */
export type DrawingContext = Pick<Context2D, 'moveTo' | 'lineTo' | 'arc' | 'rect' | 'closePath'> &
  Pick<Context2D, 'beginPath' | 'stroke' | 'fill' | 'fillRect' | 'fillText' | 'save' | 'restore' | 'transform'> &
  Pick<Context2D, 'strokeStyle' | 'fillStyle' | 'globalAlpha' | 'lineWidth' | 'lineCap' | 'lineJoin' | 'setLineDash'> &
  Pick<Context2D, 'font' | 'textAlign' | 'textBaseline'> & {
    measureText(text: string): Pick<TextMetrics, 'width' | 'actualBoundingBoxAscent'>;
  };

/** A canvas on the page or an offscreen one. */
export interface DrawingCanvas {
  width: number;
  height: number;
  getContext(kind: '2d'): DrawingContext | null;
}

/**
 * Each kind has one shared array, because pens are compared by the identity of their dashes.
 */
const DASHES: Record<DashKind, number[]> = {
  solid: [],
  dashed: [6, 4],
  centre: [12, 3.5, 2.5, 3.5],
  dotted: [2.5, 3.5],
};
const TEXT_WEIGHT = 500;
/** Pixels. Browsers limit the size of a font, so larger text is set at this size and magnified. */
const MAX_FONT_SIZE = 1000;
/** The cost of anti-aliasing one path grows faster than its length, so a batch is kept short. */
const MAX_BATCH_POINTS = 128;
/** A longer outline is stroked in pieces, where neither dashes nor overlaps would show it. */
const MAX_PATH_POINTS = 1000;

const dashesOf = (pen: Pen): number[] => pen.pattern ?? DASHES[pen.dash];

/**
 * Two patterns with equal numbers in different arrays count as different pens. That costs an extra
 * path but does not change the picture.
 */
const isSamePen = (a: Pen, b: Pen): boolean =>
  a.color === b.color && a.width === b.width && dashesOf(a) === dashesOf(b) && a.opacity === b.opacity;

/** Consecutive strokes of one pen go out as one path; call `finish` after the last. */
export class CanvasSurface implements Surface {
  /**
   * The pen whose style the context now holds, or undefined when nothing may be assumed about it.
   */
  private pen?: Pen;
  /**
   * Points in the open path that are not painted yet; 0 means that no path is open.
   */
  private batchPoints = 0;
  /** In font sizes. */
  private capitalHeight?: number;

  /**
   * Cap and join are set only here. Resizing a canvas resets its context, so a surface has to be
   * made after the resize.
   */
  constructor(private readonly ctx: DrawingContext) {
    ctx.lineCap = 'round';
    ctx.lineJoin = 'round';
  }

  /**
   * Points are transformed here and not by the context, so that the matrix does not scale line
   * width and dashes, and outlines with different matrices can share a path.
   */
  stroke({ points, closed }: Outline, matrix: Matrix, pen: Pen): void {
    if (points.length > MAX_PATH_POINTS && pen.opacity === 1 && dashesOf(pen).length === 0) {
      // The pieces are drawn open, so a closed outline needs its first point again at the end.
      const whole = closed ? [...points, points[0]] : points;
      // Steps by 999 while taking 1000, so neighbouring pieces share a point and leave no gap:
      // 2500 points give 0 to 999, 999 to 1998 and 1998 to 2499. No piece is long enough to be
      // split again.
      for (let from = 0; from < whole.length - 1; from += MAX_PATH_POINTS - 1)
        this.stroke({ points: whole.slice(from, from + MAX_PATH_POINTS), closed: false }, matrix, pen);
      return;
    }
    const { ctx } = this;
    const [a, b, c, d, e, f] = matrix;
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
    // Counted as a full batch, so a circle is stroked apart from its neighbours.
    this.joinBatch(pen, MAX_BATCH_POINTS);
    this.ctx.moveTo(x + radius, y);
    this.ctx.arc(x, y, radius, 0, TAU);
  }

  disc({ x, y }: Point, radius: number, pen: Pen): void {
    // Waiting strokes must be painted before `beginPath` discards them. This also keeps them
    // beneath the disc.
    this.takeUp(pen);
    this.ctx.beginPath();
    this.ctx.arc(x, y, radius, 0, TAU);
    this.ctx.fill();
  }

  fill(rings: readonly (readonly Point[])[], pen: Pen): void {
    const { ctx } = this;
    this.takeUp(pen);
    ctx.beginPath();
    for (const ring of rings) {
      for (const [i, { x, y }] of ring.entries())
        if (i === 0) ctx.moveTo(x, y);
        else ctx.lineTo(x, y);
      ctx.closePath();
    }
    // With the even-odd rule a ring inside another cuts a hole, whichever way either of them runs.
    ctx.fill('evenodd');
  }

  text(block: TextBlock, pen: Pen): void {
    const { ctx } = this;
    const { lines, height, lineStep } = block;
    const [a, b, c, d, e, f] = block.frame;
    // Has to come before `save`. Otherwise `restore` would take the colour back while `this.pen`
    // still claims it is set.
    this.takeUp(pen);
    ctx.save();
    // The block's height is that of a capital letter, not the font size. With capitals of 0.7, a
    // height of 1400 needs size 2000, which is set at 1000 and magnified by 2.
    const size = height / this.measureCapital();
    const magnification = Math.max(1, size / MAX_FONT_SIZE);
    ctx.font = canvasFont(TEXT_WEIGHT, size / magnification);
    ctx.textAlign = block.hMode;
    ctx.textBaseline = 'alphabetic';
    // Relies on the font set above. The measured width is that of the reduced font, so it is
    // magnified before the first line is compared with the block.
    const along = magnification * stretchOf(block, () => ctx.measureText(lines[0]).width * magnification);
    // Glyphs are set with y down.
    ctx.transform(a * along, b * along, -c * magnification, -d * magnification, e, f);
    const drop = firstBaselineDrop(block);
    // The transform magnifies distances too, so they are divided first: at a magnification of 2, a
    // line step of 3000 is passed as 1500.
    for (const [index, line] of lines.entries()) ctx.fillText(line, 0, (drop + index * lineStep) / magnification);
    ctx.restore();
  }

  /**
   * Without this call the last batch is never painted. Forgetting the pen makes the next drawing
   * set its whole style again.
   */
  finish(): void {
    this.strokeBatch();
    this.ctx.setLineDash([]);
    this.ctx.globalAlpha = 1;
    this.pen = undefined;
  }

  /** Which font of the stack the system has is not known beforehand. */
  private measureCapital(): number {
    if (!this.capitalHeight) {
      this.ctx.font = canvasFont(TEXT_WEIGHT, MAX_FONT_SIZE);
      // Measured once at a large size for precision, then kept for the life of the surface. If the
      // browser reports 0 or no ascent, `FONT_SIZE` supplies the ratio. The context's font is
      // changed on the way, so callers set their own afterwards.
      this.capitalHeight = this.ctx.measureText('H').actualBoundingBoxAscent / MAX_FONT_SIZE || 1 / FONT_SIZE;
    }
    return this.capitalHeight;
  }

  private joinBatch(pen: Pen, points: number): void {
    // With 100 points waiting, 28 more still fit and 40 more start a new path. An outline above
    // the limit is not cut here but gets a path to itself.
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
    // Comes first, because `stroke` uses the style at the moment it is called: waiting lines would
    // otherwise take on the new pen's colour and width.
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
