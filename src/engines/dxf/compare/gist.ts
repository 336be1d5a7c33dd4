/** What a difference list has room for in a row: the kind of thing, and then what changed, such as "Circle ⌀6 → 8". */
import { type Box, boxCentre, distance } from '#core/geometry';
import { roundTo } from '#core/numbers';
import { differingWords } from '#core/text';
import { boxOfVertices } from '../geometry/vertices';
import type { DXFEntity, EntityType, Vertex } from '../model/entities';
import { decimalsWithin } from './describe';
import { finePrint } from './fine-print';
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

interface Side {
  moved: DXFEntity;
  box: Box;
}

/** By how far all of it has shifted; nothing when its extent has changed too. */
function shiftBetween(before: Box, after: Box, tolerance: number): number | undefined {
  const growth = [
    after.maxX - after.minX - before.maxX + before.minX,
    after.maxY - after.minY - before.maxY + before.minY,
  ];
  const shift = distance(boxCentre(before), boxCentre(after));
  return shift > tolerance && growth.every((value) => Math.abs(value) <= tolerance) ? shift : undefined;
}

export function gistOfPair(before: Side, after: Side, tolerance: number): string {
  const [a, b] = [before.moved, after.moved];
  const kind = kindOf(b);
  const [[sign, was], [, is]] = [sizeOf(a, tolerance), sizeOf(b, tolerance)];
  if (was !== is)
    return `${kind} ${isWorded(b) ? differingWords(was.split(/\s+/), is.split(/\s+/)) : `${sign}${was} → ${is}`}`;
  const shift = shiftBetween(before.box, after.box, tolerance);
  if (shift !== undefined) return `${kind} ${sign}${was} moved by ${roundTo(shift, decimalsWithin(tolerance))}`;
  const values = finePrint(a, b, tolerance);
  return `${kind} ${values && values.length <= MOST_LETTERS ? values : `${sign}${was} changed`}`;
}
