import { type Box, boxCorners, distance } from '#core/geometry';
import { scaling, transformBox, transformPoint } from '#core/matrix';
import { blockBox } from '../geometry/entity-box';
import { insertMatrix } from '../geometry/insert';
import type { DimensionEntity, DXFEntity, InsertEntity } from '../model/entities';
import { blockRecords, comparedBlockName } from './block-records';
import { blockScope, type Reference, type Scope } from './normalize';
import {
  isNear,
  sameArc,
  sameCircle,
  sameDefinition,
  sameEitherWay,
  sameEllipse,
  sameHatch,
  sameLine,
  samePath,
  sameText,
} from './same-shape';
import { BlockDigests, MAX_BLOCK_NESTING } from './signature';
import { wordingOf } from './wording';

/** Rev A's scope and Rev B's. */
export type Scopes = readonly [Scope, Scope];

const MIN_TOLERANCE = 1e-5;
/** A move by exactly the tolerance stays within it whatever the rounding. */
const LENIENCY = 1.05;
/** Stands in for a block that is missing or empty. */
const UNIT_BLOCK: Box = { minX: -1, minY: -1, maxX: 1, maxY: 1 };
const AT_ORIGIN = { baseX: 0, baseY: 0 };

/** Both blocks are magnified alike, as Rev A's reference asks. */
export const blockScopes = (reference: Reference, [scopeA, scopeB]: Scopes): Scopes => [
  blockScope(reference, scopeA),
  blockScope(reference, scopeB),
];

/** Decides, for one comparison, whether two entities are the same but for the tolerance. */
export class ToleranceJudge {
  /** The furthest that anything may move and still be unchanged. */
  readonly reach: number;
  readonly digests: BlockDigests;
  private readonly blockVerdicts = new Map<string, boolean>();
  private nesting = 0;

  constructor(readonly tolerance: number) {
    this.reach = Math.max(MIN_TOLERANCE, LENIENCY * tolerance);
    this.digests = new BlockDigests(Math.max(MIN_TOLERANCE, tolerance));
  }

  /** Each entity is already in the frame of its scope. */
  isSameEntityWithinTol(a: DXFEntity, b: DXFEntity, scopes: Scopes): boolean {
    const { reach } = this;
    if (Boolean(a.invisible) !== Boolean(b.invisible)) return false;
    switch (a.type) {
      case 'LINE':
        return b.type === a.type && sameLine(a, b, reach);
      case 'CIRCLE':
        return b.type === a.type && sameCircle(a, b, reach);
      case 'ARC':
        return b.type === a.type && sameArc(a, b, reach);
      case 'ELLIPSE':
        return b.type === a.type && sameEllipse(a, b, reach);
      case 'LWPOLYLINE':
      case 'SPLINE':
        return (b.type === 'LWPOLYLINE' || b.type === 'SPLINE') && samePath(a, b, reach);
      case 'SOLID':
        return b.type === a.type && sameEitherWay(a.points, b.points, reach);
      case 'HATCH':
        return b.type === a.type && sameHatch(a, b, reach);
      case 'POINT':
        return b.type === a.type && isNear(a.x, a.y, b.x, b.y, reach);
      case 'TEXT':
        return b.type === a.type && sameText(a, b, reach);
      case 'DIMENSION':
        return b.type === a.type && this.sameDimension(a, b) && this.sameBlocks(a, b, scopes);
      case 'INSERT':
        return (
          b.type === a.type &&
          comparedBlockName(a.blockName) === comparedBlockName(b.blockName) &&
          this.samePlacement(a, b, scopes) &&
          this.sameBlocks(a, b, scopes)
        );
    }
  }

  /** Whether Rev A's block would land in the same place, in every cell of the array, when placed as Rev B's is. */
  samePlacement(a: InsertEntity, b: InsertEntity, [scopeA, scopeB]: Scopes): boolean {
    const { columns = 1, rows = 1 } = a.array ?? {};
    if (columns !== (b.array?.columns ?? 1) || rows !== (b.array?.rows ?? 1)) return false;
    if (!isNear(a.x, a.y, b.x, b.y, this.reach)) return false;

    const placing = (insert: InsertEntity, { blocks, frame }: Scope, column: number, row: number) => {
      const { baseX, baseY } = blocks._getBlock(insert.blockName) ?? AT_ORIGIN;
      return insertMatrix(insert, { baseX: baseX * frame.ratio, baseY: baseY * frame.ratio }, column, row);
    };
    const extent = transformBox(scaling(scopeA.frame.ratio), blockBox(a.blockName, scopeA.blocks) ?? UNIT_BLOCK);
    return boxCorners({ minX: 0, minY: 0, maxX: columns - 1, maxY: rows - 1 }).every((cell) => {
      const [placeA, placeB] = [placing(a, scopeA, cell.x, cell.y), placing(b, scopeB, cell.x, cell.y)];
      return boxCorners(extent).every(
        (corner) => distance(transformPoint(placeA, corner), transformPoint(placeB, corner)) <= this.reach,
      );
    });
  }

  private sameDimension(a: DimensionEntity, b: DimensionEntity): boolean {
    return (
      wordingOf(a) === wordingOf(b) &&
      isNear(a.x1, a.y1, b.x1, b.y1, this.reach) &&
      isNear(a.x2, a.y2, b.x2, b.y2, this.reach) &&
      isNear(a.textX, a.textY, b.textX, b.textY, this.reach) &&
      sameDefinition(a, b, this.reach)
    );
  }

  /** Digests differ as soon as rounding noise crosses a grid line, so unequal ones are settled record by record. */
  private sameBlocks(a: Reference, b: Reference, outer: Scopes): boolean {
    const scopes = blockScopes(a, outer);
    const [digestA, digestB] = [this.digests.of(a, scopes[0]), this.digests.of(b, scopes[1])];
    if (digestA === digestB || this.nesting > MAX_BLOCK_NESTING) return true;
    const key = `${digestA} ${digestB}`;
    const known = this.blockVerdicts.get(key);
    if (known !== undefined) return known;

    const recordsOf = ({ blockName, type }: Reference, scope: Scope) =>
      blockRecords(scope.blocks._getBlock(blockName), type, scope);
    const [recordsA, recordsB] = [recordsOf(a, scopes[0]), recordsOf(b, scopes[1])];
    // This is what a block that contains itself finds on the way down.
    this.blockVerdicts.set(key, true);
    this.nesting++;
    const verdict =
      recordsA.length === recordsB.length &&
      recordsA.every(
        ({ moved, layerKey }, i) =>
          layerKey === recordsB[i].layerKey && this.isSameEntityWithinTol(moved, recordsB[i].moved, scopes),
      );
    this.nesting--;
    this.blockVerdicts.set(key, verdict);
    return verdict;
  }
}
