/** Fillet and chamfer: how two lines are made to meet. */
import { distance, lerp, type Point } from '#core/geometry';
import { lineLineIntersection } from './intersect';
import { between, cross, dot, endOf, startOf, vectorTo } from './points';
import { COINCIDENT, type Span } from './spans';

/** Those of a line, or of a straight side of a polyline. */
export type Ends = ReturnType<typeof between>;

export interface Corner {
  /** The new ends of the first line and of the second. */
  ends: [Ends, Ends];
  /** The arc or bevel between them; none at a sharp corner. */
  link?: Span;
}

export interface Fillet extends Corner {
  fits: boolean;
}

/** The longer part of a line, from where it would cross the other one. */
interface Arm {
  vertex: Point;
  far: Point;
  length: number;
  keepsStart: boolean;
}

/** How much of an arm a fillet may take up, and how much a chamfer. */
const MAX_FILLET_SHARE = 0.95;
const MAX_CHAMFER_SHARE = 0.9;

function armOf(line: Ends, { x, y }: Point): Arm {
  const vertex = { x, y };
  const keepsStart = distance(vertex, startOf(line)) >= distance(vertex, endOf(line));
  const far = keepsStart ? startOf(line) : endOf(line);
  return { vertex, far, length: distance(vertex, far), keepsStart };
}

function armsOf(first: Ends, second: Ends): [Arm, Arm] | null {
  const vertex = lineLineIntersection(startOf(first), endOf(first), startOf(second), endOf(second), true);
  if (!vertex) return null;
  const arms: [Arm, Arm] = [armOf(first, vertex), armOf(second, vertex)];
  return arms.every(({ length }) => length >= COINCIDENT) ? arms : null;
}

const pointOn = ({ vertex, far, length }: Arm, setback: number): Point => lerp(vertex, far, setback / length);

const endsOf = ({ far, keepsStart }: Arm, near: Point): Ends => (keepsStart ? between(far, near) : between(near, far));

function cutBack([first, second]: [Arm, Arm], firstSetback: number, secondSetback: number, bulge = 0): Corner {
  const from = pointOn(first, firstSetback);
  const to = pointOn(second, secondSetback);
  return {
    ends: [endsOf(first, from), endsOf(second, to)],
    link: firstSetback > 0 || secondSetback > 0 ? { from, to, bulge } : undefined,
  };
}

/** Nothing for parallel lines. A radius that does not fit gives a sharp corner. */
export function filletCorner(first: Ends, second: Ends, radius: number): Fillet | null {
  const arms = armsOf(first, second);
  if (!arms) return null;
  if (!(radius > COINCIDENT)) return { ...cutBack(arms, 0, 0), fits: true };
  const [u, v] = arms.map(({ vertex, far }) => vectorTo(vertex, far));
  const opening = Math.atan2(cross(u, v), dot(u, v));
  const setback = radius / Math.tan(Math.abs(opening) / 2);
  if (arms.some(({ length }) => setback > MAX_FILLET_SHARE * length)) return { ...cutBack(arms, 0, 0), fits: false };
  const bulge = -Math.sign(opening) * Math.tan((Math.PI - Math.abs(opening)) / 4);
  return { ...cutBack(arms, setback, setback, bulge), fits: true };
}

/** Nothing for parallel lines. Without a second distance both lines are cut by the first. */
export function chamferCorner(first: Ends, second: Ends, d1: number, d2: number): Corner | null {
  const arms = armsOf(first, second);
  if (!arms) return null;
  const [firstSetback, secondSetback] = [d1 || 0, d2 || d1 || 0].map((wanted, i) =>
    wanted > COINCIDENT ? Math.min(wanted, MAX_CHAMFER_SHARE * arms[i].length) : 0,
  );
  return cutBack(arms, firstSetback, secondSetback);
}
