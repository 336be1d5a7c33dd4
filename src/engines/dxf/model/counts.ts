import { arrayCellCount } from '../geometry/insert';
import type { DXFEntity } from './entities';
import type { BlockSource, DXFBlock } from './tables';

/** A block nested this deep counts as one primitive. */
const MAX_COUNTED_DEPTH = 7;

/** How many primitives the entities draw once their blocks are expanded. */
export function countPrimitives(entities: readonly DXFEntity[], source: BlockSource): number {
  const blockCounts = new Map<DXFBlock, number>();

  const countBlock = (block: DXFBlock | null, depth: number): number => {
    if (!block || depth >= MAX_COUNTED_DEPTH) return 1;
    const known = blockCounts.get(block);
    if (known !== undefined) return known;
    // This is what a block that contains itself finds on the way down.
    blockCounts.set(block, 1);
    const count = Math.max(1, countList(block.entities, depth + 1));
    blockCounts.set(block, count);
    return count;
  };

  const countList = (list: readonly DXFEntity[], depth: number): number => {
    let count = 0;
    for (const entity of list) {
      if (entity.type === 'INSERT')
        count += arrayCellCount(entity) * countBlock(source._getBlock(entity.blockName), depth);
      else if (entity.type === 'DIMENSION' && depth === 0)
        count += countBlock(source._getBlock(entity.blockName), depth);
      else count++;
    }
    return count;
  };

  return countList(entities, 0);
}

/** The types that reading produces are always listed, in this order. */
export function countByType(entities: readonly DXFEntity[]): Record<string, number> {
  const counts: Record<string, number> = {
    LINE: 0,
    LWPOLYLINE: 0,
    CIRCLE: 0,
    ARC: 0,
    ELLIPSE: 0,
    INSERT: 0,
    TEXT: 0,
    DIMENSION: 0,
    SOLID: 0,
    HATCH: 0,
    POINT: 0,
  };
  for (const { type } of entities) counts[type] = (counts[type] ?? 0) + 1;
  return counts;
}
