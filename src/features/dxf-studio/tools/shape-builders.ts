/** Closed polylines in the current style, not yet in any drawing. */
import { type PolylineEntity, syncEntityRenderGeometry, type Vertex } from '#engines/dxf';
import { StudioState } from '../document/state';
import { cloudVertices, donutVertices, polygonVertices, rectangleVertices } from '../geometry/shapes';
import { createBaseEntityProps } from './new-entity';

/**
 * Stands in when the height comes out as 0, which `||` treats as not given.
 */
const DEFAULT_BOX_HEIGHT = 18;

export const closedPolyline = (points: Vertex[]): PolylineEntity =>
  syncEntityRenderGeometry<PolylineEntity>({ ...createBaseEntityProps('LWPOLYLINE'), closed: true, points });

/**
 * The default thickness is read at the time of the call, so a changed setting counts from the next
 * shape on.
 */
const extruded = (points: Vertex[], thickness = StudioState.defaultThickness): PolylineEntity => ({
  ...closedPolyline(points),
  elevation: StudioState.defaultElevation,
  thickness,
});

/**
 * Leaving `sides` out gives a hexagon, while passing 0 takes the number set in StudioState.
 */
export const createRegularPolygon = (cx: number, cy: number, x: number, y: number, sides = 6): PolylineEntity =>
  extruded(polygonVertices({ x: cx, y: cy }, { x, y }, sides || StudioState.polygonSides));

export const createDonutEntity = (
  cx: number,
  cy: number,
  innerRadius = StudioState.donutInnerR,
  outerRadius = StudioState.donutOuterR,
): PolylineEntity => extruded(donutVertices({ x: cx, y: cy }, innerRadius, outerRadius));

/**
 * An omitted height is box3dHeight; a height of 0, passed or set there, becomes 18.
 */
export const create3DBoxEntity = (
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  height = StudioState.box3dHeight,
): PolylineEntity => extruded(rectangleVertices({ x: x1, y: y1 }, { x: x2, y: y2 }), height || DEFAULT_BOX_HEIGHT);

/**
 * Stays flat: it bypasses `extruded`, so the default elevation and thickness are not applied.
 */
export const createRevisionCloud = (x1: number, y1: number, x2: number, y2: number): PolylineEntity =>
  closedPolyline(cloudVertices({ x: x1, y: y1 }, { x: x2, y: y2 }));
