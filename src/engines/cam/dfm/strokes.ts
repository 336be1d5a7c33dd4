import { clamp, distance, type Point } from '#core/geometry';
import type { Trace } from './copper';

/** Just off an edge. */
const OFF_EDGE_MILS = 0.2;
const FEWEST_PROBES = 3;
const MOST_PROBES = 12;

/** A place along a stroke, standing for `length` of it. */
export interface Probe {
  at: Point;
  length: number;
  /** The place this far to the left of it, or to the right when negative. */
  beside: (reach: number) => Point;
}

export function probesAlong({ path, width }: Trace): Probe[] {
  return path.slice(1).flatMap((to, index) => {
    const from = path[index];
    const whole = distance(from, to);
    if (whole === 0) return [];
    // The pieces of an arc are short.
    const count = path.length > 2 ? 1 : clamp(Math.round(whole / width), FEWEST_PROBES, MOST_PROBES);
    const along = { x: (to.x - from.x) / whole, y: (to.y - from.y) / whole };
    return Array.from({ length: count }, (_, probe): Probe => {
      const reach = (whole * (probe + 0.5)) / count;
      const at = { x: from.x + along.x * reach, y: from.y + along.y * reach };
      return { at, length: whole / count, beside: (side) => ({ x: at.x - along.y * side, y: at.y + along.x * side }) };
    });
  });
}

/** Whether copper goes on beside a stroke, on one side at least, until it is `total` wide. */
export const isWidened = ({ beside }: Probe, width: number, total: number, isSolid: (at: Point) => boolean): boolean =>
  [1, -1].some((side) =>
    [width / 2 + OFF_EDGE_MILS, total - width / 2].every((reach) => isSolid(beside(side * reach))),
  );

export const lengthOf = (probes: readonly Probe[]): number => probes.reduce((sum, { length }) => sum + length, 0);
