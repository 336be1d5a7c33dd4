import { hasPair, type RegionProvider, wholeSheetRegion } from '#features/compare';
import { changedFiles } from './left-out';
import { shownSheets, statsOfPage } from './sheets';

/** Lists what the files of a page state differently. Neither pixels nor features show it, however the sides lie. The first page answers for the files that are on none. */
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
    const beside = (n === 1 ? changedFiles() : []).map(({ name, fingerprint }) => ({
      ...wholeSheetRegion(`${name} differs and was not compared.`, layout),
      fingerprint,
      isUnshown: true,
    }));
    return [...found, ...stated, ...beside];
  },
};
