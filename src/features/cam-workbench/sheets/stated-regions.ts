import { hasPair, type RegionProvider, wholeSheetRegion } from '#features/compare';
import { shownSheets, statsOfPage } from './sheets';

/** Lists what the files of a page state differently. Neither pixels nor features show it, however the sides lie. */
export const statedRegionProvider: RegionProvider = {
  applies: () => shownSheets() !== null && hasPair(),
  refine(found, { n, layout }) {
    const stated = statsOfPage(n).flatMap(({ code, nameA, nameB, statedChanges }) =>
      statedChanges.map(({ subject, a, b }) => ({
        ...wholeSheetRegion(`[${code}] ${subject} changed: ${a} in Rev A, ${b} in Rev B.`, layout),
        fingerprint: [subject, ...[`${nameA} ${a}`, `${nameB} ${b}`].sort()].join(),
        isUnshown: true,
      })),
    );
    return [...found, ...stated];
  },
};
