import { type Box, boxesOverlap, padBox } from '#core/geometry';
import { IDENTITY, type Matrix, multiply, transformBox } from '#core/matrix';
import { blockBox, cachedEntityBox } from '../geometry/entity-box';
import { insertPlacements } from '../geometry/insert';
import { drawingCost, MAX_BLOCK_DEPTH, MAX_EXPANDED_RECORDS } from '../model/block-limits';
import type { ComparisonMarks, DimensionEntity, DXFEntity, EntityStyle, InsertEntity } from '../model/entities';
import { type BlockSource, type DXFBlock, isDefpointsLayer, isDimensionBlockName } from '../model/tables';

/** What is left once blocks are expanded. A DIMENSION among them has no block to show it. */
export type LeafEntity = Exclude<DXFEntity, InsertEntity>;

/** Where in the tree of blocks an entity was met. */
export interface Placement {
  /** From the entity's own coordinates to the drawing's. */
  matrix: Matrix;
  /** 0 at the top level. */
  depth: number;
  inDimension: boolean;
  /** The position, in the top-level reference's block, of the record that this is or lies in. */
  blockIndex?: number;
}

export interface PlacedEntity extends Placement {
  entity: LeafEntity;
  /**
   * The layer and colour to draw it by. Block contents on layer "0" take the layer of their INSERT, and its ACI colour
   * when they have no colour.
   */
  style: EntityStyle;
}

export interface WalkOptions {
  /** Asked for references and their contents alike. DEFPOINTS is never shown. */
  isLayerShown?: (layer: string) => boolean;
  /** Top-level entities and blocks that lie wholly outside this box of the drawing are passed over. */
  window?: Box;
}

export type EntityVisitor = (placed: PlacedEntity) => void;

interface Scope extends Placement {
  inherited?: Pick<EntityStyle, 'layer' | 'color'>;
}

const TOP_LEVEL: Scope = { matrix: IDENTITY, depth: 0, inDimension: false };

const MAY_HOLD_TEXT = new Set(['TEXT', 'INSERT', 'DIMENSION']);

/** Text is boxed without a font, and full-width glyphs run half as far again as the estimate. */
const withRoomForText = (box: Box): Box => padBox(box, Math.max(box.maxX - box.minX, box.maxY - box.minY) / 2);

function inheritedStyle(entity: DXFEntity, { inherited }: Scope): EntityStyle {
  if (!inherited || entity.layer !== '0') return entity;
  const { color, trueColor, customHex, linetype, lineweight } = entity;
  return { layer: inherited.layer, color: color || inherited.color, trueColor, customHex, linetype, lineweight };
}

/** Expands blocks into placed entities. Make one for each picture: it remembers layer states and limits its work. */
export class BlockWalker {
  private readonly shownLayers = new Map<string, boolean>();
  private readonly openBlocks: DXFBlock[] = [];
  private recordsLeft = MAX_EXPANDED_RECORDS;

  constructor(
    private readonly blocks: BlockSource,
    private readonly options: WalkOptions = {},
  ) {}

  /** Visits everything that one top-level entity draws, in drawing order. */
  walk(entity: DXFEntity, visit: EntityVisitor): void {
    if (this.mayShow(entity)) this.enter(entity, TOP_LEVEL, visit);
  }

  private mayShow(entity: DXFEntity): boolean {
    const { window } = this.options;
    if (!window) return true;
    const box = cachedEntityBox(entity, this.blocks);
    return boxesOverlap(window, MAY_HOLD_TEXT.has(entity.type) ? withRoomForText(box) : box);
  }

  private isShown(layer: string): boolean {
    let shown = this.shownLayers.get(layer);
    if (shown === undefined) {
      shown = !isDefpointsLayer(layer) && (this.options.isLayerShown?.(layer) ?? true);
      this.shownLayers.set(layer, shown);
    }
    return shown;
  }

  private enter(entity: DXFEntity, scope: Scope, visit: EntityVisitor): void {
    const { matrix, depth, inDimension, blockIndex } = scope;
    const style = inheritedStyle(entity, scope);
    if (entity.invisible || !this.isShown(style.layer) || (inDimension && entity.type === 'POINT')) return;
    if (entity.type === 'INSERT') this.enterInsert(entity, scope, visit);
    else if (entity.type !== 'DIMENSION' || !this.enterDimension(entity, scope, visit)) {
      visit({ entity, style, matrix, depth, inDimension, blockIndex });
    }
  }

  private enterInsert(insert: InsertEntity, scope: Scope, visit: EntityVisitor): void {
    const block = this.blocks._getBlock(insert.blockName);
    if (!block) return;
    const { window } = this.options;
    const localBox = window && blockBox(insert.blockName, this.blocks);
    const inDimension = scope.inDimension || isDimensionBlockName(insert.blockName);
    const inherited = { layer: inheritedStyle(insert, scope).layer, color: insert.color || scope.inherited?.color };
    for (const placement of insertPlacements(insert, block)) {
      if (this.recordsLeft-- <= 0) return;
      const matrix = multiply(scope.matrix, placement);
      if (window && localBox && !boxesOverlap(window, withRoomForText(transformBox(matrix, localBox)))) continue;
      this.enterBlock(block, { ...scope, matrix, inDimension, inherited }, visit);
    }
  }

  /** False when the dimension has no block to show it. Such a block is in the coordinates the dimension stands in. */
  private enterDimension(dimension: DimensionEntity, scope: Scope, visit: EntityVisitor): boolean {
    const block = this.blocks._getBlock(dimension.blockName);
    if (!block?.entities.length) return false;
    this.enterBlock(block, { ...scope, inDimension: true }, visit);
    return true;
  }

  private enterBlock(block: DXFBlock, outer: Scope, visit: EntityVisitor): void {
    if (outer.depth >= MAX_BLOCK_DEPTH || this.openBlocks.includes(block)) return;
    const scope = { ...outer, depth: outer.depth + 1 };
    this.openBlocks.push(block);
    for (let index = 0; index < block.entities.length && this.recordsLeft > 0; index++) {
      this.recordsLeft -= drawingCost(block.entities[index]);
      scope.blockIndex = outer.blockIndex ?? index;
      this.enter(block.entities[index], scope, visit);
    }
    this.openBlocks.pop();
  }
}

/** Of a changed reference, only the block records that the comparison singled out count as changed, if it did. */
export const isChangedPart = (changed: ComparisonMarks, { blockIndex }: Placement): boolean =>
  blockIndex === undefined || (changed._diffSubIndices?.has(blockIndex) ?? true);
