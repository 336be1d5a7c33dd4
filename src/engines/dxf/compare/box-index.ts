import Flatbush from 'flatbush';
import type { Box, Point } from '#core/geometry';

/** Finds the items of a fixed list whose boxes meet a window. */
export class BoxIndex<Item> {
  private readonly items: Item[] = [];
  private readonly tree?: Flatbush;

  constructor(items: readonly Item[], boxOf: (item: Item) => Box) {
    const boxes: Box[] = [];
    for (const item of items) {
      const box = boxOf(item);
      // One box that is not a number would hide its neighbours in the tree.
      if (!Number.isFinite(box.minX + box.minY + box.maxX + box.maxY)) continue;
      this.items.push(item);
      boxes.push(box);
    }
    if (boxes.length === 0) return;
    this.tree = new Flatbush(boxes.length);
    for (const { minX, minY, maxX, maxY } of boxes) this.tree.add(minX, minY, maxX, maxY);
    this.tree.finish();
  }

  /** In the order of the list. */
  within({ minX, minY, maxX, maxY }: Box): Item[] {
    const positions = this.tree?.search(minX, minY, maxX, maxY) ?? [];
    return positions.sort((a, b) => a - b).map((position) => this.items[position]);
  }

  /** Nearest first. */
  nearest({ x, y }: Point, count: number): Item[] {
    return (this.tree?.neighbors(x, y, count) ?? []).map((position) => this.items[position]);
  }
}
