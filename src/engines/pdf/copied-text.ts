import { groupBy } from '#core/collections';
import { isCoveredMark } from './covered-text';
import type { RendererText } from './text-runs';

/** In letter sizes. */
const SAME_PLACE_WITHIN = 0.1;

const isText = (item: object): item is RendererText => 'str' in item;

const sizeOf = ({ transform }: RendererText): number => Math.hypot(transform[2], transform[3]);

function isSetOver({ transform: a }: RendererText, { transform: b }: RendererText, within: number): boolean {
  return Math.abs(a[5] - b[5]) <= within && a.every((value, i) => Math.abs(value - b[i]) <= within);
}

/**
 * Printer drivers make a text bold by setting it again, a hair aside, and some programs draw its signs once more. It reads
 * once, in its first place among the others. What an edit sets in the old place is no copy. `items` are the renderer's,
 * marks included.
 */
export function withoutCopies<T extends object>(items: readonly T[]): T[] {
  let edits = 0;
  const texts = items.flatMap((item, order) => {
    if (isCoveredMark(item)) edits++;
    return isText(item) && item.str.trim() ? { text: item, order, edits } : [];
  });
  const copied = new Set<number>();
  for (const alike of groupBy(texts, ({ text, edits }) => `${edits} ${text.str}`).values()) {
    // Some sheets have thousands of one sign, so each is held only against those near it.
    alike.sort((a, b) => a.text.transform[4] - b.text.transform[4]);
    for (const [i, { text, order }] of alike.entries()) {
      const within = SAME_PLACE_WITHIN * sizeOf(text);
      const reach = text.transform[4] + within;
      for (let next = i + 1; next < alike.length && alike[next].text.transform[4] <= reach; next++) {
        if (isSetOver(text, alike[next].text, within)) copied.add(Math.max(order, alike[next].order));
      }
    }
  }
  return items.flatMap((item, order) => {
    if (!copied.has(order)) return item;
    return 'hasEOL' in item && item.hasEOL ? { ...item, str: '' } : [];
  });
}
