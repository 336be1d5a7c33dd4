import { type Box, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { transformBox } from '#core/matrix';
import { entityBox } from '../geometry/entity-box';
import { placedBox } from '../geometry/insert';
import type { DXFEntity } from '../model/entities';
import type { DXFBlock } from '../model/tables';
import { type BlockRecord, blockRecords } from './block-records';
import { setHiddenMark } from './marks';
import { type Candidate, matchEntities } from './match';
import { frameMatrix, isReference, type Reference, type Scope } from './normalize';
import { blockScopes, type Scopes, type ToleranceJudge } from './within-tolerance';

interface BlockSide {
  block: DXFBlock;
  /** Around the changed records, in the block's coordinates. */
  box: Box;
  positions: Set<number>;
  changed: DXFEntity[];
}

function sideOf(block: DXFBlock, changed: BlockRecord[], { blocks }: Scope): BlockSide {
  const box = emptyBox();
  for (const { own } of changed) includeBox(box, entityBox(own, blocks));
  const positions = new Set(changed.map(({ position }) => position).sort((a, b) => a - b));
  return { block, box, positions, changed: [...positions].map((position) => block.entities[position]) };
}

const isPartlyChanged = ({ block, positions }: BlockSide): boolean =>
  positions.size > 0 && positions.size < block.entities.length;

function boxOnSheet(reference: Reference, { block, box }: BlockSide, { frame }: Scope): Box {
  if (isEmptyBox(box)) return box;
  return transformBox(frameMatrix(frame), reference.type === 'INSERT' ? placedBox(reference, block, box) : box);
}

/** Finds what changed inside the blocks of paired references. Blocks are often placed many times, but matched once. */
export class BlockChangeFinder {
  private readonly known = new Map<string, [BlockSide, BlockSide] | null>();

  constructor(
    private readonly scopes: Scopes,
    private readonly judge: ToleranceJudge,
  ) {}

  /** Marks both references and answers the box of the changed records, if a part of the block can be singled out. */
  mark(before: Candidate, after: Candidate): Box | undefined {
    const [a, b, movedB] = [before.own, after.own, after.moved];
    if (!isReference(a) || !isReference(b)) return undefined;
    if (a.type === 'INSERT' && movedB.type === 'INSERT' && !this.judge.samePlacement(a, movedB, this.scopes)) {
      return undefined;
    }
    const sides = this.changesBetween(a, b);
    if (!sides?.some(isPartlyChanged)) return undefined;

    const box = emptyBox();
    includeBox(box, boxOnSheet(a, sides[0], this.scopes[0]));
    includeBox(box, boxOnSheet(b, sides[1], this.scopes[1]));
    a._diffSubIndices = sides[0].positions;
    b._diffSubIndices = sides[1].positions;
    for (const entity of [a, b, movedB]) setHiddenMark(entity, '_diffBBox', box);
    return box;
  }

  /** The records that only one of the two blocks holds, each in its own block's coordinates. */
  changedRecords(a: Reference, b: Reference): { removed: DXFEntity[]; added: DXFEntity[] } {
    const sides = this.changesBetween(a, b);
    return { removed: sides?.[0].changed ?? [], added: sides?.[1].changed ?? [] };
  }

  private changesBetween(a: Reference, b: Reference): [BlockSide, BlockSide] | null {
    const scopes = blockScopes(a, this.scopes);
    const key = JSON.stringify([a.blockName, b.blockName, scopes[1].frame]);
    if (!this.known.has(key)) this.known.set(key, this.matchBlocks(a, b, scopes));
    return this.known.get(key) ?? null;
  }

  private matchBlocks(a: Reference, b: Reference, scopes: Scopes): [BlockSide, BlockSide] | null {
    const [scopeA, scopeB] = scopes;
    const [blockA, blockB] = [scopeA.blocks._getBlock(a.blockName), scopeB.blocks._getBlock(b.blockName)];
    if (!blockA || !blockB) return null;
    const [recordsA, recordsB] = [blockRecords(blockA, a.type, scopeA), blockRecords(blockB, b.type, scopeB)];
    const { removed, added } = matchEntities(recordsA, recordsB, scopes, this.judge);
    return [sideOf(blockA, removed, scopeA), sideOf(blockB, added, scopeB)];
  }
}
