/** The tools that go on from point to point until they are told to stop. */
import { distance, type Point } from '#core/geometry';
import type { Vertex } from '#engines/dxf';
import { logCommand } from '../document/command-log';
import { StudioState } from '../document/state';
import { between } from '../geometry/points';
import { straightVertices } from '../geometry/shapes';
import { COINCIDENT } from '../geometry/spans';
import { addEntities, createBaseEntityProps } from './new-entity';
import { collectPoint, type Tool } from './tool';
import { shownPoint } from './wording';

/**
 * Reduces each point to a bare [x, y] pair in a new array, so the entity shares no point objects
 * with the pending path.
 */
const plainVertices = (points: readonly Point[]): Vertex[] => points.map(({ x, y }) => [x, y]);

export const lineTool: Tool = {
  words: ['L', 'LINE'],
  prompt: () => 'LINE: Click start point, then next point(s). Press Enter or Esc to finish.',
  draws: true,
  // Each click after the first adds one LINE as an undo step of its own. Clicks at (0,0), (10,0)
  // and (10,5) give two lines, the second starting where the first ended. Returning nothing keeps
  // the tool in hand.
  click(end) {
    const start = StudioState.tempPoints.at(-1);
    // A repeated click in the same place, as in a double-click, is dropped before it is stored; it
    // would otherwise make a line without length.
    if (start && distance(start, end) <= COINCIDENT) return;
    // The end is stored even for the first click, because the next click and the ortho lock both
    // measure from the last pending point.
    StudioState.tempPoints.push(end);
    if (!start) return;
    addEntities('Draw Line', { ...createBaseEntityProps('LINE'), ...between(start, end) });
    logCommand(`LINE segment ${shownPoint(start)} → ${shownPoint(end)}. Click next point or press Esc.`);
  },
};

export const polylineTool: Tool = {
  words: ['PL', 'PLINE', 'POLYLINE'],
  prompt: () => 'PLINE: Click vertices to draw LWPOLYLINE. Press Enter or double-click to finish.',
  draws: true,
  click: collectPoint,
  // The points arrive already removed from the pending ones, at least two of them, and with the
  // layer checked by finishMultiVertexTool.
  finish(points, closed) {
    addEntities('Draw Polyline', { ...createBaseEntityProps('LWPOLYLINE'), closed, points: straightVertices(points) });
    logCommand(`Created LWPOLYLINE with ${points.length} vertices${closed ? ' (Closed)' : ''}.`);
  },
};

export const splineTool: Tool = {
  words: ['SPL', 'SPLINE'],
  prompt: () => 'SPLINE: Click control points, then press Enter or double-click to finish.',
  draws: true,
  click: collectPoint,
  // Takes no notice of the request to close, so a spline comes out the same either way.
  finish(points) {
    addEntities('Draw Spline', { ...createBaseEntityProps('SPLINE'), points: plainVertices(points) });
    logCommand(`Created SPLINE with ${points.length} control points.`);
  },
};

export const hatchTool: Tool = {
  words: ['H', 'HATCH'],
  prompt: () => 'HATCH / SOLID: Click polygon boundary vertices, then press Enter to fill.',
  draws: true,
  click: collectPoint,
  finish(points) {
    // The caller only ensures two points, but an area needs three. The pending points are gone by
    // now, so a shorter boundary is discarded.
    if (points.length < 3) return;
    // `points` names each corner once, while the loop repeats the first to close the ring: clicks
    // A, B, C give the loop A, B, C, A.
    const boundary = { closed: true, points: plainVertices(points), loops: [plainVertices([...points, points[0]])] };
    addEntities('Draw Hatch', { ...createBaseEntityProps('HATCH'), solid: true, ...boundary });
    logCommand(`Created HATCH fill with ${points.length} boundary vertices.`);
  },
};
