/*
 * Takes out of one drill layer the holes that other drill layers already hold. All hits are first
 * brought to inches, so files in different units compare. A box index then finds the near ones and
 * `isSameHole` decides. The layer is changed in place: its hits, its list of repeats and its tool
 * counts.
 */
import { distance, type Point, squareAround } from '#core/geometry';
import type { DrillHit, DrillLayer } from '../formats/excellon/types';
import type { InFileUnits } from '../geometry/bounds';
import { indexBoxes } from '../geometry/box-index';

/** Room for the rounding of both files. */
const SAME_INCHES = 0.0001;

interface Hole extends Point, Pick<DrillHit, 'plated'> {
  diameter: number;
}

const inInches = ({ x, y, diameter, plated }: DrillHit, file: InFileUnits): Hole => ({
  x: file.toInches(x),
  y: file.toInches(y),
  diameter: file.toInches(diameter),
  plated,
});

/**
 * Plating stated on one side only matches either kind; true against false does not.
 */
const isSameHole = (a: Hole, b: Hole): boolean =>
  distance(a, b) <= SAME_INCHES &&
  Math.abs(a.diameter - b.diameter) <= SAME_INCHES &&
  (a.plated ?? b.plated) === (b.plated ?? a.plated);

/** Some programs write each via into a file of its own and into that of all holes. It is drilled once. */
export function leaveOutRepeats(drill: DrillLayer, others: readonly DrillLayer[]): void {
  // `others` must not include `drill` itself, or its hits would match themselves.
  const held = others.flatMap((other) => other.hits.map((hit) => inInches(hit, other)));
  const search = indexBoxes(held, ({ x, y }) => squareAround(x, y, SAME_INCHES));
  const isRepeated = (hit: DrillHit): boolean => {
    const hole = inInches(hit, drill);
    return search(squareAround(hole.x, hole.y)).some((index) => isSameHole(hole, held[index]));
  };
  drill.repeated = drill.hits.filter(isRepeated);
  if (drill.repeated.length === 0) return;
  const repeated = new Set(drill.repeated);
  drill.hits = drill.hits.filter((hit) => !repeated.has(hit));
  for (const { tool } of repeated) {
    const usage = tool === null ? undefined : drill.toolMeta.get(tool);
    if (usage) usage.hits--;
  }
}
