import { boxCentre, boxCorners, type Point, padBox, TAU } from '#core/geometry';
import { about, type Matrix, multiply, scaling, transformPoint } from '#core/matrix';
import type { DrawCommand } from '../formats/gerber/types';
import { type Arc, arcOf, pointOnCircle } from '../geometry/arc';
import type { InFileUnits } from '../geometry/bounds';
import type { Shape, ShapePart } from '../geometry/shape';

export type RenderMode = 'fill' | 'outline' | 'skeleton';

/** Where outlines go: a canvas context, or a PDF content stream. */
export interface PathSink {
  moveTo(x: number, y: number): void;
  lineTo(x: number, y: number): void;
  bezierCurveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void;
  closePath(): void;
}

/** A quarter turn in one curve strays by 0.03 % of the radius: unseen on a pad, but not on a round board. */
const PAD_CURVE_SWEEP = TAU / 4;
const TRACK_CURVE_SWEEP = TAU / 8;
const ROUNDING_NOISE = 1e-9;

/** Traces board geometry into a sink through a matrix, which may mirror. */
export class Pen {
  /** Sink units for each unit of the geometry. */
  readonly scale: number;

  constructor(
    private readonly sink: PathSink,
    readonly matrix: Matrix,
  ) {
    this.scale = Math.abs(matrix[0]);
  }

  static forFile(sink: PathSink, fromInches: Matrix, file: InFileUnits): Pen {
    return new Pen(sink, multiply(fromInches, scaling(file.toInches(1))));
  }

  /**
   * For a shape about the sink's origin. A side that would come out thinner than `leastSize` is stretched to it, so
   * that no pad vanishes from a large board.
   */
  forFlash(sink: PathSink, { box }: Shape, leastSize: number): Pen {
    const [a, b, c, d] = this.matrix;
    const stretch = (size: number): number => Math.max(1, leastSize / (size * this.scale));
    const visible = about(boxCentre(box), scaling(stretch(box.maxX - box.minX), stretch(box.maxY - box.minY)));
    return new Pen(sink, multiply([a, b, c, d, 0, 0], visible));
  }

  place(point: Point): Point {
    return transformPoint(this.matrix, point);
  }

  line({ x1, y1, x2, y2 }: Pick<DrawCommand, 'x1' | 'y1' | 'x2' | 'y2'>): void {
    this.moveTo({ x: x1, y: y1 });
    this.lineTo({ x: x2, y: y2 });
  }

  centreLine(draw: DrawCommand): void {
    const arc = arcOf(draw);
    if (!arc) {
      this.line(draw);
      return;
    }
    this.moveTo(arc.from);
    this.curve(arc, TRACK_CURVE_SWEEP);
  }

  polygon(points: readonly Point[]): void {
    this.moveTo(points[0]);
    for (let index = 1; index < points.length; index++) this.lineTo(points[index]);
    this.sink.closePath();
  }

  part({ points, radius }: ShapePart): void {
    if (radius === 0) {
      this.polygon(points);
      return;
    }
    const outward = (from: Point, to: Point): number => Math.atan2(from.x - to.x, to.y - from.y);
    points.forEach((centre, index) => {
      const startAngle = outward(points[(index + points.length - 1) % points.length], centre);
      const turn = outward(centre, points[(index + 1) % points.length]) - startAngle;
      const sweep = points.length === 1 ? TAU : (turn + TAU) % TAU;
      const [from, to] = [startAngle, startAngle + sweep].map((angle) => pointOnCircle(centre, radius, angle));
      if (index === 0) this.moveTo(from);
      else this.lineTo(from);
      this.curve({ centre, radius, startAngle, sweep, from, to }, PAD_CURVE_SWEEP);
    });
    this.sink.closePath();
  }

  /** Everything of a shape but one of its parts, as an even-odd clipping path. */
  allExcept(cutOut: ShapePart, { box }: Shape): void {
    this.polygon(boxCorners(padBox(box, box.maxX - box.minX)));
    this.part(cutOut);
  }

  private moveTo(point: Point): void {
    const { x, y } = this.place(point);
    this.sink.moveTo(x, y);
  }

  private lineTo(point: Point): void {
    const { x, y } = this.place(point);
    this.sink.lineTo(x, y);
  }

  private curve({ centre, radius, startAngle, sweep, to }: Arc, widestSweep: number): void {
    const pieces = Math.max(1, Math.ceil(Math.abs(sweep) / widestSweep - ROUNDING_NOISE));
    const step = sweep / pieces;
    const handle = (4 / 3) * Math.tan(step / 4) * radius;
    const along = (angle: number, length: number): Point =>
      this.place(pointOnCircle(pointOnCircle(centre, radius, angle), length, angle + TAU / 4));
    for (let piece = 1; piece <= pieces; piece++) {
      const angle = startAngle + piece * step;
      const first = along(angle - step, handle);
      const second = along(angle, -handle);
      const end = piece === pieces ? this.place(to) : along(angle, 0);
      this.sink.bezierCurveTo(first.x, first.y, second.x, second.y, end.x, end.y);
    }
  }
}

/**
 * Fills a shape so that what lies under its cut-outs shows through. A cut-out hides only the parts before it, so the
 * parts are taken from last to first, each cut-out narrowing the clip for the rest. The caller restores the clip.
 */
export function fillShape(pen: Pen, shape: Shape, target: { fill(): void; clip(): void }): void {
  const parts = shape.parts.toReversed();
  parts.forEach((part, index) => {
    if (!part.exposure) {
      pen.allExcept(part, shape);
      target.clip();
      return;
    }
    pen.part(part);
    // Neighbouring parts are filled as one, or seams would show between them.
    if (!parts[index + 1]?.exposure) target.fill();
  });
}
