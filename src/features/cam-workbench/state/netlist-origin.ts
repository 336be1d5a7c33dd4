/** A netlist is often exported from another origin than the plots. Its holes are those that are drilled. */
import type { Point } from '#core/geometry';
import { transformBox, translation } from '#core/matrix';
import { MILS_PER_INCH } from '#core/numbers';
import { type ExcellonParser, findShift, type IPCD356Parser } from '#engines/cam';

/** Mils by which a file may round a place. */
const ROUNDING = 2;
/** Enough to tell whether the netlist lies right, as it mostly does. */
const SAMPLE = 100;

const isNear = (a: Point, b: Point): boolean => Math.abs(a.x - b.x) < ROUNDING && Math.abs(a.y - b.y) < ROUNDING;

export function layOnHoles(netlist: IPCD356Parser, drills: readonly ExcellonParser[]): void {
  const drilled = drills.flatMap((drill) => {
    const mils = drill.toInches(MILS_PER_INCH);
    return drill.hits.map(({ x, y }) => ({ x: x * mils, y: y * mils }));
  });
  const holes = netlist.records
    .filter(({ holeDiaIn }) => holeDiaIn > 0)
    .map(({ xIn, yIn }) => ({ x: xIn * MILS_PER_INCH, y: yIn * MILS_PER_INCH }));
  const sample = holes.filter((_, index) => index % Math.ceil(holes.length / SAMPLE) === 0);
  if (2 * sample.filter((hole) => drilled.some((other) => isNear(hole, other))).length >= sample.length) return;
  const shift = findShift(drilled, holes);
  if (!shift) return;
  for (const record of netlist.records) {
    record.xIn += shift.x;
    record.yIn += shift.y;
  }
  netlist.bounds = transformBox(translation(shift.x, shift.y), netlist.bounds);
}
