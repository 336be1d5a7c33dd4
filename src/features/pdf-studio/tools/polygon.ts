/** The tools that are clicked vertex by vertex. */
import { distance, type Point } from '#core/geometry';
import { toPoint, toVertex } from '../annotations/geometry';
import { here, screenPixels } from '../annotations/page-records';
import { addAnn, addMeasurement } from '../annotations/store';
import type { AnnOf, Shape, Vertex } from '../annotations/types';
import { studioChanged } from '../document/events';
import type { StudioDocument } from '../document/state';
import { st } from '../document/status';
import { MEASURE_COLOURS } from '../paint/measurements';
import type { ToolId } from './catalog';
import type { Gesture, PagePointer, ToolHandler } from './handler';
import { fillStyle, penStyle, showPending } from './shapes';
import { activeTool, dropPendingShapes, styleFields, toolState } from './state';

/** In screen pixels. */
const CLOSING_REACH = 10;
/**
 * A press this close to the last vertex places no new one, so the second press of a double click
 * adds no duplicate before the outline is finished.
 */
const REPEAT_REACH = 2;
/**
 * Up to this distance from the first vertex, an area drag counts as a click and leaves just that
 * vertex.
 */
const RECTANGLE_DRAG = 8;

const THREE_POINT_TEXTS = {
  angle: { name: '3-Point Angle', done: 'Measured 3-Point Angle (°).' },
  rad3: { name: '3-Point Circle ⌀/R', done: 'Measured 3-Point Circle Diameter & Radius (⌀ / R).' },
};

type ThreePointKind = keyof typeof THREE_POINT_TEXTS;

const polygonThrough = (pts: readonly Vertex[]): AnnOf<'poly'> => ({ t: 'poly', pts, ...penStyle(), ...fillStyle() });

const areaThrough = (pts: readonly Vertex[]): AnnOf<'area'> => ({
  t: 'area',
  pts,
  closed: true,
  color: styleFields.color,
  size: styleFields.size,
});

/**
 * Drawn in the fixed colour of its kind, not in the style chosen in the ribbon.
 */
const threePoints = (t: ThreePointKind, pts: readonly Vertex[]): AnnOf<ThreePointKind> => ({
  t,
  pts,
  color: MEASURE_COLOURS[t],
  size: 2,
});

function shapeThrough(pts: readonly Vertex[]): Shape {
  const tool = activeTool();
  if (tool === 'angle' || tool === 'rad3') return threePoints(tool, pts);
  return tool === 'area' ? areaThrough(pts) : polygonThrough(pts);
}

/**
 * Stores the list as given and redraws the preview; an empty list clears it. Keep the vertices
 * already placed as the same objects: rewinding compares them by identity to tell whose outline it
 * is.
 */
export function setVertices(pts: readonly Vertex[]): void {
  toolState().polyPts = pts;
  showPending(pts.length > 0 ? shapeThrough(pts) : null);
  // An outline that can be finished is unsaved work.
  studioChanged.emit();
}

/**
 * The pointer's place goes into a copy for the preview, so `polyPts` holds just what was clicked.
 */
function stretchTo({ at }: PagePointer): void {
  const { polyPts } = toolState();
  if (polyPts.length > 0) showPending(shapeThrough([...polyPts, toVertex(at)]));
}

/**
 * Two vertices make an open line, which a polygon may be; an area needs three.
 */
const isPolygon = (tool: ToolId, { length }: readonly Vertex[]): boolean =>
  (tool === 'poly' && length >= 2) || (tool === 'area' && length >= 3);

export const canFinishPolygon = (): boolean => isPolygon(toolState().tool, toolState().polyPts);

/** Whether a polygon or area waits to be finished, on whichever page. */
export function holdsPolygon(document: StudioDocument): boolean {
  const { tool, polyPts, begun } = toolState(document);
  // Outlines begun on other pages are measured by the current tool's minimum too.
  return isPolygon(tool, polyPts) || [...begun.values()].some((shape) => isPolygon(tool, shape.polyPts));
}

/** Too few vertices are dropped. */
function addPolygon(tool: ToolId, pts: readonly Vertex[], place = here()): void {
  if (!isPolygon(tool, pts)) return;
  if (tool === 'area') addMeasurement(areaThrough(pts), undefined, place);
  else addAnn({ ...polygonThrough(pts), closed: pts.length >= 3 }, false, place);
}

/** Adds the polygon or area being drawn. */
export function finishPolygonTool(): void {
  // The list is read first, because `setVertices` replaces it in the state.
  const { tool, polyPts } = toolState();
  setVertices([]);
  addPolygon(tool, polyPts);
}

/** Adds every polygon or area that waits to be finished, on whichever page. */
export function finishPolygons(document: StudioDocument): void {
  // Without an outline that can be finished, a lone first vertex stays pending.
  if (!holdsPolygon(document)) return;
  const { tool, page, polyPts, begun } = toolState(document);
  dropPendingShapes(document);
  addPolygon(tool, polyPts, { document, page });
  for (const [otherPage, shape] of begun) addPolygon(tool, shape.polyPts, { document, page: otherPage });
}

/**
 * With no vertex there is nothing to be near, so the first press is placed.
 */
const isNear = (at: Point, vertex: Vertex | undefined, pixels: number): boolean =>
  vertex !== undefined && distance(at, toPoint(vertex)) <= screenPixels(pixels);

/** An area that is dragged from its first vertex is a rectangle. */
function dragRectangle(from: Point): Gesture {
  // Dragging from (10, 10) to (60, 40) gives the corners (10, 10), (60, 10), (60, 40) and (10,
  // 40). Once the state no longer holds exactly one vertex, there is no rectangle.
  const rectangleTo = ({ at }: PagePointer): AnnOf<'area'> | undefined =>
    toolState().polyPts.length === 1 && !isNear(at, toVertex(from), RECTANGLE_DRAG)
      ? areaThrough([toVertex(from), [at.x, from.y], toVertex(at), [from.x, at.y]])
      : undefined;
  return {
    move(pointer) {
      const rectangle = rectangleTo(pointer);
      if (rectangle) showPending(rectangle);
      else stretchTo(pointer);
    },
    release(pointer) {
      const rectangle = rectangleTo(pointer);
      // The first vertex stays, and the area goes on click by click.
      if (!rectangle) return;
      setVertices([]);
      addMeasurement(rectangle);
    },
  };
}

export const polygonTool: ToolHandler = {
  press(pointer) {
    const { at } = pointer;
    const { polyPts } = toolState();
    // If this closing press begins a double click, the second press starts a new outline with one
    // vertex, and `doubleClick` then drops that as too short.
    if (polyPts.length >= 3 && isNear(at, polyPts[0], CLOSING_REACH)) {
      finishPolygonTool();
      return undefined;
    }
    if (!isNear(at, polyPts.at(-1), REPEAT_REACH)) setVertices([...polyPts, toVertex(at)]);
    stretchTo(pointer);
    // Without a gesture the router sends later moves to `hover`, which stretches the outline. Just
    // the first vertex of an area can become a rectangle.
    return activeTool() === 'area' && toolState().polyPts.length === 1 ? dragRectangle(at) : undefined;
  },
  hover: stretchTo,
  doubleClick: finishPolygonTool,
};

export const threePointTool = (kind: ThreePointKind): ToolHandler => ({
  click(pointer) {
    const { name, done } = THREE_POINT_TEXTS[kind];
    const pts = [...toolState().polyPts, toVertex(pointer.at)];
    // The second click makes two points and asks for point 3; the third clears the pending points
    // and adds the measurement.
    if (pts.length < 3) {
      setVertices(pts);
      stretchTo(pointer);
      st(`${name}: Point ${pts.length} of 3 placed — click point ${pts.length + 1}.`);
    } else {
      setVertices([]);
      addMeasurement(threePoints(kind, pts));
      st(done);
    }
  },
  hover: stretchTo,
});
