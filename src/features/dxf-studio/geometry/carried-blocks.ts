/** Records that leave their drawing for a while take the blocks they are drawn with along. */

import { cloneEntity, type DXFBlock, type DXFEntity, type DXFParser } from '#engines/dxf';
import { isReference } from '#engines/dxf/compare/normalize';
import { isDimensionBlockName } from '#engines/dxf/model/tables';
import { addDimensionBlock } from './dimension';

/** By the name that the carried records refer to them by. */
export type CarriedBlocks = ReadonlyMap<string, DXFBlock>;

/** Copies of every block that the records need, nested ones included. */
export function blocksUsedBy(entities: readonly DXFEntity[], drawing: DXFParser): CarriedBlocks {
  const carried = new Map<string, DXFBlock>();
  const lists = [entities];
  for (const list of lists) {
    for (const { blockName = '' } of list.filter(isReference)) {
      const block = carried.has(blockName) ? null : drawing._getBlock(blockName);
      if (!block) continue;
      const { name, baseX, baseY } = block;
      carried.set(blockName, { name, baseX, baseY, entities: block.entities.map(cloneEntity) });
      lists.push(block.entities);
    }
  }
  return carried;
}

const contentsOf = ({ baseX, baseY, entities }: DXFBlock): string =>
  JSON.stringify([baseX, baseY, entities.map(cloneEntity)]);

/** Adds a block under its own name, or under a numbered one when that is taken by another. Answers the name. */
function installBlock(block: DXFBlock, drawing: DXFParser): string {
  const contents = contentsOf(block);
  for (let serial = 1; ; serial++) {
    const name = serial === 1 ? block.name : `${block.name}${block.name.startsWith('*') ? '' : '_'}${serial}`;
    const present = drawing._getBlock(name);
    if (present && contentsOf(present) === contents) return name;
    if (isDimensionBlockName(name)) return addDimensionBlock(drawing, block.entities);
    if (present) continue;
    drawing.addBlock({ ...block, name });
    return name;
  }
}

/** Gives the drawing the carried blocks it lacks, and points the records at them. */
export function installBlocks(entities: readonly DXFEntity[], carried: CarriedBlocks, drawing: DXFParser): void {
  const installed = new Map<string, string>();
  const nameFor = (name: string): string => {
    const block = carried.get(name);
    if (block && !installed.has(name)) {
      // A block that holds itself finds this entry on the way down.
      installed.set(name, name);
      const copy = { ...block, entities: block.entities.map(cloneEntity) };
      repoint(copy.entities);
      installed.set(name, installBlock(copy, drawing));
    }
    return installed.get(name) ?? name;
  };
  const repoint = (list: readonly DXFEntity[]): void => {
    for (const reference of list.filter(isReference)) {
      if (reference.blockName) reference.blockName = nameFor(reference.blockName);
    }
  };
  repoint(entities);
}
