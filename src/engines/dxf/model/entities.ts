/**
 * The records of a drawing. They are plain data in the drawing's own unit, y up, with angles in degrees
 * anticlockwise from +x unless a field says otherwise. Only the geometry and the layer are required, so a new record
 * is an object literal handed to `syncEntityRenderGeometry`.
 */
import type { Box } from '#core/geometry';
import type { HatchBoundary } from './hatch-boundary';
import { copyData, type FieldList, hasListedFields, listFields } from './plain-data';

/** The bulge bends the segment to the next vertex: the tangent of a quarter of its angle, anticlockwise positive. */
export type Vertex = [x: number, y: number, bulge?: number];

export type Vertex3D = [x: number, y: number, z: number];

/** One group of a DXF file, for data that is carried from reading to writing without being understood. */
export type GroupPair = [code: number, value: string];

export interface LineSegment {
  type: 'LINE';
  layer: string;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export interface ArcSegment {
  type: 'ARC';
  layer: string;
  cx: number;
  cy: number;
  r: number;
  /** The arc runs anticlockwise from here; an end below the start passes through 0. */
  startAngle: number;
  endAngle: number;
  isFullCircle?: boolean;
}

/** One piece of an outline. It is a minimal LINE or ARC record, so every renderer can draw it. */
export type PrimitiveSegment = LineSegment | ArcSegment;

/** An absent or null value means "as the layer says". */
export interface EntityStyle {
  layer: string;
  /** 1 is paper space. */
  space?: number;
  /** ACI number; 0 (BYBLOCK) and 256 (BYLAYER) stay as read. */
  color?: number | null;
  trueColor?: number | null;
  customHex?: string | null;
  linetype?: string | null;
  /** Hundredths of a millimetre. */
  lineweight?: number | null;
  /** Groups 48 and 440. Saved, but neither drawn nor compared. */
  linetypeScale?: number;
  transparency?: number;
  /** Group 60, by which a dynamic block switches between its variants. Compared and saved, but never drawn. */
  invisible?: boolean;
}

/** What the last comparison left on a record. */
export interface ComparisonMarks {
  _bbox?: Box;
  _summary?: string;
  _diffKind?: 'removed' | 'added';
  /** A Rev B record brought into Rev A's unit and position. */
  _normEnt?: DXFEntity;
  _diffSubSegments?: PrimitiveSegment[];
  _commonSubSegments?: PrimitiveSegment[];
  _diffBBox?: Box;
  /** Positions of the changed records in the referenced block. */
  _diffSubIndices?: Set<number>;
}

interface EntityBase extends EntityStyle, ComparisonMarks {
  /** Unique within the drawing. Records inside blocks have none. */
  _id?: string;
  _cachedBBox?: Box;
  elevation?: number;
  /** Extrusion height. */
  thickness?: number;
  /** Groups of its type that no edit here bears on, such as the slant of a text. They are saved as they were read. */
  carried?: GroupPair[];
}

export interface LineEntity extends EntityBase, LineSegment {
  z1?: number;
  z2?: number;
}

export interface CircleEntity extends EntityBase {
  type: 'CIRCLE';
  cx: number;
  cy: number;
  z?: number;
  r: number;
}

export interface ArcEntity extends EntityBase, ArcSegment {}

export interface EllipseEntity extends EntityBase {
  type: 'ELLIPSE';
  cx: number;
  cy: number;
  /** The end of the major axis, from the centre. With `ratio` it defines `rx`, `ry` and `rotation`. */
  mx: number;
  my: number;
  ratio: number;
  rx: number;
  ry: number;
  /** Radians, like the two parameters. */
  rotation: number;
  startParam: number;
  endParam: number;
}

/** The exact curve of a spline. */
export interface Nurbs {
  degree: number;
  knots: number[];
  /** One per control point; absent when all are 1. */
  weights?: number[];
  /** Present when the record's `points` are fit points, and empty when the file gave only those. */
  controlPoints?: Vertex[];
  /** The fit points that `controlPoints` were solved for, by which an edit is noticed. */
  solvedFor?: Vertex[];
}

interface PathFields extends EntityBase {
  points: Vertex[];
  closed?: boolean;
  /** The drawn outline. Read it through `outlineOf`: where it is absent, `points` are the outline. */
  renderPoints?: Vertex[];
  /** The very list `points`. */
  ctrlPoints?: Vertex[];
  /** Bulges by vertex, for vertices that carry none themselves. Read them through `bulgeAt`. */
  bulges?: number[];
  /** One even width, or the start and end width of each edge as read. Compared and saved, but not drawn. */
  widths?: number[];
  /** `points` are points on the curve rather than control points. */
  _isFitSpline?: boolean;
  /** Without it a spline is only smoothed. */
  nurbs?: Nurbs;
}

/** Of a leader, as its file has it. */
export interface ArrowHead {
  /** In drawing units. */
  size: number;
  /** The block that it is drawn with; empty for a filled arrow. */
  blockName: string;
}

export interface PolylineEntity extends PathFields {
  type: 'LWPOLYLINE';
  /** Drawn with an arrow head at the first point. */
  isLeader?: boolean;
  /** Saved, but not drawn so. A leader drawn here has none. */
  arrowHead?: ArrowHead;
  /** Splines read from a file are polylines with this flag; test with `isSplinePath`. */
  isSpline?: boolean;
  is3DFace?: boolean;
  /** `points` with their heights, for a face or a 3D polyline. */
  points3D?: Vertex3D[];
  /** Its linetype runs on round the vertices. Saved, but not drawn so. */
  unbrokenDashes?: boolean;
  /** The vertices of an old-style POLYLINE whose arcs were expanded into `points`; saved while they still agree. */
  arcVertices?: Vertex[];
}

/** A spline drawn in the editor. */
export interface SplineEntity extends PathFields {
  type: 'SPLINE';
}

export type PathEntity = PolylineEntity | SplineEntity;

export interface SolidEntity extends EntityBase {
  type: 'SOLID';
  /** In outline order, which is not the file's. */
  points: Vertex[];
}

export interface HatchEntity extends EntityBase {
  type: 'HATCH';
  solid: boolean;
  patternName?: string;
  /** One closed list per polyline path, one open list per edge of an edge path. */
  loops: Vertex[][];
  /** A copy of the first loop. */
  points: Vertex[];
  /** The exact boundary as read; saved while `loops` still agree with it. */
  boundary?: HatchBoundary;
  /** The pattern definition as read. */
  patternGroups?: GroupPair[];
}

export interface PointEntity extends EntityBase {
  type: 'POINT';
  x: number;
  y: number;
}

/** Copies of a block on a grid that turns with the insert but is not scaled by it. */
export interface InsertArray {
  columns: number;
  rows: number;
  columnSpacing: number;
  rowSpacing: number;
}

export interface InsertEntity extends EntityBase {
  type: 'INSERT';
  blockName: string;
  x: number;
  y: number;
  scaleX: number;
  scaleY: number;
  rotation: number;
  /** Absent for a single reference. */
  array?: InsertArray;
}

/** What a CAD program needs, besides the two definition points, to measure a dimension again. */
export interface DimensionDefinition {
  /** Group 70: the kind in the low three bits, flags above. */
  flags: number;
  styleName: string;
  /** Those that the style allows a length. */
  decimals?: number;
  /** The points of groups 10, 15 and 16, whose meaning depends on the kind. */
  linePoint: Vertex;
  curvePoint: Vertex;
  arcPoint: Vertex;
  /** Radians for the angular kinds. */
  measurement: number;
  /** Group 1 as read, and the text it was shown as. */
  rawText: string;
  shownText: string;
}

export interface DimensionEntity extends EntityBase {
  type: 'DIMENSION';
  /** The block that holds the drawn dimension, in drawing coordinates. */
  blockName?: string;
  /** Group 12, by which that block is off. Reading ends by giving such a dimension a block that is not. */
  _pictureShift?: Vertex;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  textX: number;
  textY: number;
  /** The text position again. */
  x: number;
  y: number;
  /** The direction that a rotated dimension measures in, or the x axis of an ordinate one. */
  rotation?: number;
  text: string;
  /** Of a dimension without a definition that runs from a centre to the rim. Any other of those is aligned. */
  radialKind?: 'radius' | 'diameter';
  definition?: DimensionDefinition;
}

export type HorizontalMode = 'left' | 'center' | 'right';
export type VerticalMode = 'baseline' | 'bottom' | 'middle' | 'top';

export interface TextEntity extends EntityBase {
  type: 'TEXT';
  /** Plain text, lines separated by line feeds. */
  text: string;
  /** The anchor; `hMode` and `vMode` say where it sits on the text. */
  x: number;
  y: number;
  height: number;
  rotation?: number;
  isMText?: boolean;
  textStyle?: string;
  /** The style's font shows small letters as signs, which `text` spells out. */
  usesGdtFont?: boolean;
  hMode?: HorizontalMode;
  vMode?: VerticalMode;
  /** The factor that it is shown with, which may be a default or held within limits. */
  widthFactor?: number;
  /** The one that a single line is saved with, if it is another; 0 for none. */
  rawWidthFactor?: number;
  /** Bits of `TextMirror`. */
  mirrorFlags?: number;
  /** The width that aligned or fitted text must fill; 0 for none. */
  fitWidth?: number;
  /** The width at which multi-line text wraps; 0 for none. */
  boxWidth?: number;
  /** In font sizes; see `lineStepOf`. */
  lineSpacing?: number;
  /** The second point and the alignment codes as read. */
  x2?: number;
  y2?: number;
  hAlign?: number;
  vAlign?: number;
  /** The value with its formatting codes, and the height they start from; saved while they still give this text. */
  rawText?: string;
  rawHeight?: number;
}

export type DXFEntity =
  | LineEntity
  | CircleEntity
  | ArcEntity
  | EllipseEntity
  | PolylineEntity
  | SplineEntity
  | SolidEntity
  | HatchEntity
  | PointEntity
  | InsertEntity
  | DimensionEntity
  | TextEntity;

export type EntityType = DXFEntity['type'];

export type EntityOf<Type extends EntityType> = Extract<DXFEntity, { type: Type }>;

export const DEFAULT_TEXT_HEIGHT = 2.5;
export const DEFAULT_WIDTH_FACTOR = 1;
/** For a record that names none. */
export const DEFAULT_LINE_SPACING = 1.2;

export const isSplinePath = (entity: DXFEntity): boolean =>
  entity.type === 'SPLINE' || (entity.type === 'LWPOLYLINE' && entity.isSpline === true);

export const outlineOf = (path: PathEntity): Vertex[] => path.renderPoints ?? path.points;

export const bulgeAt = (path: Pick<PathEntity, 'points' | 'bulges'>, index: number): number =>
  path.points[index][2] ?? path.bulges?.[index] ?? 0;

const WORKING_FIELDS = new Set<keyof EntityBase>([
  '_cachedBBox',
  '_bbox',
  '_summary',
  '_diffKind',
  '_normEnt',
  '_diffSubSegments',
  '_commonSubSegments',
  '_diffBBox',
  '_diffSubIndices',
]);

/** A deep copy with the same `_id`, free of cached boxes and of what a comparison left on the original. */
export const cloneEntity = <Entity extends DXFEntity>(entity: Entity): Entity => copyData(entity, WORKING_FIELDS);

/** A path's outline follows from its points, and is many times as long. */
const DERIVED_FIELDS = new Set([...WORKING_FIELDS, 'renderPoints', 'ctrlPoints']);

/** What tells whether an entity still equals a clone. It shares that clone's data, which must not change. */
export const likenessOf = (clone: DXFEntity): FieldList => listFields(clone, DERIVED_FIELDS);

export const hasLikeness = (entity: DXFEntity, likeness: FieldList): boolean =>
  hasListedFields(entity, likeness, DERIVED_FIELDS);
