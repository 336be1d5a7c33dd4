/** What tells two entities apart when their one-line descriptions read the same. */
import { toDegrees } from '#core/geometry';
import { fixed } from '#core/numbers';
import { bulgeAt, DEFAULT_WIDTH_FACTOR, type DXFEntity, type PathEntity, type Vertex } from '../model/entities';
import { definingPoints } from './same-shape';
import { hatchLoops } from './segments';

/** Lengths are held against the tolerance; of angles, factors, counts and words any difference matters. */
type Trait = [name: string, values: number[] | string, isLength: boolean];

const MIN_DECIMALS = 2;
const MAX_DECIMALS = 9;
const ROUNDING_NOISE = 10 ** -MAX_DECIMALS;
const MAX_NAMED = 3;

const lengths = (name: string, ...values: number[]): Trait => [name, values, true];
const exact = (name: string, ...values: number[]): Trait => [name, values, false];
const worded = (name: string, value: string): Trait => [name, value, false];

const corners = (name: string, vertices: readonly Vertex[]): Trait[] =>
  vertices.map(([x, y], index) => lengths(`${name} ${index + 1}`, x, y));

const series = (name: string, values: readonly number[] = []): Trait[] =>
  values.map((value, index) => exact(`${name} ${index + 1}`, value));

function pathTraits(path: PathEntity): Trait[] {
  const { points, nurbs, widths = [0] } = path;
  const controlPoints = nurbs?.controlPoints ?? [];
  const bulges = points.map((_, index) => bulgeAt(path, index));
  const weights = nurbs && (nurbs.weights ?? (nurbs.controlPoints ?? points).map(() => 1));
  return [
    worded('outline', path.closed ? 'closed' : 'open'),
    exact('vertices', points.length),
    ...corners('vertex', points),
    ...series('bulge at vertex', bulges),
    lengths('width', ...(new Set(widths).size > 1 ? widths : widths.slice(0, 1))),
    exact('degree', nurbs?.degree ?? 0),
    ...corners('control point', controlPoints),
    ...series('weight', weights),
    ...series('knot', nurbs?.knots),
  ];
}

function traitsOf(entity: DXFEntity): Trait[] {
  switch (entity.type) {
    case 'LINE':
      return [lengths('start', entity.x1, entity.y1), lengths('end', entity.x2, entity.y2)];
    case 'CIRCLE':
      return [lengths('center', entity.cx, entity.cy), lengths('radius', entity.r)];
    case 'ARC':
      return [
        lengths('center', entity.cx, entity.cy),
        lengths('radius', entity.r),
        exact('angles', entity.startAngle, entity.endAngle),
      ];
    case 'ELLIPSE':
      return [
        lengths('center', entity.cx, entity.cy),
        lengths('radii', entity.rx, entity.ry),
        exact('rotation', toDegrees(entity.rotation)),
        exact('angles', toDegrees(entity.startParam), toDegrees(entity.endParam)),
      ];
    case 'LWPOLYLINE':
    case 'SPLINE':
      return pathTraits(entity);
    case 'SOLID':
      return [exact('corners', entity.points.length), ...corners('corner', entity.points)];
    case 'HATCH': {
      const boundary = hatchLoops(entity).flat();
      return [
        worded('pattern', entity.patternName || (entity.solid ? 'SOLID' : 'none')),
        exact('boundary points', boundary.length),
        ...corners('boundary point', boundary),
      ];
    }
    case 'POINT':
      return [lengths('position', entity.x, entity.y)];
    case 'TEXT':
      return [
        lengths('position', entity.x, entity.y),
        lengths('height', entity.height),
        lengths('box width', entity.boxWidth ?? 0),
        lengths('fitted width', entity.fitWidth ?? 0),
        exact('width factor', entity.widthFactor || DEFAULT_WIDTH_FACTOR),
        exact('rotation', entity.rotation ?? 0),
        worded('alignment', `${entity.hMode ?? 'left'} ${entity.vMode ?? 'baseline'}`),
        exact('mirroring', entity.mirrorFlags ?? 0),
      ];
    case 'DIMENSION':
      return [
        lengths('first point', entity.x1, entity.y1),
        lengths('second point', entity.x2, entity.y2),
        lengths('text position', entity.textX, entity.textY),
        ...corners('defining point', definingPoints(entity)),
      ];
    case 'INSERT':
      return [
        lengths('position', entity.x, entity.y),
        exact('scale', entity.scaleX, entity.scaleY),
        exact('rotation', entity.rotation),
        exact('array', entity.array?.columns ?? 1, entity.array?.rows ?? 1),
        lengths('array spacing', entity.array?.columnSpacing ?? 0, entity.array?.rowSpacing ?? 0),
      ];
  }
}

function shown(values: readonly number[], decimals: number): string {
  const list = values.map((value) => fixed(value, decimals)).join(', ');
  return values.length > 1 ? `(${list})` : list;
}

/** With as many decimals as it takes to see the difference. */
function contrast(was: readonly number[], is: readonly number[]): string {
  let decimals = [...was, ...is].every(Number.isInteger) ? 0 : MIN_DECIMALS;
  while (decimals < MAX_DECIMALS && shown(was, decimals) === shown(is, decimals)) decimals++;
  return `${shown(was, decimals)} → ${shown(is, decimals)}`;
}

function isChanged(was: Trait[1], is: Trait[1], reach: number): boolean {
  if (typeof was === 'string' || typeof is === 'string') return was !== is;
  return was.length !== is.length || Math.hypot(...was.map((value, index) => value - is[index])) > reach;
}

const changeOf = (was: Trait[1], is: Trait[1]): string =>
  typeof was === 'string' || typeof is === 'string' ? `${was} → ${is}` : contrast(was, is);

/** The first few values that differ, such as "radius 2.500 → 2.504"; empty when none does. */
export function finePrint(before: DXFEntity, after: DXFEntity, tolerance: number): string {
  const later = new Map(traitsOf(after).map(([name, values]) => [name, values]));
  const changes = traitsOf(before).flatMap(([name, was, isLength]) => {
    const is = later.get(name) ?? was;
    return isChanged(was, is, isLength ? tolerance : ROUNDING_NOISE) ? [{ name, was, is }] : [];
  });
  if (Boolean(before.invisible) !== Boolean(after.invisible))
    changes.push({ name: 'visibility', was: before.invisible ? 'off' : 'on', is: after.invisible ? 'off' : 'on' });
  const named = changes.slice(0, MAX_NAMED).map(({ name, was, is }) => `${name} ${changeOf(was, is)}`);
  if (changes.length > MAX_NAMED) named.push(`${changes.length - MAX_NAMED} more`);
  return named.join(', ');
}
