/** How a pair was edited, in the steps in which a row tells it. What the first ones leave out, the last must name. */
import { type Box, distance, type Point } from '#core/geometry';
import { boxOfVertices } from '../geometry/vertices';
import { bulgeAt, type DXFEntity, isSplinePath, type Vertex } from '../model/entities';
import type { Change } from './match';
import { scaleAndOffsetEnt } from './normalize';

/** What tells an entity from others of its kind, with the sign that goes before it. */
export interface SizeChange {
  sign: string;
  was: string;
  is: string;
}

export interface Step {
  /** Nothing when no single way is true of all of it. */
  way?: Point;
  /** What the old entity would be if no more had been done to it. */
  told: DXFEntity;
}

export interface PairEdit extends Step {
  size: SizeChange;
  /** What else is not as it was. It may be more than has a name, and then this is empty; nothing when that was all. */
  rest?: string;
  /** What was done to the contents of its block. */
  inside?: string;
}

const STAYED: Point = { x: 0, y: 0 };

/** Of a length whose ends went this far. One that keeps an end or its middle has only grown. */
const shiftOf = (start: number, end: number, reach: number): number =>
  Math.min(Math.abs(start), Math.abs(end)) <= reach ? 0 : (start + end) / 2;

/** Which way the middle of a box has gone, and how much the box has grown. */
export function travel(before: Box, after: Box, reach: number): { shift: Point; growth: Point } {
  const [left, right] = [after.minX - before.minX, after.maxX - before.maxX];
  const [bottom, top] = [after.minY - before.minY, after.maxY - before.maxY];
  const shift = { x: shiftOf(left, right, reach), y: shiftOf(bottom, top, reach) };
  return { shift, growth: { x: Math.abs(right - left), y: Math.abs(top - bottom) } };
}

/** What these are placed by, whatever their size. */
function anchorOf(entity: DXFEntity): Point | undefined {
  if ('cx' in entity) return { x: entity.cx, y: entity.cy };
  return entity.type === 'TEXT' || entity.type === 'INSERT' ? entity : undefined;
}

function wayOfAnchor({ moved: old }: Change, { moved: now }: Change): Point | undefined {
  const [from, to] = [anchorOf(old), anchorOf(now)];
  return from && to && { x: to.x - from.x, y: to.y - from.y };
}

/** An arc in an outline that bends the other way does not move it. */
const bodyOf = ({ moved, box }: Change): Box => ('points' in moved ? boxOfVertices(moved.points) : box);

/** One that points elsewhere cannot be said to have gone some way. */
function isTurned(a: DXFEntity, b: DXFEntity, tolerance: number): boolean {
  if (a.type !== 'LINE' || b.type !== 'LINE') return false;
  const [run, rise] = [a.x2 - a.x1, a.y2 - a.y1];
  return Math.abs(run * (b.y2 - b.y1) - rise * (b.x2 - b.x1)) > tolerance * Math.hypot(run, rise);
}

function wayOfAll(before: Change, after: Change, tolerance: number): Point {
  const anchored = wayOfAnchor(before, after);
  if (anchored) return anchored;
  const { shift, growth } = travel(bodyOf(before), bodyOf(after), tolerance);
  const hasGrown = Math.max(growth.x, growth.y) > tolerance;
  return hasGrown || isTurned(before.moved, after.moved, tolerance) ? STAYED : shift;
}

function wayOfResized(before: Change, after: Change, tolerance: number): Point | undefined {
  const [old, now] = [before.moved, after.moved];
  if (old.type === 'DIMENSION' && now.type === 'DIMENSION') {
    const [first, second] = [
      { x: now.x1 - old.x1, y: now.y1 - old.y1 },
      { x: now.x2 - old.x2, y: now.y2 - old.y2 },
    ];
    // One that measures something else has followed the part, whose own row tells which way.
    return distance(first, second) <= tolerance ? first : STAYED;
  }
  if (isTurned(old, now, tolerance)) return STAYED;
  const anchored = wayOfAnchor(before, after);
  // The centre of a fillet goes elsewhere when its radius grows.
  if (anchored && (now.type !== 'ARC' || distance(anchored, STAYED) <= tolerance)) return anchored;
  const { shift, growth } = travel(bodyOf(before), bodyOf(after), tolerance);
  const isClear = (axis: keyof Point): boolean => Math.min(growth[axis], Math.abs(shift[axis])) <= tolerance;
  return isClear('x') && isClear('y') ? shift : undefined;
}

/** Along each axis, all of it grew alike, or what lies beyond a cut went along and the rest stayed. */
function isStretched(from: readonly Vertex[], to: readonly Vertex[], tolerance: number): boolean {
  const follows = (axis: 0 | 1): boolean => {
    const steps = from.map((vertex, i) => ({ at: vertex[axis], shift: to[i][axis] - vertex[axis] }));
    steps.sort((a, b) => a.at - b.at);
    const [first, last] = [steps[0], steps[steps.length - 1]];
    const growth = (last.shift - first.shift) / (last.at - first.at || 1);
    const differs = (shift: number, expected: number): boolean => Math.abs(shift - expected) > tolerance;
    const cut = steps.findIndex(({ shift }) => differs(shift, first.shift));
    const isCut = cut > 0 && steps[cut].at - steps[cut - 1].at > tolerance;
    return (
      cut < 0 ||
      (isCut && !steps.slice(cut).some(({ shift }) => differs(shift, last.shift))) ||
      !steps.some(({ at, shift }) => differs(shift, first.shift + growth * (at - first.at)))
    );
  };
  return from.length === to.length && from.length > 0 && follows(0) && follows(1);
}

/** The old entity with the size or the wording of the new one. */
function resized(old: DXFEntity, now: DXFEntity, tolerance: number): DXFEntity {
  if (old.type === 'CIRCLE' && now.type === 'CIRCLE') return { ...old, r: now.r };
  if (old.type === 'ARC' && now.type === 'ARC') return { ...old, cx: now.cx, cy: now.cy, r: now.r };
  if (old.type === 'ELLIPSE' && now.type === 'ELLIPSE') return { ...old, rx: now.rx, ry: now.ry };
  if (old.type === 'INSERT' && now.type === 'INSERT') return { ...old, blockName: now.blockName };
  // It is drawn anew for what it reads.
  if (old.type === 'DIMENSION' && now.type === 'DIMENSION') return { ...now, invisible: old.invisible };
  if (old.type === 'TEXT' && now.type === 'TEXT') {
    const { text, rawText, isMText, usesGdtFont, boxWidth } = now;
    return { ...old, text, rawText, isMText, usesGdtFont, boxWidth };
  }
  if (old.type === 'LINE' && now.type === 'LINE' && !isTurned(old, now, tolerance)) {
    const { x1, y1, x2, y2 } = now;
    return { ...old, x1, y1, x2, y2 };
  }
  if (old.type === 'HATCH' && now.type === 'HATCH' && isStretched(old.loops.flat(), now.loops.flat(), tolerance))
    return { ...old, loops: now.loops, points: now.points };
  if (old.type === 'SOLID' && now.type === 'SOLID' && isStretched(old.points, now.points, tolerance))
    return { ...old, points: now.points };
  if (
    old.type === 'LWPOLYLINE' &&
    now.type === 'LWPOLYLINE' &&
    !isSplinePath(old) &&
    isStretched(old.points, now.points, tolerance)
  ) {
    const bulges = old.points.map((_, i) => bulgeAt(old, i));
    return { ...old, points: now.points.map(([x, y], i) => [x, y, bulges[i]]) };
  }
  return old;
}

const shifted = ({ moved }: Change, { x, y }: Point): DXFEntity => scaleAndOffsetEnt(moved, { ratio: 1, dx: x, dy: y });

export function movedOnly(before: Change, after: Change, tolerance: number): Required<Step> {
  const way = wayOfAll(before, after, tolerance);
  return { way, told: shifted(before, way) };
}

export function movedAndResized(before: Change, after: Change, tolerance: number): Step {
  const way = wayOfResized(before, after, tolerance);
  return { way, told: resized(shifted(before, way ?? STAYED), after.moved, tolerance) };
}
