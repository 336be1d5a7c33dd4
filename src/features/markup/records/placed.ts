/** The order in which parts were placed, and what of those taken off again can still be rewound. */
import type { IgnoreZone } from '#engines/raster';
import { CMP } from '#features/compare';
import { shownPageNumber } from '../sheet';
import { type PlacedWork, QV_MEASURE } from '../state';

type Part = Partial<Pick<IgnoreZone, 'id' | 'page'>>;

export const NO_WORK: PlacedWork = { anns: [], tallies: [], ignores: [] };

export const idsOf = ({ anns, tallies, ignores }: PlacedWork): Part['id'][] =>
  [...anns, ...tallies, ...ignores].map(({ id }) => id);

/** Of markups, badges and ignore areas, which lie in lists of their own. */
const placed: Part['id'][] = [];
let keptCount = 0;

/** Call at a save point. */
export function keepPlaced(): void {
  keptCount = placed.length;
}

export const isPlacedSinceSavePoint = ({ id }: Part): boolean => placed.includes(id, keptCount);

export const lastPlacedOf = (ids: readonly Part['id'][]): Part['id'] => placed.findLast((id) => ids.includes(id));

/** Call for each new part. What was taken off its page before stays away from now on. */
export function notePlaced({ id, page }: Part): void {
  placed.push(id);
  const filled = page ?? shownPageNumber();
  QV_MEASURE.rewindBuffer = QV_MEASURE.rewindBuffer.filter((entry) => entry.page !== filled);
}

/** Call after an undo. Of what it has brought back, only the points of an unfinished part are left to rewind. */
export function forgetReturned(): void {
  const { annotations, tally, rewindBuffer } = QV_MEASURE;
  const present = new Set(idsOf({ anns: annotations, tallies: tally.items, ignores: CMP.ignore }));
  QV_MEASURE.rewindBuffer = rewindBuffer
    .map((entry) => (idsOf(entry).some((id) => present.has(id)) ? { ...entry, ...NO_WORK } : entry))
    .filter((entry) => idsOf(entry).length + entry.points.length > 0);
}
