import { type Box, boxSpan, type Point } from '#core/geometry';
import { median } from '#core/numbers';
import type { DXFParser } from '../model/drawing';
import { unitRatio } from '../model/units';

/** Entities of a kind and size that many others have would vote for every shift there is. */
const MOST_ALIKE = 24;
/** Of the longer side of Rev A: within this, two sizes or two shifts are the same. */
const PRECISION = 1e-5;
const LEAST_VOTES = 3;
/** Of the entities that could vote. */
const LEAST_SHARE = 0.3;

function boxesByShape(drawing: DXFParser, ratio: number, step: number): Map<string, Box[]> {
  const shapes = new Map<string, Box[]>();
  for (const entity of drawing.entities) {
    const { minX, minY, maxX, maxY } = drawing.getEntityBBox(entity);
    const size = [maxX - minX, maxY - minY].map((side) => Math.round((side * ratio) / step));
    const key = `${entity.type} ${size}`;
    const alike = shapes.get(key) ?? [];
    shapes.set(key, alike);
    alike.push({ minX: minX * ratio, minY: minY * ratio, maxX: maxX * ratio, maxY: maxY * ratio });
  }
  return shapes;
}

/** The shift, in Rev A's unit, under which most entities of Rev B lie on their like in Rev A. Nothing where few agree. */
export function findEntityShift(revA: DXFParser, revB: DXFParser): Point | undefined {
  const step = PRECISION * boxSpan(revA.bounds);
  if (!(step > 0 && Number.isFinite(step))) return undefined;
  const shapesB = boxesByShape(revB, unitRatio(revA, revB), step);
  const votes = new Map<string, Point[]>();
  let voters = 0;
  for (const [shape, boxesA] of boxesByShape(revA, 1, step)) {
    const boxesB = shapesB.get(shape) ?? [];
    if (boxesB.length === 0 || Math.max(boxesA.length, boxesB.length) > MOST_ALIKE) continue;
    voters += Math.min(boxesA.length, boxesB.length);
    for (const a of boxesA) {
      for (const b of boxesB) {
        const shift = { x: a.minX - b.minX, y: a.minY - b.minY };
        const key = `${Math.round(shift.x / step)} ${Math.round(shift.y / step)}`;
        const alike = votes.get(key) ?? [];
        votes.set(key, alike);
        alike.push(shift);
      }
    }
  }
  const winner = [...votes.values()].reduce((best, alike) => (alike.length > best.length ? alike : best), []);
  if (winner.length < Math.max(LEAST_VOTES, LEAST_SHARE * voters)) return undefined;
  return { x: median(winner.map(({ x }) => x)), y: median(winner.map(({ y }) => y)) };
}
