/** The indexes of the first and the last page, from 0. */
export type PageRange = readonly [first: number, last: number];

function pageNumbersOf(part: string, pageCount: number): PageRange {
  if (/^\d+$/.test(part)) return [Number(part), Number(part)];
  const span = /^(\d*)\s*-\s*(\d*)$/.exec(part);
  if (!span) throw new Error(`Bad range: ${part}`);
  return [Number(span[1]) || 1, Number(span[2]) || pageCount];
}

/** Reads a text like "1-3, 5, 7-". The ranges keep their order and may overlap. */
export function parseRanges(text: string, pageCount: number): PageRange[] {
  const parts = text.split(',').map((part) => part.trim());
  return parts.filter(Boolean).map((part) => {
    const [first, last] = pageNumbersOf(part, pageCount);
    if (first < 1 || last > pageCount || first > last) throw new Error(`Range out of bounds: ${part}`);
    return [first - 1, last - 1];
  });
}

export const pagesOfRange = ([first, last]: PageRange): number[] =>
  Array.from({ length: last - first + 1 }, (_, offset) => first + offset);

/** The old indexes in their new order, once `moved` stand directly before the page `before`. */
export function orderAfterMove(pageCount: number, moved: readonly number[], before: number): number[] {
  const taken = new Set(moved);
  const rest = pagesOfRange([0, pageCount - 1]).filter((index) => !taken.has(index));
  return [...rest.filter((index) => index < before), ...moved, ...rest.filter((index) => index >= before)];
}
