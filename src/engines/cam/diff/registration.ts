/** Where Rev B's board lies when its files were plotted from another origin. */
import { clamp, type Point } from '#core/geometry';
import { MILS_PER_INCH, median } from '#core/numbers';
import type { LayerParses } from '../stack/entries';

type Revision = readonly (Partial<LayerParses> | null)[];

const MOST_PAIRS = 3_000_000;
const [LEAST_SAMPLE, LARGEST_SAMPLE] = [40, 400];
/** With more, even the least sample would give more moves than can be counted. */
const MOST_PLACES = 300_000;
/** Below this share of the sample, the pads that meet may do so by chance. */
const LEAST_SHARE = 0.3;
/** Of a move in mils, whose two parts make one number for a faster count. */
const REACH = 2 ** 20;
/** A move between two cells has its votes in both. */
const NEIGHBOURS = [-1, 0, 1].flatMap((x) => [-1, 0, 1].map((y) => x * REACH + y));

/** Files of other units or digits put the same pad this far off, in mils. */
const ROUNDING = 0.1;

const cellOf = (x: number, y: number): number => Math.round(x) * REACH + Math.round(y);

/** Where the pads and holes lie, in mils. A pad counts once, on however many layers it is. */
function placesOn(layers: Revision): Point[] {
  const places = new Map<number, Point>();
  for (const layer of layers) {
    const { parsedGbr, parsedDrl } = layer ?? {};
    const pads = parsedGbr?.commands.filter((command) => command.op === 'FLASH') ?? parsedDrl?.hits ?? [];
    const mils = ((parsedGbr ?? parsedDrl)?.toInches(1) ?? 0) * MILS_PER_INCH;
    for (const { x, y } of pads) places.set(cellOf(x * mils, y * mils), { x: x * mils, y: y * mils });
  }
  return [...places.values()];
}

/**
 * The move that lays the second places on the first, by a vote of all their pairs; all are in mils, the answer in inches.
 * There is none when they lie right already, or when no move brings enough of them together.
 */
export function findShift(placesA: readonly Point[], placesB: readonly Point[]): Point | undefined {
  if (placesB.length > MOST_PLACES) return undefined;
  const size = clamp(Math.floor(MOST_PAIRS / placesB.length), LEAST_SAMPLE, LARGEST_SAMPLE);
  const stride = Math.ceil(placesA.length / size);
  const sample = placesA.filter((_, index) => index % stride === 0);

  // Among equals the first wins: pads in a regular grid meet others under many moves, and then the board stays.
  const votes = new Map([[0, 0]]);
  for (const a of sample) {
    for (const b of placesB) {
      const cell = cellOf(a.x - b.x, a.y - b.y);
      votes.set(cell, (votes.get(cell) ?? 0) + 1);
    }
  }
  let most = Math.max(2, sample.length * LEAST_SHARE) - 1;
  let winner: number | undefined;
  for (const [cell, count] of votes) {
    if (count * NEIGHBOURS.length < most) continue;
    const all = NEIGHBOURS.reduce((sum, neighbour) => sum + (votes.get(cell + neighbour) ?? 0), 0);
    if (all > most) [winner, most] = [cell, all];
  }
  if (winner === undefined) return undefined;

  const x = Math.round(winner / REACH);
  const y = winner - x * REACH;
  const moves = sample.flatMap((a) =>
    placesB.flatMap((b) =>
      Math.abs(a.x - b.x - x) < 2 && Math.abs(a.y - b.y - y) < 2 ? { x: a.x - b.x, y: a.y - b.y } : [],
    ),
  );
  const move = { x: median(moves.map((one) => one.x)), y: median(moves.map((one) => one.y)) };
  if (Math.hypot(move.x, move.y) < ROUNDING) return undefined;
  return { x: move.x / MILS_PER_INCH, y: move.y / MILS_PER_INCH };
}

/** The move that lays the pads and holes of Rev B on those of Rev A. */
export const findBoardShift = (revA: Revision, revB: Revision): Point | undefined =>
  findShift(placesOn(revA), placesOn(revB));
