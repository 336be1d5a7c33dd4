import { groupBy } from '#core/collections';
import { type Box, distance, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { transformBox } from '#core/matrix';
import { entityBox } from '../geometry/entity-box';
import { placedBox } from '../geometry/insert';
import type { DXFBlock } from '../model/tables';
import { type BlockRecord, blockRecords } from './block-records';
import { finePrint } from './fine-print';
import { changeOfSize, gistOfEntity, gistOfPair, sizeOf } from './gist';
import { setHiddenMark } from './marks';
import { type Candidate, type Change, matchEntities } from './match';
import { frameMatrix, isReference, type Reference, type Scope, scaleAndOffsetEnt } from './normalize';
import { movedAndResized, movedOnly, type PairEdit, travel } from './pair-edit';
import { findPartners } from './partners';
import { blockScopes, type Scopes, type ToleranceJudge } from './within-tolerance';

interface BlockSide {
  block: DXFBlock;
  /** Around the changed records, in the block's coordinates. */
  box: Box;
  positions: Set<number>;
}

interface RecordEdits {
  /** What was done to each record, in a few words. */
  gists: string[];
  /** Whether all of the block went the same way, and no more. */
  isMoved: boolean;
}

interface BlockChanges {
  sides: [BlockSide, BlockSide];
  removed: BlockRecord[];
  added: BlockRecord[];
  /** Worked out when a row first names them. */
  edits?: RecordEdits;
}

/** Kinds of changes in a block. */
const MOST_NAMED = 3;

function listed(gists: readonly string[]): string {
  const alike = [...groupBy(gists, (gist) => gist)];
  const named = alike.slice(0, MOST_NAMED).map(([gist, { length }]) => (length > 1 ? `${length}× ${gist}` : gist));
  return [...named, ...(alike.length > MOST_NAMED ? [`${alike.length - MOST_NAMED} more`] : [])].join(', ');
}

function sideOf(block: DXFBlock, changed: BlockRecord[], { blocks }: Scope): BlockSide {
  const box = emptyBox();
  for (const { own } of changed) includeBox(box, entityBox(own, blocks));
  return { block, box, positions: new Set(changed.map(({ position }) => position).sort((a, b) => a - b)) };
}

/** In the block's coordinates and Rev A's unit, for that is how its sizes are named. */
const changesOf = (records: BlockRecord[], { blocks, frame }: Scope): Change[] =>
  records.map(({ own, layerKey }) => {
    const inUnit = { ratio: frame.ratio, dx: 0, dy: 0 };
    const box = transformBox(frameMatrix(inUnit), entityBox(own, blocks));
    return { own, moved: scaleAndOffsetEnt(own, inUnit), layerKey, box };
  });

const isPartlyChanged = ({ block, positions }: BlockSide): boolean =>
  positions.size > 0 && positions.size < block.entities.length;

function boxOnSheet(reference: Reference, { block, box }: BlockSide, { frame }: Scope): Box {
  if (isEmptyBox(box)) return box;
  return transformBox(frameMatrix(frame), reference.type === 'INSERT' ? placedBox(reference, block, box) : box);
}

/** Finds what changed inside the blocks of paired references. Blocks are often placed many times, but matched once. */
export class BlockChangeFinder {
  private readonly known = new Map<string, BlockChanges | null>();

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
    const { sides } = this.changesBetween(a, b) ?? {};
    if (!sides?.some(isPartlyChanged)) return undefined;

    const box = emptyBox();
    includeBox(box, boxOnSheet(a, sides[0], this.scopes[0]));
    includeBox(box, boxOnSheet(b, sides[1], this.scopes[1]));
    a._diffSubIndices = sides[0].positions;
    b._diffSubIndices = sides[1].positions;
    for (const entity of [a, b, movedB]) setHiddenMark(entity, '_diffBBox', box);
    return box;
  }

  /** How the removed entity became the added one. */
  editOf(before: Change, after: Change): PairEdit {
    const { judge, scopes } = this;
    const [scopeA, scopeB] = scopes;
    const { tolerance } = judge;
    const moved = movedOnly(before, after, tolerance);
    // The block of a dimension goes where the dimension goes.
    const there: Scope = { ...scopeA, frame: { ...scopeA.frame, dx: moved.way.x, dy: moved.way.y } };
    if (judge.isSameEntityWithinTol(moved.told, after.moved, [there, scopeB])) {
      const [sign, was] = sizeOf(before.moved, tolerance);
      return { ...moved, size: { sign, was, is: was } };
    }

    const size = changeOfSize(before.moved, after.moved, tolerance);
    if (size.was !== size.is) {
      const { way, told } = movedAndResized(before, after, tolerance);
      // One that was reworded, or now names another block, is told of with that block.
      const isAll = judge.isSameEntityWithinTol(told, after.moved, [scopeB, scopeB]);
      const [a, b] = [before.own, after.own];
      const contents = a.type === 'INSERT' && b.type === 'INSERT' && this.changesBetween(a, b);
      const inside = contents ? listed(this.editsIn(contents).gists) : '';
      return { way, told, size, inside, ...((!isAll || inside) && { rest: finePrint(told, after.moved, tolerance) }) };
    }
    const { way, told } = moved;
    const rest = finePrint(told, after.moved, tolerance);
    const contents = isReference(before.own) && isReference(after.own) && this.changesBetween(before.own, after.own);
    // A dimension is drawn anew whenever its points have moved.
    if (!contents || (rest && after.own.type === 'DIMENSION')) return { way, told, size, rest };
    const { gists, isMoved } = this.editsIn(contents);
    const isPlacedAlike =
      told.type === 'INSERT' && after.moved.type === 'INSERT' && judge.samePlacement(told, after.moved, scopes);
    if (isPlacedAlike && isMoved) return { way: travel(before.box, after.box, tolerance).shift, told, size };
    const inside = listed(gists);
    return { way, told, size, inside, rest: rest || (isPlacedAlike && inside ? undefined : '') };
  }

  private changesBetween(a: Reference, b: Reference): BlockChanges | null {
    const scopes = blockScopes(a, this.scopes);
    const key = JSON.stringify([a.blockName, b.blockName, scopes[1].frame]);
    if (!this.known.has(key)) this.known.set(key, this.matchBlocks(a, b, scopes));
    return this.known.get(key) ?? null;
  }

  private matchBlocks(a: Reference, b: Reference, scopes: Scopes): BlockChanges | null {
    const [scopeA, scopeB] = scopes;
    const [blockA, blockB] = [scopeA.blocks._getBlock(a.blockName), scopeB.blocks._getBlock(b.blockName)];
    if (!blockA || !blockB) return null;
    const [recordsA, recordsB] = [blockRecords(blockA, a.type, scopeA), blockRecords(blockB, b.type, scopeB)];
    const { removed, added } = matchEntities(recordsA, recordsB, scopes, this.judge);
    return { sides: [sideOf(blockA, removed, scopeA), sideOf(blockB, added, scopeB)], removed, added };
  }

  private editsIn(changes: BlockChanges): RecordEdits {
    if (changes.edits) return changes.edits;
    // This is what a block that contains itself finds on the way down.
    changes.edits = { gists: [], isMoved: false };
    const { reach, tolerance } = this.judge;
    const [left, open] = [changesOf(changes.removed, this.scopes[0]), changesOf(changes.added, this.scopes[1])];
    const partners = findPartners(left, open, reach);
    const paired = new Set(partners.values());
    const edits = [...partners].map(([after, before]) => ({ before, after, edit: this.editOf(before, after) }));
    const ways = edits.flatMap(({ before, after, edit: { way, size, rest, inside } }) =>
      way && size.was === size.is && rest === undefined && !inside && before.layerKey === after.layerKey ? [way] : [],
    );
    const gists = [
      ...edits.map(({ before, after, edit }) => gistOfPair(before, after, edit, tolerance)),
      ...left.filter((change) => !paired.has(change)).map(({ moved }) => `${gistOfEntity(moved, tolerance)} removed`),
      ...open.filter((change) => !partners.has(change)).map(({ moved }) => `${gistOfEntity(moved, tolerance)} added`),
    ];
    const isWhole = changes.sides.every(({ block }) => block.entities.length === ways.length);
    changes.edits = { gists, isMoved: isWhole && ways.every((way) => distance(way, ways[0]) <= tolerance) };
    return changes.edits;
  }
}
