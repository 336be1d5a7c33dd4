/*
 * Follows path operators with a current matrix and turns them into polylines on the sheet. Points
 * are placed as they arrive, so a later transform does not move them. Lines and flattened curves
 * gather in a `Path` until a paint releases them or a discard drops them, whereas rectangles are
 * emitted at once. The matrix stack lives as long as one call of `traceOutlines`.
 */
import { boxCorners, type Point, type Rect, rectToBox } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import { flattenCubicBezier } from './bezier';
import type { PathOperator } from './operator-adapter';
import type { Sheet } from './source-page';

/** A flattened subpath, on the sheet. */
export interface Outline {
  points: Point[];
  closed: boolean;
  isBorder?: boolean;
}

/** Points by which a rectangle may miss the page size and still be the sheet's border. */
const BORDER_SLACK = 10;

function isPageSized({ w, h }: Rect, sheet: Sheet): boolean {
  // The slack is exclusive: on a sheet 612 wide, 603 matches and 602 does not.
  const matches = (width: number, height: number) =>
    Math.abs(w - width) < BORDER_SLACK && Math.abs(h - height) < BORDER_SLACK;
  // The first matrix entry is zero when the page is shown on its side, so width and height trade
  // places.
  const isTurned = sheet.fromUserSpace[0] === 0;
  return matches(sheet.width, sheet.height) || (isTurned && matches(sheet.height, sheet.width));
}

/** The path under construction, until it is painted or discarded. */
class Path {
  current: Point = { x: 0, y: 0 };
  private finished: Outline[] = [];
  private run: Point[] = [];

  moveTo(point: Point): void {
    this.endRun(false);
    this.current = point;
  }

  lineTo(point: Point): void {
    // The start point is added only when a line follows, so a move on its own leaves no outline.
    if (this.run.length === 0) this.run.push(this.current);
    this.run.push(point);
    this.current = point;
  }

  close(): void {
    // Two points enclose nothing, so such a run stays as it is and ends up as an open line.
    if (this.run.length <= 2) return;
    // Drawing may go on after a close without a move, and then starts from the first point.
    this.current = this.run[0];
    this.endRun(true);
  }

  take(): Outline[] {
    this.endRun(false);
    return this.finished.splice(0);
  }

  private endRun(closed: boolean): void {
    if (this.run.length > 1) this.finished.push({ points: this.run, closed });
    this.run = [];
  }
}

/** Fills and strokes alike become outlines, in content order. */
export function* traceOutlines(operators: Iterable<PathOperator>, sheet: Sheet): Generator<Outline> {
  const path = new Path();
  const saved: Matrix[] = [];
  let matrix = sheet.fromUserSpace;
  const place = (point: Point): Point => transformPoint(matrix, point);

  for (const operator of operators) {
    switch (operator.op) {
      case 'save':
        saved.push(matrix);
        break;
      case 'restore':
        // A restore without a save keeps the matrix as it is.
        matrix = saved.pop() ?? matrix;
        break;
      case 'pageSpace':
        matrix = sheet.fromUserSpace;
        break;
      case 'transform':
        matrix = multiply(matrix, operator.matrix);
        break;
      case 'move':
        path.moveTo(place(operator.to));
        break;
      case 'line':
        path.lineTo(place(operator.to));
        break;
      case 'curve': {
        const first = operator.first ? place(operator.first) : path.current;
        const curve = flattenCubicBezier(path.current, first, place(operator.second), place(operator.to));
        // The first point is skipped because `lineTo` already supplies the current one.
        for (const point of curve.slice(1)) path.lineTo(point);
        break;
      }
      case 'close':
        path.close();
        break;
      case 'rectangle': {
        // Corners are placed one by one, so a turned matrix gives a turned rectangle.
        const points = boxCorners(rectToBox(operator.rect)).map(place);
        yield { points, closed: true, isBorder: isPageSized(operator.rect, sheet) };
        break;
      }
      case 'paint':
        yield* path.take();
        break;
      case 'discard':
        path.take();
        break;
    }
  }
}
