/** Finds each page again, by its layers, when a board's pages are drawn with other layers or in another way. */
import { SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';

/** The layers that each revision has on one page. */
export type SheetPage = Record<Slot, CAMLayerEntry[]>;

export interface PageContent extends SheetPage {
  isComposite: boolean;
}

type Likeness = (before: PageContent, now: PageContent) => boolean;

const layersOn = (page: SheetPage): CAMLayerEntry[] => SLOTS.flatMap((slot) => page[slot]);

const share = (key: 'id' | 'name', one: SheetPage, other: SheetPage): boolean =>
  layersOn(one).some((layer) => layersOn(other).some((candidate) => candidate[key] === layer[key]));

export const shareALayer = (one: SheetPage, other: SheetPage): boolean => share('id', one, other);

const idsOn = (page: SheetPage): string =>
  layersOn(page)
    .map(({ id }) => id)
    .join();

const areOfAKind: Likeness = (before, now) => before.isComposite === now.isComposite;

/** The surest first. A file that is opened again, or replaced by a later one, is known by its name alone. */
const LIKENESSES: Likeness[] = [
  (before, now) => areOfAKind(before, now) && (now.isComposite || idsOn(before) === idsOn(now)),
  (before, now) => idsOn(before) === idsOn(now),
  (before, now) => areOfAKind(before, now) && shareALayer(before, now),
  (before, now) => areOfAKind(before, now) && share('name', before, now),
];

/**
 * Numbers the `earlier` pages as they stand among `pages`, from 1. Those that are left out are `absent`, and count on
 * from the last. The pages of another board have nothing to do with the earlier ones, so nothing is answered.
 */
export function reorderPages(earlier: readonly PageContent[], pages: readonly PageContent[]) {
  if (!earlier.some((before) => pages.some((now) => share('name', before, now)))) return undefined;
  const forerunners = new Array<PageContent | undefined>(pages.length).fill(undefined);
  const left = new Set(earlier);
  for (const isLike of LIKENESSES) {
    for (const [index, now] of pages.entries()) {
      const before = forerunners[index] ?? [...left].find((candidate) => isLike(candidate, now));
      forerunners[index] = before;
      if (before) left.delete(before);
    }
  }
  const order = [...forerunners, ...left];
  return { absent: [...left], numbers: earlier.map((page) => order.indexOf(page) + 1) };
}
