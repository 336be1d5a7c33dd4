/** Blocks nested ten to a level reach a hundred million records in a file of a few lines, so expanding them has limits. */
import { arrayCellCount, isArrayCutShort } from '../geometry/insert';
import { type DXFEntity, outlineOf } from './entities';
import type { BlockSource, DXFBlock } from './tables';

export const MAX_BLOCK_DEPTH = 8;
export const MAX_EXPANDED_RECORDS = 3_000_000;

/** An outline with this many points takes about as long as a line of its own. */
const POINTS_PER_RECORD = 4;

function pointCount(entity: DXFEntity): number {
  if (entity.type === 'LWPOLYLINE' || entity.type === 'SPLINE') return outlineOf(entity).length;
  if (entity.type === 'HATCH') return entity.loops.reduce((count, loop) => count + loop.length, 0);
  return entity.type === 'TEXT' ? entity.text.length : 0;
}

/** In plain records. A file of a few lines can also repeat a single long outline thousands of times. */
export const drawingCost = (entity: DXFEntity): number => 1 + Math.floor(pointCount(entity) / POINTS_PER_RECORD);

export interface Expansion {
  /** Each copy of a block counts as one, and each record in it by its cost. */
  records: number;
  /** Some block lies too deep, or some array has too many cells, to be drawn. */
  isCutShort: boolean;
}

/** With the names of the blocks that `source` does not have. */
interface WholeExpansion extends Expansion {
  missing: string[];
}

const NOTHING: Expansion = { records: 0, isCutShort: false };

/** What drawing the block references among the entities would take, found without expanding them. */
export function measureExpansion(entities: readonly DXFEntity[], source: BlockSource): WholeExpansion {
  const missing = new Set<string>();
  const knownAtDepth = Array.from({ length: MAX_BLOCK_DEPTH }, () => new Map<DXFBlock, Expansion>());
  const open = new Set<DXFBlock>();

  function measureBlock(block: DXFBlock | null, depth: number): Expansion {
    if (!block || open.has(block)) return NOTHING;
    if (depth >= MAX_BLOCK_DEPTH) return { records: 0, isCutShort: block.entities.length > 0 };
    const known = knownAtDepth[depth].get(block);
    if (known) return known;
    open.add(block);
    const expansion = measureList(block.entities, depth + 1);
    open.delete(block);
    for (const entity of block.entities) expansion.records += drawingCost(entity);
    knownAtDepth[depth].set(block, expansion);
    return expansion;
  }

  function measureList(list: readonly DXFEntity[], depth: number): Expansion {
    const total = { ...NOTHING };
    for (const entity of list) {
      if (entity.type !== 'INSERT' && entity.type !== 'DIMENSION') continue;
      const block = source._getBlock(entity.blockName);
      if (!block && entity.type === 'INSERT') missing.add(entity.blockName);
      const { records, isCutShort } = measureBlock(block, depth);
      total.records += (entity.type === 'INSERT' ? arrayCellCount(entity) : 1) * (records + 1);
      total.isCutShort ||= isCutShort || (entity.type === 'INSERT' && isArrayCutShort(entity));
    }
    return total;
  }

  return { ...measureList(entities, 0), missing: [...missing] };
}
