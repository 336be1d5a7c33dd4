import { clamp } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';
import { counted } from '#core/text';
import { boxOfVertices } from '../geometry/vertices';
import { type DXFEntity, type InsertEntity, isSplinePath, type PathEntity, type TextEntity } from '../model/entities';
import { wordingOf } from './wording';

/** Degrees. */
const MIN_LISTED_ROTATION = 0.01;

const LEAST_DECIMALS = 2;
const MOST_DECIMALS = 6;

/** Writes the lengths of descriptions. */
export interface Measures {
  length(value?: number): string;
  position(x?: number, y?: number): string;
}

function measuresWith(decimals: number): Measures {
  const length = (value?: number): string => fixed(value || 0, decimals);
  return { length, position: (x, y) => `(${length(x)}, ${length(y)})` };
}

const COARSE = measuresWith(LEAST_DECIMALS);

/**
 * Rounds within the tolerance: in inches, where a hole of 0.125 and one of 0.129 differ, neither may read 0.13 when the
 * row is about something else as well.
 */
export function decimalsWithin(tolerance: number): number {
  const decimals = tolerance > 0 ? Math.ceil(-Math.log10(tolerance)) : LEAST_DECIMALS;
  return clamp(decimals, LEAST_DECIMALS, MOST_DECIMALS);
}

export const measuresWithin = (tolerance: number): Measures => measuresWith(decimalsWithin(tolerance));

const rotationNote = (degrees = 0): string =>
  Math.abs(degrees) > MIN_LISTED_ROTATION ? ` ∠${roundTo(degrees, 1)}°` : '';

function widthNote(widths: readonly number[] = [], { length }: Measures): string {
  const sizes = new Set(widths.toSorted((a, b) => a - b).map((width) => length(width)));
  if (sizes.size === 0) return '';
  const [least, ...greater] = sizes;
  return ` W=${[least, ...greater.slice(-1)].join('..')}`;
}

function describePath(path: PathEntity, measures: Measures): string {
  const { length, position } = measures;
  if (path.points.length === 0) return `${path.type} @ ${position()}`;
  const { minX, minY, maxX, maxY } = boxOfVertices(path.points);
  const kind = `${path.closed ? 'Closed' : 'Open'} ${isSplinePath(path) ? 'SPLINE' : 'POLYLINE'}`;
  return `${kind} (${path.points.length} vtx, ${length(maxX - minX)}×${length(maxY - minY)}) @ ${position(minX, minY)}${widthNote(path.widths, measures)}`;
}

function describeText(entity: TextEntity, { length, position }: Measures): string {
  const { x, y, height, hMode = 'left', vMode = 'baseline' } = entity;
  const alignment = hMode === 'left' && vMode === 'baseline' ? '' : ` [${hMode}/${vMode}]`;
  const mirrored = entity.mirrorFlags ? ' mirrored' : '';
  const kind = entity.isMText ? 'MTEXT' : 'TEXT';
  return `${kind} "${wordingOf(entity)}" @ ${position(x, y)} H=${length(height)}${alignment}${rotationNote(entity.rotation)}${mirrored}`;
}

function describeInsert({ blockName = '', x, y, rotation, array }: InsertEntity, { position }: Measures): string {
  const grid = array ? ` ${array.columns}×${array.rows}` : '';
  return `BLOCK INSERT [${blockName}] @ ${position(x, y)}${rotationNote(rotation)}${grid}`;
}

function describeShape(entity: DXFEntity, measures: Measures): string {
  const { length, position } = measures;
  switch (entity.type) {
    case 'LINE': {
      const { x1, y1, x2, y2 } = entity;
      return `LINE ${position(x1, y1)} → ${position(x2, y2)} L=${length(Math.hypot(x2 - x1, y2 - y1))}`;
    }
    case 'CIRCLE':
      return `CIRCLE Center ${position(entity.cx, entity.cy)} Ø=${length(2 * entity.r)} (R=${length(entity.r)})`;
    case 'ARC': {
      const angles = `∠${fixed(entity.startAngle || 0, 1)}°..${fixed(entity.endAngle ?? 360, 1)}°`;
      return `ARC Center ${position(entity.cx, entity.cy)} R=${length(entity.r)} ${angles}`;
    }
    case 'ELLIPSE':
      return `ELLIPSE Center ${position(entity.cx, entity.cy)} ${length(2 * entity.rx)}×${length(2 * entity.ry)}`;
    case 'LWPOLYLINE':
    case 'SPLINE':
      return describePath(entity, measures);
    case 'HATCH': {
      const pattern = entity.patternName || (entity.solid ? 'SOLID' : 'PATTERN');
      return `HATCH [${pattern}] (${counted(entity.loops?.length ?? 1, 'loop')})`;
    }
    case 'TEXT':
      return describeText(entity, measures);
    case 'DIMENSION': {
      const { x1, y1, x2, y2, textX, textY } = entity;
      const label = textX === undefined || textY === undefined ? '' : ` txt@${position(textX, textY)}`;
      return `DIMENSION "${wordingOf(entity) || '<>'}" ${position(x1, y1)} → ${position(x2, y2)}${label}`;
    }
    case 'INSERT':
      return describeInsert(entity, measures);
    case 'SOLID':
      return `SOLID @ ${position(entity.points[0]?.[0], entity.points[0]?.[1])}`;
    case 'POINT':
      return `POINT @ ${position(entity.x, entity.y)}`;
  }
}

/** The one line by which difference lists name an entity. */
export function describeDXFEntity(entity?: DXFEntity | null, measures = COARSE): string {
  if (!entity) return '';
  return describeShape(entity, measures) + (entity.invisible ? ' (invisible)' : '');
}
