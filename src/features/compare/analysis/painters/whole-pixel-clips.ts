/**
 * A worker's canvas does not smooth the edge of a clip: it keeps the pixels whose centres lie inside, so ink that shows
 * through less than a pixel can vanish. Here a rectangular clip keeps every pixel that it touches, and any other shape
 * is refused, which leaves its page to the page thread.
 */
import { type Box, boxCorners, emptyBox, includePoint, type Point } from '#core/geometry';

/** Four corners, and the first of them again. */
const RECTANGLE_POINTS = 5;
/** Just short of a half, so that an edge between two pixels stays there. */
const REACH = 0.49;

/** A path that remembers its points for as long as it may be a rectangle. */
class TracedPath extends Path2D {
  points: Point[] | null = [];

  override moveTo(x: number, y: number): void {
    super.moveTo(x, y);
    this.points = this.points?.length === 0 ? [{ x, y }] : null;
  }

  override lineTo(x: number, y: number): void {
    super.lineTo(x, y);
    if (this.points && this.points.push({ x, y }) > RECTANGLE_POINTS) this.points = null;
  }

  override rect(x: number, y: number, w: number, h: number): void {
    super.rect(x, y, w, h);
    this.points = this.points?.length === 0 ? boxCorners({ minX: x, minY: y, maxX: x + w, maxY: y + h }) : null;
  }

  override addPath(path: Path2D, transform?: DOMMatrix2DInit): void {
    super.addPath(path, transform);
    const added = this.points?.length === 0 && path instanceof TracedPath ? path.points : null;
    this.points = added?.map((point) => DOMMatrix.fromMatrix(transform).transformPoint(point)) ?? null;
  }

  override bezierCurveTo(...curve: Parameters<Path2D['bezierCurveTo']>): void {
    super.bezierCurveTo(...curve);
    this.points = null;
  }

  override quadraticCurveTo(...curve: Parameters<Path2D['quadraticCurveTo']>): void {
    super.quadraticCurveTo(...curve);
    this.points = null;
  }
}

function rectangleOf(path: Path2D): Box | null {
  const points = path instanceof TracedPath ? path.points : null;
  if (!points) return null;
  const box = emptyBox();
  for (const { x, y } of points) includePoint(box, x, y);
  const hasCorners = boxCorners(box).every((corner) => points.some(({ x, y }) => x === corner.x && y === corner.y));
  const isUpright = points.every(({ x, y }, i) => {
    const next = points[(i + 1) % points.length];
    return x === next.x || y === next.y;
  });
  return hasCorners && isUpright ? box : null;
}

function grown({ minX, minY, maxX, maxY }: Box, fromPixels: DOMMatrix): Path2D {
  const { a, b, c, d } = fromPixels;
  const [dx, dy] = [REACH * (Math.abs(a) + Math.abs(c)), REACH * (Math.abs(b) + Math.abs(d))];
  const path = new Path2D();
  if (minX < maxX && minY < maxY) path.rect(minX - dx, minY - dy, maxX - minX + 2 * dx, maxY - minY + 2 * dy);
  return path;
}

export function clipToWholePixels(): void {
  const { prototype } = OffscreenCanvasRenderingContext2D;
  const { clip } = prototype;
  prototype.clip = function (this: OffscreenCanvasRenderingContext2D, ...request: unknown[]) {
    const [path] = request;
    // Only a pattern's tile is clipped without a path, and that to its own canvas.
    if (!(path instanceof Path2D)) return Reflect.apply(clip, this, request);
    const box = rectangleOf(path);
    if (!box) throw new Error('A worker can clip only to rectangles.');
    clip.call(this, grown(box, this.getTransform().inverse()));
  };
  Object.assign(self, { Path2D: TracedPath });
}
