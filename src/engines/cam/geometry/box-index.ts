import Flatbush from 'flatbush';
import type { Box } from '#core/geometry';

/** The positions, in rising order, of the items whose boxes touch a box. */
export type BoxSearch = (box: Box) => number[];

export function indexBoxes<Item>(items: readonly Item[], boxOf: (item: Item) => Box): BoxSearch {
  if (items.length === 0) return () => [];
  const tree = new Flatbush(items.length);
  for (const item of items) {
    const { minX, minY, maxX, maxY } = boxOf(item);
    tree.add(minX, minY, maxX, maxY);
  }
  tree.finish();
  return ({ minX, minY, maxX, maxY }) => tree.search(minX, minY, maxX, maxY).sort((a, b) => a - b);
}
