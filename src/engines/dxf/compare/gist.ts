/** What a difference list has room for in a row: the kind of thing, and then what changed, such as "Circle ⌀6 → 8". */
import { type Box, distance, type Point } from '#core/geometry';
import { roundTo } from '#core/numbers';
import { differingWords } from '#core/text';
import { boxOfVertices } from '../geometry/vertices';
import type { DXFEntity, EntityType, Vertex } from '../model/entities';
import { decimalsWithin } from './describe';
import { finePrint } from './fine-print';
import type { Change } from './match';
import { isWorded, wordingOf } from './wording';

const KINDS: Record<EntityType, string> = {
  LINE: 'Line',
  CIRCLE: 'Circle',
  ARC: 'Arc',
  ELLIPSE: 'Ellipse',
  LWPOLYLINE: 'Polyline',
  SPLINE: 'Spline',
  SOLID: 'Solid',
  HATCH: 'Hatch',
  POINT: 'Point',
  INSERT: 'Block',
  DIMENSION: 'Dimension',
  TEXT: 'Text',
};

const kindOf = (entity: DXFEntity): string =>
  entity.type === 'LWPOLYLINE' && entity.isLeader ? 'Leader' : KINDS[entity.type];

/** Of the values that a row names; those of several points tell nobody anything there. */
const MOST_LETTERS = 32;

/** What tells the entity from others of its kind, with the sign that goes before it. */
function sizeOf(entity: DXFEntity, tolerance: number): [sign: string, size: string] {
  const length = (value: number): string => String(roundTo(value, decimalsWithin(tolerance)));
  const extent = (points: readonly Vertex[]): string => {
    if (points.length === 0) return '';
    const { minX, minY, maxX, maxY } = boxOfVertices(points);
    return `${length(maxX - minX)} × ${length(maxY - minY)}`;
  };
  switch (entity.type) {
    case 'LINE':
      return ['length ', length(Math.hypot(entity.x2 - entity.x1, entity.y2 - entity.y1))];
    case 'CIRCLE':
      return ['⌀', length(2 * entity.r)];
    case 'ARC':
      return ['R', length(entity.r)];
    case 'ELLIPSE':
      return ['', `${length(2 * entity.rx)} × ${length(2 * entity.ry)}`];
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'SOLID':
    case 'HATCH':
      return ['', extent(entity.points)];
    case 'INSERT':
      return ['', entity.blockName];
    case 'TEXT':
    case 'DIMENSION':
      return ['', wordingOf(entity)];
    case 'POINT':
      return ['', ''];
  }
}

export const gistOfEntity = (entity: DXFEntity, tolerance = 0): string =>
  `${kindOf(entity)} ${sizeOf(entity, tolerance).join('')}`.trim();

/** Of a length whose ends went this far. One that keeps an end or its middle has only grown. */
const shiftOf = (start: number, end: number, reach: number): number =>
  Math.min(Math.abs(start), Math.abs(end)) <= reach ? 0 : (start + end) / 2;

/** How far a box has gone, and how much it has grown. */
export function travel(before: Box, after: Box, reach: number): { shift: number; growth: number } {
  const [left, right] = [after.minX - before.minX, after.maxX - before.maxX];
  const [bottom, top] = [after.minY - before.minY, after.maxY - before.maxY];
  const shift = Math.sqrt(shiftOf(left, right, reach) ** 2 + shiftOf(bottom, top, reach) ** 2);
  return { shift, growth: Math.max(Math.abs(right - left), Math.abs(top - bottom)) };
}

function anchorOf(entity: DXFEntity): Point | undefined {
  if ('cx' in entity) return { x: entity.cx, y: entity.cy };
  return 'x' in entity ? entity : undefined;
}

/** Of what has another size too, the least that can be said to have moved. What was turned in its place has not. */
function wayBetween(before: Change, after: Change, isResized: boolean, tolerance: number): number {
  const { shift, growth } = travel(before.box, after.box, tolerance);
  if (!isResized) return growth <= tolerance ? shift : 0;
  // It goes where the part goes that it measures.
  if (after.own.type === 'DIMENSION') return 0;
  const [from, to] = [anchorOf(before.moved), anchorOf(after.moved)];
  return from && to ? Math.min(shift, distance(from, to)) : shift;
}

export function gistOfPair(before: Change, after: Change, tolerance: number): string {
  const [a, b] = [before.moved, after.moved];
  const [[sign, was], [, is]] = [sizeOf(a, tolerance), sizeOf(b, tolerance)];
  const kind = kindOf(b);
  const way = wayBetween(before, after, was !== is, tolerance);
  const changes = way > tolerance ? [`moved by ${roundTo(way, decimalsWithin(tolerance))}`] : [];
  if (before.layerKey !== after.layerKey) changes.push(`layer ${before.own.layer} → ${after.own.layer}`);
  if (was !== is) {
    const size = isWorded(b) ? differingWords(was.split(/\s+/), is.split(/\s+/)) : `${sign}${was} → ${is}`;
    return `${kind} ${[size, ...changes].join(', ')}`;
  }
  if (changes.length > 0) return `${kind} ${sign}${was} ${changes.join(', ')}`;
  const values = finePrint(a, b, tolerance);
  return `${kind} ${values && values.length <= MOST_LETTERS ? values : `${sign}${was} changed`}`;
}
