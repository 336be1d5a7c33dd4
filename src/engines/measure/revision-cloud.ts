import type { Context2D } from '#core/context-2d';
import { type Box, distance, lerp, type Point, padBox, signedArea } from '#core/geometry';
import { SANS_FONT } from './fonts';

export interface CloudOptions {
  color?: string;
  lineWidth?: number;
  scallopSize?: number;
  /** What the canvas shows, in the context's units. Scallops outside it are left out. */
  visible?: Box;
}

export const REVISION_TAG_FONT = `bold 9px ${SANS_FONT}`;
const TAG_HEIGHT = 30;
const LEAST_TAG_WIDTH = 34;
/** How much of the triangle's width is left at the top of the letters. */
const TEXT_SHARE = 0.62;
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

/** Answers where the pen is afterwards. The scallops bow to the left of travel, or to the right when `size` is negative. */
function traceEdge(context: Context2D, pen: Point | undefined, [from, to]: Point[], bow: number, visible?: Box) {
  const size = Math.abs(bow);
  const length = distance(from, to);
  if (!(length > SHORTEST_EDGE)) return pen;
  const count = Math.max(1, Math.round(length / size));
  const [start, end] = visible ? stretchInside(from, to, padBox(visible, size)) : [0, 1];
  const first = Math.floor(start * count);
  const drawn = Math.min(Math.ceil(end * count) - first, MAX_SCALLOPS);
  if (start > end || !(drawn > 0)) return pen;

  const at = (scallop: number): Point => (scallop === count ? to : lerp(from, to, scallop / count));
  const bulge = (BULGE * bow) / length;
  const begin = at(first);
  if (!pen || distance(pen, begin) > SHORTEST_EDGE) context.moveTo(begin.x, begin.y);
  for (let step = 0; step < drawn; step++) {
    const middle = at(first + step + 0.5);
    const { x, y } = at(first + step + 1);
    context.quadraticCurveTo(middle.x + (to.y - from.y) * bulge, middle.y - (to.x - from.x) * bulge, x, y);
  }
  return at(first + drawn);
}

/** The width of a tag's triangle, which holds its text. */
export const revisionTagWidth = (textWidth: number): number => Math.max(LEAST_TAG_WIDTH, (textWidth + 4) / TEXT_SHARE);

function drawDeltaTag(context: Context2D, { x, y }: Point, text: string, color: string): void {
  context.font = REVISION_TAG_FONT;
  const half = revisionTagWidth(context.measureText(text).width) / 2;
  const base = y - 8;
  context.beginPath();
  context.moveTo(x, base - TAG_HEIGHT);
  context.lineTo(x - half, base);
  context.lineTo(x + half, base);
  context.closePath();
  context.fillStyle = TAG_FILL;
  context.fill();
  context.lineWidth = 1.8;
  context.stroke();
  context.fillStyle = color;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(text, x, base - 6.5);
}

/** A closed chain of scallops round the points, bowing outwards, with a tag above the first. */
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
  const size = options.scallopSize || 14;
  const bow = signedArea(points) < 0 ? -size : size;
  let pen: Point | undefined;
  for (const [index, from] of points.entries()) {
    const edge = [from, points[(index + 1) % points.length]];
    pen = traceEdge(context, pen, edge, bow, options.visible);
  }
  context.stroke();
  if (revText) drawDeltaTag(context, points[0], revText, color);
  context.restore();
}
