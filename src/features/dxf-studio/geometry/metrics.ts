/*
 * Sums up a selection of drawing records and shifts it to the origin. Both exported functions
 * first drop empty entries from the list, then build one box around the records that are not
 * invisible. The metrics also measure each visible record and round only the totals, so rounding
 * errors do not add up. The shift hands its offsets to a callback and changes no record itself.
 */
import {
  type Box,
  boxCentre,
  distance,
  emptyBox,
  includeBox,
  isEmptyBox,
  pathLength,
  TAU,
  toRadians,
} from '#core/geometry';
import { roundTo } from '#core/numbers';
import { arcSweep, type DXFEntity, type DXFParser, ellipsePoints } from '#engines/dxf';
import { isFullEllipse } from '#engines/dxf/geometry/ellipse';
import { endOf, pointOf, startOf } from './points';
import { enclosedArea, type Span, spanLength, spansOf, spansThrough } from './spans';

export interface SelectionMetrics {
  count: number;
  totalLength: number;
  totalArea: number;
  spanX: number;
  spanY: number;
}

export interface OriginShift {
  moved: number;
  dx: number;
  dy: number;
}

interface Measure {
  length: number;
  area: number;
}

/** Without it, the boxes that the records carry count. */
type BoxSource = Partial<Pick<DXFParser, 'getEntityBBox'>>;

/** As a script may hand it over. */
type EntityList = readonly (DXFEntity | null | undefined)[] | null | undefined;

const METRIC_DECIMALS = 3;
const SHIFT_DECIMALS = 4;
/** Enough chords to come within a ten-millionth of an ellipse's length. */
const ELLIPSE_STEPS = 4096;

/**
 * The enclosed area is signed by the direction of the run, hence the absolute value; an open run
 * has none.
 */
const measureSpans = (spans: readonly Span[], closed: boolean): Measure => ({
  length: spans.reduce((sum, span) => sum + spanLength(span), 0),
  area: closed ? Math.abs(enclosedArea(spans)) : 0,
});

function measure(entity: DXFEntity): Measure {
  switch (entity.type) {
    case 'LINE':
      return { length: distance(startOf(entity), endOf(entity)), area: 0 };
    case 'CIRCLE':
      return { length: TAU * entity.r, area: Math.PI * entity.r ** 2 };
    case 'ARC':
      // An arc of radius 10 that sweeps 90 degrees gives 10 * π/2, about 15.708. Its area stays 0
      // because it encloses nothing by itself.
      return { length: entity.r * toRadians(arcSweep(entity.startAngle, entity.endAngle)), area: 0 };
    case 'ELLIPSE':
      return {
        length: pathLength(ellipsePoints(entity, ELLIPSE_STEPS).map(pointOf)),
        area: isFullEllipse(entity) ? Math.PI * entity.rx * entity.ry : 0,
      };
    case 'LWPOLYLINE':
    case 'SPLINE':
      return measureSpans(spansOf(entity), entity.closed === true);
    case 'SOLID':
      return measureSpans(spansThrough(entity.points, true), true);
    default:
      return { length: 0, area: 0 };
  }
}

const recordsIn = (list: EntityList): DXFEntity[] => (Array.isArray(list) ? list.filter(Boolean) : []);

const isDrawn = ({ invisible }: DXFEntity): boolean => !invisible;

function boxAround(entities: readonly DXFEntity[], drawing?: BoxSource | null): Box {
  const union = emptyBox();
  for (const entity of entities.filter(isDrawn)) {
    // The drawing's box wins; the record's own steps in when there is no such method or it yields
    // nothing.
    const box = drawing?.getEntityBBox?.(entity) ?? entity._bbox;
    if (box && Number.isFinite(box.minX)) includeBox(union, box);
  }
  return union;
}

/** Areas of overlapping shapes are added, not merged. */
export function computeSelectionMetrics(list: EntityList, drawing?: BoxSource | null): SelectionMetrics {
  const entities = recordsIn(list);
  const measures = entities.filter(isDrawn).map(measure);
  // A NaN from one malformed record counts as 0 here instead of spoiling the whole sum.
  const total = (key: keyof Measure): number => measures.reduce((sum, one) => sum + (one[key] || 0), 0);
  const box = boxAround(entities, drawing);
  const [width, height] = isEmptyBox(box) ? [0, 0] : [box.maxX - box.minX, box.maxY - box.minY];
  return {
    count: list?.length ?? 0,
    totalLength: roundTo(total('length'), METRIC_DECIMALS),
    totalArea: roundTo(total('area'), METRIC_DECIMALS),
    spanX: roundTo(width, METRIC_DECIMALS),
    spanY: roundTo(height, METRIC_DECIMALS),
  };
}

/** Shifts the records as one, so that the lower-left corner of their box, or its centre, lies at 0,0. */
export function moveEntitiesToOrigin(
  list: EntityList,
  drawing: BoxSource | null | undefined,
  translate?: (entity: DXFEntity, dx: number, dy: number) => void,
  useCenter = false,
): OriginShift {
  const entities = recordsIn(list);
  const box = boxAround(entities, drawing);
  if (!translate || isEmptyBox(box)) return { moved: 0, dx: 0, dy: 0 };
  const { x, y } = useCenter ? boxCentre(box) : { x: box.minX, y: box.minY };
  // Invisible records move too, though they had no say in the box, so they keep their place beside
  // the rest. For a box from 10,5 to 30,25 the shift is -10,-5, or -20,-15 by its centre.
  for (const entity of entities) translate(entity, -x, -y);
  // The records got the unrounded shift; only this report is rounded. Subtracting from 0 avoids a
  // result of -0.
  return { moved: entities.length, dx: 0 - roundTo(x, SHIFT_DECIMALS), dy: 0 - roundTo(y, SHIFT_DECIMALS) };
}
