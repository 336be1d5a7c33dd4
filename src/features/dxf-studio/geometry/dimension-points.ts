/** Moving one point of a dimension, with the picture in its block following. */
import { boxCentre, distance, type Point } from '#core/geometry';
import {
  type DimensionEntity,
  type DXFEntity,
  type DXFParser,
  type LineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { kindOf } from '#engines/dxf/geometry/dimension';
import { dropPicture, placeLabel, redrawDimension, remeasuring } from './dimension';
import { turnAbout } from './motion';
import { between, dot, endOf, heading, ORIGIN, pointOf, polarPoint, startOf, vectorTo } from './points';
import { COINCIDENT } from './spans';
import { transformEntity, translateEntity } from './transform';

type End = 'p1' | 'p2';

/** One end of a linear dimension on its way to a new place. */
interface Pull {
  fixed: Point;
  from: Point;
  to: Point;
  /** The direction that is measured in, of length 1. */
  axis: Point;
}

/** The share of the measured length, at either end, that holds the arrow and the extension line. */
const END_ZONE = 0.25;
/** The share of it by which an extension line may stand beside its point. */
const SQUARE_SLACK = 0.001;

const endsOf = (dimension: DimensionEntity, moving: End): [fixed: Point, moving: Point] =>
  moving === 'p1' ? [endOf(dimension), startOf(dimension)] : [startOf(dimension), endOf(dimension)];

const along = ({ axis }: Pull, from: Point, to: Point): number => dot(vectorTo(from, to), axis);

/** What lies at the fixed end stays, what lies at the pulled end goes with it, and the label stays midway. */
function shiftAt(point: Point, pull: Pull): Point {
  const place = along(pull, pull.fixed, point) / along(pull, pull.fixed, pull.from);
  const share = place < END_ZONE ? 0 : place > 1 - END_ZONE ? 1 : 0.5;
  const reach = share * along(pull, pull.from, pull.to);
  return { x: reach * pull.axis.x, y: reach * pull.axis.y };
}

const shifted = (point: Point, { x, y }: Point): Point => ({ x: point.x + x, y: point.y + y });

function pullLine(line: LineEntity, pull: Pull): void {
  const ends = [startOf(line), endOf(line)];
  const slack = Math.abs(along(pull, pull.fixed, pull.from)) * SQUARE_SLACK;
  const isExtensionLine = ends.every((end) => Math.abs(along(pull, pull.from, end)) <= slack);
  const [foot] = ends.toSorted((a, b) => distance(a, pull.from) - distance(b, pull.from));
  const [start, end] = ends.map((point) =>
    shifted(point, isExtensionLine && point === foot ? vectorTo(pull.from, pull.to) : shiftAt(point, pull)),
  );
  syncEntityRenderGeometry(Object.assign(line, between(start, end)));
}

function pullPart(part: DXFEntity, pull: Pull, drawing: DXFParser): void {
  if (part.type === 'LINE') {
    pullLine(part, pull);
    return;
  }
  const { x, y } = shiftAt('x' in part ? part : boxCentre(drawing.getEntityBBox(part)), pull);
  translateEntity(part, x, y);
}

/** False for a picture that cannot be stretched. */
function pullPicture(dimension: DimensionEntity, moving: End, to: Point, drawing: DXFParser): boolean {
  const kind = kindOf(dimension);
  if (kind !== 'aligned' && kind !== 'rotated') return false;
  const [fixed, before] = endsOf(dimension, moving);
  const direction = kind === 'aligned' ? heading(fixed, to) : (dimension.rotation ?? 0);
  if (kind === 'aligned') transformEntity(dimension, turnAbout(fixed, direction - heading(fixed, before)), drawing);
  const pull = { fixed, from: endsOf(dimension, moving)[1], to, axis: polarPoint(ORIGIN, 1, direction) };
  // Past the fixed end the arrows would point the wrong way.
  const growth = along(pull, fixed, to) / along(pull, fixed, pull.from);
  if (!(growth > COINCIDENT && Number.isFinite(growth))) return false;
  redrawDimension(dimension, drawing, (part) => pullPart(part, pull, drawing));
  placeLabel(dimension, shifted(dimension, shiftAt(dimension, pull)));
  if (dimension.definition) {
    const linePoint = pointOf(dimension.definition.linePoint);
    const { x, y } = shifted(linePoint, shiftAt(linePoint, pull));
    dimension.definition = { ...dimension.definition, linePoint: [x, y] };
  }
  return true;
}

function moveEnd(dimension: DimensionEntity, moving: End, to: Point, drawing: DXFParser): void {
  const [fixed] = endsOf(dimension, moving);
  const keepsPicture = !dimension.blockName || pullPicture(dimension, moving, to, drawing);
  remeasuring(dimension, drawing, () =>
    Object.assign(dimension, moving === 'p1' ? between(to, fixed) : between(fixed, to)),
  );
  if (!keepsPicture) dropPicture(dimension);
}

function moveLabel(dimension: DimensionEntity, to: Point, drawing: DXFParser): void {
  const { x, y } = vectorTo({ x: dimension.textX, y: dimension.textY }, to);
  redrawDimension(dimension, drawing, (part) => part.type === 'TEXT' && translateEntity(part, x, y));
  placeLabel(dimension, to);
}

export function moveDimensionPoint(
  dimension: DimensionEntity,
  which: End | 'text',
  to: Point,
  drawing: DXFParser,
): void {
  // A radial dimension from a file has no second point of its own: its label stands in for one.
  const isRadial = !dimension.radialKind && (kindOf(dimension) === 'radius' || kindOf(dimension) === 'diameter');
  if (which === 'text' || (which === 'p2' && isRadial)) {
    moveLabel(dimension, to, drawing);
    if (isRadial) Object.assign(dimension, between(startOf(dimension), to));
  } else {
    moveEnd(dimension, which, to, drawing);
  }
  syncEntityRenderGeometry(dimension);
}
