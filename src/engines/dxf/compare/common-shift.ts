import type { Point } from '#core/geometry';
import { median } from '#core/numbers';
import type { DXFEntity } from '../model/entities';
import type { DXFEntityDiff } from './compare';

/** Of the removed entities; each is held against all the added ones. */
const MAX_SAMPLES = 200;

/**
 * The exact shift of Rev B that `guess` stands for: the one, within `reach` of it, that lays added entities on removed
 * ones of their kind and size. Without any such pair it is the guess. The diff must still own its marks.
 */
export function commonShift({ removed, added }: DXFEntityDiff, guess: Point, reach: number): Point {
  function shiftBetween({ type, _bbox: a }: DXFEntity, { type: other, _bbox: b }: DXFEntity): Point[] {
    if (!a || !b || type !== other) return [];
    const fits = (shift: number, guessed: number) => Math.abs(shift - guessed) <= reach;
    const [x, y] = [a.minX - b.minX, a.minY - b.minY];
    return fits(x, guess.x) && fits(y, guess.y) && fits(a.maxX - b.maxX, guess.x) && fits(a.maxY - b.maxY, guess.y)
      ? [{ x, y }]
      : [];
  }
  const stride = Math.ceil(removed.length / MAX_SAMPLES);
  const samples = removed.filter((_, index) => index % stride === 0);
  const shifts = samples.flatMap((before) => added.flatMap((after) => shiftBetween(before, after)));
  return shifts.length > 0 ? { x: median(shifts.map(({ x }) => x)), y: median(shifts.map(({ y }) => y)) } : guess;
}
