/** Dimensions, leaders, and the tools that only read a measure off. */
import { distance, normalizeDegrees, type Point, toRadians } from '#core/geometry';
import { fixed } from '#core/numbers';
import { type DimensionDefinition, type DimensionEntity, type DXFParser, UNITS, type UnitKey } from '#engines/dxf';
import { dimensionDecimals, labelOf } from '#engines/dxf/geometry/dimension';
import { DRAWN_DIMENSION_STYLE, drawnDimensionFlags } from '#engines/dxf/model/format';
import { declaredUnitCode } from '#engines/dxf/model/units';
import { announce, logCommand } from '../document/command-log';
import { StudioState } from '../document/state';
import { dropSupersededBlocks, setDimensionText } from '../geometry/dimension';
import { between, centreOf, heading, polarPoint, vectorTo } from '../geometry/points';
import { straightVertices } from '../geometry/shapes';
import { addEntities, createBaseEntityProps, newTextProps } from './new-entity';
import { findPlaceOnEntity } from './picking';
import { afterPoints, type Tool } from './tool';
import { shownAngle, shownPoint } from './wording';

/** From the second click: the end of the landing, and the start of the note. */
const LEADER = { landing: 8, noteX: 10, noteY: -1 };
/** How far from the vertex an angle's label sits: a share of the first ray, but no less than `min`. */
const ANGLE_LABEL = { share: 0.65, min: 6 };
const RADIAL_LABEL_GAP = 6;
const READOUT_DECIMALS = 4;

const dimension = (start: Point, end: Point, { x, y }: Point, text = ''): DimensionEntity => ({
  ...createBaseEntityProps('DIMENSION'),
  ...between(start, end),
  x,
  y,
  textX: x,
  textY: y,
  text,
});

/** It holds the vertex, without which the angle could not be measured again after an edit. */
const angleDefinition = (vertex: Point, label: Point, degrees: number): DimensionDefinition => ({
  flags: drawnDimensionFlags('angular3Point'),
  styleName: DRAWN_DIMENSION_STYLE,
  linePoint: [label.x, label.y],
  curvePoint: [vertex.x, vertex.y],
  arcPoint: [label.x, label.y],
  measurement: toRadians(degrees),
  rawText: '',
  shownText: shownAngle(degrees),
});

/** Millimetres that are only our guess must not be printed with a drawing that may be in inches. */
export const letteredUnit = (drawing: DXFParser): UnitKey =>
  drawing.unitName === 'mm' && declaredUnitCode(drawing) !== UNITS.mm.code ? 'unitless' : drawing.unitName;

/** What a dimension that is drawn here says. It is printed with the drawing, where "unitless" would mean nothing. */
function lettering(dimension: DimensionEntity, unit: UnitKey): string {
  const value = labelOf({ ...dimension, text: '' }, dimensionDecimals(UNITS[unit].toMM));
  return dimension.radialKind || unit === 'unitless' ? value : `${value} ${unit}`;
}

/** Once the drawing's numbers mean another unit, a dimension that is lettered in the former one states a wrong size. */
export function reletterDimensions(drawing: DXFParser, former: UnitKey): void {
  for (const entity of drawing.entities) {
    // A dimension from another program names no unit, and has decimals of its own.
    if (entity.type !== 'DIMENSION' || (former === 'unitless' && entity.definition)) continue;
    if (entity.text === lettering(entity, former))
      setDimensionText(entity, lettering(entity, drawing.unitName), drawing);
  }
  dropSupersededBlocks(drawing);
}

export const linearDimensionTool: Tool = {
  words: ['DIM', 'DLI', 'DIMLINEAR', 'DIMALIGNED', 'DIMENSION'],
  prompt: () => 'DIMENSION: Click first extension origin, then second extension point.',
  draws: true,
  click: afterPoints(2, ([start, end], drawing) => {
    const label = { x: (start.x + end.x) / 2, y: Math.max(start.y, end.y) + StudioState.dimOffset };
    const placed = dimension(start, end, label);
    const text = lettering(placed, letteredUnit(drawing));
    addEntities('Add Linear Dimension', { ...placed, text });
    return { report: `Placed Linear Dimension: ${text}` };
  }),
};

export const angularDimensionTool: Tool = {
  words: ['DAN', 'DIMANGULAR'],
  draws: true,
  click: afterPoints(3, ([vertex, first, second]) => {
    const opening = normalizeDegrees(heading(vertex, second) - heading(vertex, first) + 180) - 180;
    const reach = Math.max(ANGLE_LABEL.min, ANGLE_LABEL.share * distance(vertex, first));
    const label = polarPoint(vertex, reach, heading(vertex, first) + opening / 2);
    const text = shownAngle(Math.abs(opening));
    const definition = angleDefinition(vertex, label, Math.abs(opening));
    // Some programs measure anticlockwise from the first point, wherever the arc lies.
    const [from, to] = opening < 0 ? [second, first] : [first, second];
    addEntities('Angular Dimension', { ...dimension(from, to, label, text), definition });
    return { report: `Placed Angular Dimension: ${text}.` };
  }),
};

const radialTool = (radialKind: DimensionEntity['radialKind'], name: string, words: string[], step: string): Tool => ({
  words,
  draws: true,
  click(point, { unitName }, pointer) {
    const hit = findPlaceOnEntity(pointer, point);
    const round = hit?.entity;
    if (!hit || (round?.type !== 'CIRCLE' && round?.type !== 'ARC')) {
      logCommand(`${name}: Click on a CIRCLE or ARC entity.`);
      return undefined;
    }
    const centre = centreOf(round);
    const outward = (reach: number) => polarPoint(centre, reach, heading(centre, hit.point));
    const placed = { ...dimension(centre, outward(round.r), outward(round.r + RADIAL_LABEL_GAP)), radialKind };
    const text = lettering(placed, unitName);
    addEntities(step, { ...placed, text });
    return { report: `Placed ${text} dimension on ${round.type}.` };
  },
});

export const radiusDimensionTool = radialTool('radius', 'DIMRAD', ['DRA', 'DIMRADIUS'], 'Radius Dimension');

export const diameterDimensionTool = radialTool('diameter', 'DIMDIA', ['DDI', 'DIMDIAMETER'], 'Diameter Dimension');

export const leaderTool: Tool = {
  words: ['LE', 'LEADER', 'QLEADER'],
  draws: true,
  click: afterPoints(2, ([tip, elbow]) => {
    const points = straightVertices([tip, elbow, { x: elbow.x + LEADER.landing, y: elbow.y }]);
    const note = { x: elbow.x + LEADER.noteX, y: elbow.y + LEADER.noteY, height: StudioState.textHeight };
    addEntities(
      'Draw Leader Callout',
      { ...createBaseEntityProps('LWPOLYLINE'), closed: false, isLeader: true, points },
      { ...newTextProps(), ...note, text: 'CALLOUT NOTE' },
    );
    return { report: `Placed LEADER arrow callout at ${shownPoint(tip)}.` };
  }),
};

const readout = (value: number): string => fixed(value, READOUT_DECIMALS);

export const measureTool: Tool = {
  words: ['DI', 'DIST', 'MEASUREGEOM'],
  click: afterPoints(2, ([from, to], { unitName }) => {
    const { x, y } = vectorTo(from, to);
    const parts = [
      `DIST = ${readout(distance(from, to))} ${unitName}`,
      `ΔX = ${readout(x)}, ΔY = ${readout(y)}`,
      `Angle = ${fixed(heading(from, to), 2)}°`,
    ];
    announce(parts.join('  |  '));
  }),
};

export const coordinateTool: Tool = {
  words: ['ID'],
  click({ x, y }, { unitName }) {
    const axes = Object.entries({ X: x, Y: y, Z: StudioState.defaultElevation });
    announce(`ID Coordinate: ${axes.map(([axis, value]) => `${axis} = ${readout(value)} ${unitName}`).join(',  ')}`);
  },
};
