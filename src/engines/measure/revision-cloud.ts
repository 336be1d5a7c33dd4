import type { Context2D } from '#core/context-2d';
import { type Box, distance, lerp, type Point, padBox } from '#core/geometry';
import { SANS_FONT } from './fonts';

export interface CloudOptions {
  color?: string;
  lineWidth?: number;
  scallopSize?: number;
  /** What the canvas shows, in the context's units. Scallops outside it are left out. */
  visible?: Box;
}

const TAG_FILL = '#fee2e2';
const SHORTEST_EDGE = 0.1;
/** The control point's distance from the edge, in scallop sizes. */
const BULGE = 0.45;
/** Far more than any canvas can show: the scallops of an absurdly long edge end here instead of hanging the page. */
const MAX_SCALLOPS = 20_000;

/** The stretch of an edge that lies inside a box, as fractions of its length; it is empty when they are reversed. */
function stretchInside(from: Point, to: Point, box: Box): [start: number, end: number] {
  const along = (origin: number, travel: number, min: number, max: number): [number, number] => {
    if (travel === 0) return origin < min || origin > max ? [1, 0] : [0, 1];
    const crossings = [(min - origin) / travel, (max - origin) / travel];
    return [Math.min(...crossings), Math.max(...crossings)];
  };
  const [startX, endX] = along(from.x, to.x - from.x, box.minX, box.maxX);
  const [startY, endY] = along(from.y, to.y - from.y, box.minY, box.maxY);
  return [Math.max(0, startX, startY), Math.min(1, endX, endY)];
}

/** Answers where the pen is afterwards. */
function traceEdge(context: Context2D, pen: Point | undefined, [from, to]: Point[], size: number, visible?: Box) {
  const length = distance(from, to);
  if (!(length > SHORTEST_EDGE)) return pen;
  const count = Math.max(1, Math.round(length / size));
  const [start, end] = visible ? stretchInside(from, to, padBox(visible, size)) : [0, 1];
  const first = Math.floor(start * count);
  const drawn = Math.min(Math.ceil(end * count) - first, MAX_SCALLOPS);
  if (start > end || !(drawn > 0)) return pen;

  const at = (scallop: number): Point => (scallop === count ? to : lerp(from, to, scallop / count));
  const bulge = (BULGE * size) / length;
  const begin = at(first);
  if (!pen || distance(pen, begin) > SHORTEST_EDGE) context.moveTo(begin.x, begin.y);
  for (let step = 0; step < drawn; step++) {
    const middle = at(first + step + 0.5);
    const { x, y } = at(first + step + 1);
    context.quadraticCurveTo(middle.x - (to.y - from.y) * bulge, middle.y + (to.x - from.x) * bulge, x, y);
  }
  return at(first + drawn);
}

function drawDeltaTag(context: Context2D, { x, y }: Point, text: string, color: string): void {
  context.beginPath();
  context.moveTo(x, y - 32);
  context.lineTo(x - 12.6, y - 9.6);
  context.lineTo(x + 12.6, y - 9.6);
  context.closePath();
  context.fillStyle = TAG_FILL;
  context.fill();
  context.lineWidth = 1.8;
  context.stroke();
  context.fillStyle = color;
  context.font = `bold 9px ${SANS_FONT}`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  // Most tags are wider than the triangle, whose sides would run through the letters.
  context.strokeStyle = TAG_FILL;
  context.lineWidth = 3;
  context.strokeText(text, x, y - 17);
  context.fillText(text, x, y - 17);
}

/** A closed chain of scallops through the points, bowing to the right of travel, with a tag above the first. */
export function drawRevisionCloud(
  context: Context2D,
  points: readonly Point[] | null | undefined,
  revText = 'Δ Rev 1',
  options: CloudOptions = {},
): void {
  if (!points || points.length < 2) return;
  const color = options.color || '#ef4444';
  context.save();
  context.strokeStyle = color;
  context.lineWidth = options.lineWidth || 2;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.beginPath();
  let pen: Point | undefined;
  for (const [index, from] of points.entries()) {
    const edge = [from, points[(index + 1) % points.length]];
    pen = traceEdge(context, pen, edge, options.scallopSize || 14, options.visible);
  }
  context.stroke();
  if (revText) drawDeltaTag(context, points[0], revText, color);
  context.restore();
}
