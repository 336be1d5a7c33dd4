import type { Box } from '#core/geometry';
import { cachedEntityBox } from '../geometry/entity-box';
import type { DXFEntity } from '../model/entities';
import { type BlockSource, type DXFBlock, findBlock, NO_BLOCKS } from '../model/tables';

type Blocks = BlockSource | ReadonlyMap<string, DXFBlock> | Readonly<Record<string, DXFBlock>>;

const isBlockSource = (blocks: Blocks): blocks is BlockSource => '_getBlock' in blocks;

function sourceOf(blocks: Blocks): BlockSource {
  if (isBlockSource(blocks)) return blocks;
  const table = blocks instanceof Map ? blocks : new Map(Object.entries(blocks));
  return { _getBlock: (name) => findBlock(table, name) };
}

/** An entity's box, for a caller that holds its drawing, only the drawing's block table, or neither. */
export function computeStandaloneEntityBBox(entity: DXFEntity, blocks?: Blocks | null): Box;
export function computeStandaloneEntityBBox(entity?: DXFEntity | null, blocks?: Blocks | null): Box | null;
export function computeStandaloneEntityBBox(entity?: DXFEntity | null, blocks?: Blocks | null): Box | null {
  if (!entity) return blocks ? null : { minX: 0, minY: 0, maxX: 1, maxY: 1 };
  return cachedEntityBox(entity, blocks ? sourceOf(blocks) : NO_BLOCKS);
}
