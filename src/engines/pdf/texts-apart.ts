import type { PageContent, RendererText } from './text-runs';

type PageText = RendererText & { readonly hasEOL: boolean };

/** The texts that the file places by themselves, with a blank between them. */
function textsApart<T extends PageText>(item: T): T[] {
  const { str, width, transform, gaps = [] } = item;
  const cuts = gaps.filter(({ isApart }) => isApart);
  if (cuts.length === 0) return [item];
  const blanks = [...str.matchAll(/ /g)].map(({ index }) => index);
  const [a, b] = transform;
  const partOf = (text: string, from: number, to: number): T => {
    const along = from / Math.hypot(a, b);
    const [x, y] = [transform[4] + along * a, transform[5] + along * b];
    return {
      ...item,
      str: text,
      width: to - from,
      transform: [...transform.slice(0, 4), x, y],
      gaps: [],
      hasEOL: false,
    };
  };
  return [undefined, ...cuts].flatMap((before, i) => {
    const next = cuts.at(i);
    const [first, from] = before ? [before.blank + 1, before.to] : [0, 0];
    const text = str.slice(before && blanks[before.blank] + 1, next && blanks[next.blank]);
    const own = gaps.filter((gap) => !gap.isApart && gap.from >= from && gap.from < (next?.from ?? Infinity));
    const part = {
      ...partOf(text, from, next?.from ?? width),
      gaps: own.map((gap) => ({ ...gap, blank: gap.blank - first, from: gap.from - from, to: gap.to - from })),
    };
    return next ? [part, partOf(' ', next.from, next.to)] : { ...part, hasEOL: item.hasEOL };
  });
}

/**
 * The cells of a table may be as close as words, and then read as one text, as the words of a sentence do that a program
 * places one by one. Here each is a text of its own, so that an edit of one never takes the next along.
 */
export function withTextsApart<C extends PageContent<PageText>>(content: C): C {
  const texts = content.items.map(textsApart);
  const countUpTo = (item: number): number => texts.slice(0, item).reduce((count, { length }) => count + length, 0);
  const covered = content.covered?.map((text) => ({ ...text, before: countUpTo(text.before) }));
  return { ...content, items: texts.flat(), covered };
}
