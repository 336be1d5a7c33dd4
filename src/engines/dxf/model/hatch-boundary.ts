import type { Vertex } from './entities';

interface LineEdge {
  kind: 'line';
  start: Vertex;
  end: Vertex;
}

/** Degrees as the file has them: a clockwise edge counts its angles clockwise too. */
interface Sweep {
  startAngle: number;
  endAngle: number;
  anticlockwise: boolean;
}

export interface ArcEdge extends Sweep {
  kind: 'arc';
  centre: Vertex;
  radius: number;
}

export interface EllipseEdge extends Sweep {
  kind: 'ellipse';
  centre: Vertex;
  majorAxis: Vertex;
  ratio: number;
}

export interface SplineEdge {
  kind: 'spline';
  degree: number;
  periodic: boolean;
  knots: number[];
  controlPoints: Vertex[];
  weights?: number[];
}

export type HatchEdge = LineEdge | ArcEdge | EllipseEdge | SplineEdge;

/** `flags` is group 92, which also tells outer paths from islands. */
export type HatchPath = { flags: number; vertices: Vertex[] } | { flags: number; edges: HatchEdge[] };

/** The bit of a path's flags that says it is a polyline. */
export const POLYLINE_PATH = 2;

/** The boundary of a hatch in its own coordinates, as the file gives it. */
export interface HatchBoundary {
  paths: HatchPath[];
  /** The hatch's x axis runs against the drawing's. */
  mirrored: boolean;
}
