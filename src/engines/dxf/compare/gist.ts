/** What a difference list has room for in a row: the kind of thing, and then what changed, such as "Circle ⌀6 → 8". */
import { roundTo } from '#core/numbers';
import { differingWords } from '#core/text';
import { boxOfVertices } from '../geometry/vertices';
import type { DXFEntity, EntityType, Vertex } from '../model/entities';
import { comparedBlockName } from './block-records';
import { decimalsWithin } from './describe';
import type { Change } from './match';
import type { PairEdit, SizeChange } from './pair-edit';
import { isWorded, wordingOf, wordingsOf } from './wording';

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
export function sizeOf(entity: DXFEntity, tolerance: number): [sign: string, size: string] {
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

/** As far as a row shows it. */
export function changeOfSize(a: DXFEntity, b: DXFEntity, tolerance: number): SizeChange {
  if (isWorded(a) && isWorded(b)) {
    const [was, is] = wordingsOf(a, b);
    return { sign: '', was, is };
  }
  const [[sign, was], [, is]] = [sizeOf(a, tolerance), sizeOf(b, tolerance)];
  // Programs number their own blocks anew whenever they save.
  const isSameBlock =
    a.type === 'INSERT' && b.type === 'INSERT' && comparedBlockName(a.blockName) === comparedBlockName(b.blockName);
  return { sign, was, is: isSameBlock ? was : is };
}

export function gistOfPair(before: Change, after: Change, edit: PairEdit, tolerance: number): string {
  const { way, rest, inside } = edit;
  const { sign, was, is } = edit.size;
  const { moved } = after;
  const changes: string[] = [];
  if (was !== is)
    changes.push(isWorded(moved) ? differingWords(was.split(/\s+/), is.split(/\s+/)) : `${sign}${was} → ${is}`);
  const shift = way && Math.hypot(way.x, way.y);
  if (shift === undefined) changes.push('moved');
  else if (shift > tolerance) changes.push(`moved by ${roundTo(shift, decimalsWithin(tolerance))}`);
  if (before.layerKey !== after.layerKey) changes.push(`layer ${before.own.layer} → ${after.own.layer}`);
  // Another block seldom has much in common, and the picture of a dimension shows little that its text does not say.
  const contents = inside && moved.type === 'INSERT' && was === is ? `(${inside})` : '';
  const isNamed = rest !== undefined && rest !== '' && rest.length <= MOST_LETTERS && (!inside || contents !== '');
  const name = was !== is || (isNamed && changes.length === 0 && !contents) ? '' : sign + was;
  if (isNamed) changes.push(rest);
  const isAll = isNamed || (rest === undefined && (changes.length > 0 || contents !== ''));
  const others = isAll ? '' : changes.length > 0 ? 'and changed' : 'changed';
  return [kindOf(moved), name, contents, changes.join(', '), others].filter(Boolean).join(' ');
}
