import type { DiffRegion } from '#engines/raster';
import { hasPair, type RegionProvider, wholeSheetRegion } from '#features/compare';
import { changesBeside, type StatedDifference } from './left-out';
import { shownSheets, statsOfPage } from './sheets';

/** What the files of a page state differently. */
const statedOn = (n: number): StatedDifference[] =>
  statsOfPage(n).flatMap(({ code, nameA, nameB, statedChanges }) =>
    statedChanges.map(({ subject, a, b }) => ({
      note: `[${code}] ${subject} changed: ${a} in Rev A, ${b} in Rev B.`,
      fingerprint: [subject, ...[`${nameA} ${a}`, `${nameB} ${b}`].sort()].join(),
    })),
  );

/** Lists what neither pixels nor features show, however the sides lie. The first page answers for the files that are on none. */
export const statedRegionProvider: RegionProvider = {
  applies: () => shownSheets() !== null && hasPair(),
  refine(found, { n, layout }) {
    const rowOf = ({ note, fingerprint }: StatedDifference): DiffRegion => ({
      ...wholeSheetRegion(note, layout),
      fingerprint,
      isUnshown: true,
    });
    const notCompared = n === 1 ? changesBeside() : [];
    return [...found, ...statedOn(n).map(rowOf), ...notCompared.map((row) => ({ ...rowOf(row), standsAlone: true }))];
  },
};
