import type { PageContent, RendererText, TextGap } from './text-runs';

type PageText = RendererText & { readonly hasEOL: boolean };

/** In letter sizes. What is closer touches. */
const LEAST_GAP = 0.15;
const ALIKE_WITHIN = 0.02;
const BLANK = 0.25;
const SAME_LINE_WITHIN = 0.3;

const isWithinText = ({ isBlank = false, isApart }: TextGap): boolean => isBlank && !isApart;

/** The fonts in which the file has blanks between its words. A text without one is written another way there. */
const fontsWithBlanks = (items: readonly PageText[]): Set<string> =>
  new Set(
    items.flatMap(({ str, fontName, gaps = [] }) => {
      const others = gaps.filter((gap) => !isWithinText(gap));
      return str.trim().split(' ').length - 1 > others.length ? fontName : [];
    }),
  );

const TITLE_IN_SINGLE_LETTERS = /^\p{Lu}( \p{Lu}){2,}$/u;

/**
 * Whether a gap only parts two words, though the file has no blank there. Then it is as wide as a blank of the same text,
 * or else as the gaps within its strings. In a title set in single letters all are alike, however wide its letters are.
 */
function isBetweenWords(gap: TextGap, { str, gaps = [] }: PageText, size: number): boolean {
  const isAlike = ({ from, to }: TextGap): boolean => Math.abs(to - from - (gap.to - gap.from)) < ALIKE_WITHIN * size;
  if (TITLE_IN_SINGLE_LETTERS.test(str) && gaps.every(isAlike)) return true;
  return gaps.some((other) => other !== gap && (other.isBlank || (gap.isApart && !other.isApart)) && isAlike(other));
}

/** A text in the parts between some of its gaps, with a blank for each gap. */
function cutAt<T extends PageText>(item: T, cuts: readonly TextGap[]): T[] {
  const { str, width, transform, gaps = [], hasEOL } = item;
  const blanks = [...str.matchAll(/ /g)].map(({ index }) => index);
  const [a, b, , , x, y] = transform;
  const partOf = (text: string, from: number, to: number): T => {
    const along = from / Math.hypot(a, b);
    const place = [...transform.slice(0, 4), x + along * a, y + along * b];
    return { ...item, str: text, width: to - from, transform: place, gaps: [], hasEOL: false };
  };
  return [undefined, ...cuts].flatMap((before, i) => {
    const next = cuts.at(i);
    const [first, from, to] = [before ? before.blank + 1 : 0, before?.to ?? 0, next?.from ?? width];
    const text = str.slice(before && blanks[before.blank] + 1, next && blanks[next.blank]);
    const own = gaps.filter(({ blank }) => blank >= first && blank < (next?.blank ?? Infinity));
    const part = {
      ...partOf(text, from, to),
      gaps: own.map((gap) => ({ ...gap, blank: gap.blank - first, from: gap.from - from, to: gap.to - from })),
    };
    return next ? [part, partOf(' ', next.from, next.to)] : { ...part, hasEOL };
  });
}

/** Some recognisers give the first word of a line the width of all its words. It ends a blank before the next one. */
function endingBeforeNext<T extends PageText>(item: T, index: number, items: readonly T[]): T {
  // A single word within another may be a part of it that was read twice.
  const after = items
    .slice(index + 1, index + 5)
    .filter(({ str }) => str.trim())
    .slice(0, 2);
  if (!item.isRecognised || after.length < 2) return item;
  const [a, b, c, d, x, y] = item.transform;
  const size = Math.hypot(c, d);
  const starts = after.map(({ transform }) => {
    const [dx, dy] = [transform[4] - x, transform[5] - y];
    return { along: (dx * a + dy * b) / Math.hypot(a, b), across: (dy * a - dx * b) / Math.hypot(a, b) };
  });
  const areWithin = starts.every(({ along, across }, i) => {
    const end = along + after[i].width;
    return Math.abs(across) < SAME_LINE_WITHIN * size && along > size && end < item.width + BLANK * size;
  });
  return areWithin ? { ...item, width: starts[0].along - BLANK * size } : item;
}

/**
 * The cells of a table may be as close as words, and then read as one text, as the words of a sentence do that a program
 * places one by one. Here each is a text of its own, so that an edit of one never takes the next along.
 */
export function withTextsApart<C extends PageContent<PageText>>(content: C): C {
  const withBlanks = fontsWithBlanks(content.items);
  const texts = content.items.map(endingBeforeNext).map((item) => {
    const size = Math.hypot(item.transform[2], item.transform[3]);
    const cuts = (item.gaps ?? []).filter(
      (gap) =>
        gap.to - gap.from > LEAST_GAP * size &&
        !isWithinText(gap) &&
        (gap.isApart || withBlanks.has(item.fontName)) &&
        !isBetweenWords(gap, item, size),
    );
    return cuts.length > 0 ? cutAt(item, cuts) : [item];
  });
  const countUpTo = (item: number): number => texts.slice(0, item).reduce((count, { length }) => count + length, 0);
  const covered = content.covered?.map((text) => ({ ...text, before: countUpTo(text.before) }));
  return { ...content, items: texts.flat(), covered };
}
