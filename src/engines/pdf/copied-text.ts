import { groupBy } from '#core/collections';
import type { RendererText } from './text-runs';

/** In letter sizes. */
const SAME_PLACE_WITHIN = 0.1;

const isText = (item: object): item is RendererText => 'str' in item;

function isSetOver({ transform: a }: RendererText, { transform: b }: RendererText): boolean {
  const within = SAME_PLACE_WITHIN * Math.hypot(b[2], b[3]);
  return a.every((value, i) => Math.abs(value - b[i]) <= within);
}

/**
 * Printer drivers make a text bold by setting it again, a hair aside. It reads once, as the last of its copies, which an edit
 * may have covered. `items` are the renderer's, marks included.
 */
export function withoutCopies<T extends object>(items: readonly T[]): T[] {
  const alike = groupBy(
    items.flatMap((item): RendererText[] => (isText(item) ? [item] : [])),
    ({ str }) => str,
  );
  const copied = new Set<object>();
  for (const [str, texts] of alike) {
    if (str.trim() === '') continue;
    texts.forEach((text, i) => {
      if (texts.some((later, j) => j > i && isSetOver(text, later))) copied.add(text);
    });
  }
  return items.filter((item) => !copied.has(item));
}
