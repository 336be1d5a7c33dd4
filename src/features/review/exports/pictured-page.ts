import { type PageAnalysis, type SlotPreview, shownPage, withPageAnalysis } from '#features/compare';
import { isRejected, type ReviewedPage } from './disposition';

/** Lends the page that an export pictures: the one on screen, unless only others show why the drawings are rejected. */
export async function withPicturedPage<T>(
  pages: readonly ReviewedPage[],
  use: (page: PageAnalysis | SlotPreview) => Promise<T>,
): Promise<T | undefined> {
  const shown = shownPage();
  if (!shown) return undefined;
  const rejected = pages.filter((page) => page.problem === null && isRejected(page)).map(({ n }) => n);
  if (rejected.length === 0 || rejected.includes(shown.n)) return use(shown);
  return withPageAnalysis(rejected[0], use);
}
