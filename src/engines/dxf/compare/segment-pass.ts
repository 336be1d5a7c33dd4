import { padBox } from '#core/geometry';
import { cachedEntityBox } from '../geometry/entity-box';
import type { DXFEntity, PrimitiveSegment } from '../model/entities';
import { NO_BLOCKS } from '../model/tables';
import { BoxIndex } from './box-index';
import { clipReach, clipSegmentAgainstPool, type SegmentClipResult } from './clip';
import { setHiddenMark } from './marks';
import type { Candidate } from './match';
import { type Frame, inverseFrame, isReference, scaleAndOffsetEnt } from './normalize';
import { computeSegmentsBBox, segmentBox, segmentsOf } from './segments';

/** Arcs that cover each other may differ by the reach in both centre and radius. */
const searchMargin = (tolerance: number): number => 2 * clipReach(tolerance);

const hasOutline = (entity: DXFEntity): boolean =>
  !entity.invisible && entity.type !== 'TEXT' && entity.type !== 'POINT' && !isReference(entity);

const outlineBox = ({ moved }: Candidate) => cachedEntityBox(moved, NO_BLOCKS);

/** Per layer that has any outline in the other revision, the segments that lie near a change. */
function segmentPools(changed: readonly Candidate[], others: readonly Candidate[], margin: number) {
  const changes = new BoxIndex(changed, (change) => padBox(outlineBox(change), margin));
  const changedLayers = new Set(changed.map(({ layerKey }) => layerKey));
  const pools = new Map<string, PrimitiveSegment[][]>();
  for (const other of others) {
    const { layerKey, moved } = other;
    if (!changedLayers.has(layerKey) || !hasOutline(moved)) continue;
    const pool = pools.get(layerKey) ?? [];
    pools.set(layerKey, pool);
    if (changes.within(outlineBox(other)).some((change) => change.layerKey === layerKey)) pool.push(segmentsOf(moved));
  }
  return new Map([...pools].map(([layerKey, pool]) => [layerKey, new BoxIndex(pool.flat(), segmentBox)]));
}

function clipOutline(entity: DXFEntity, pool: BoxIndex<PrimitiveSegment>, tolerance: number): SegmentClipResult {
  const results = segmentsOf(entity).map((segment) => {
    const near = pool.within(padBox(segmentBox(segment), searchMargin(tolerance)));
    return clipSegmentAgainstPool(segment, near, tolerance);
  });
  return { diff: results.flatMap(({ diff }) => diff), common: results.flatMap(({ common }) => common) };
}

function setPieces(entity: DXFEntity, { diff, common }: SegmentClipResult): void {
  setHiddenMark(entity, '_diffSubSegments', diff);
  setHiddenMark(entity, '_commonSubSegments', common);
}

/**
 * Marks which stretches of the changed entities of one revision are really its own, and which run along geometry of
 * the other revision. `frame` is the one that the changed entities were moved into.
 */
export function markChangedSegments(
  changed: readonly Candidate[],
  frame: Frame,
  otherRevision: readonly Candidate[],
  tolerance: number,
): void {
  const outlined = changed.filter(({ own }) => hasOutline(own));
  const pools = segmentPools(outlined, otherRevision, searchMargin(tolerance));
  const back = inverseFrame(frame);
  const inOwnCoordinates = (pieces: PrimitiveSegment[]) => pieces.map((piece) => scaleAndOffsetEnt(piece, back));

  for (const { own, moved, layerKey } of outlined) {
    const pool = pools.get(layerKey);
    if (!pool) continue;
    const pieces = clipOutline(moved, pool, tolerance);
    const box = computeSegmentsBBox(pieces.diff);
    if (!box) {
      // Every stretch exists in the other revision, yet the entity does not: it is marked whole rather than not at all.
      setPieces(own, { diff: segmentsOf(own), common: [] });
      continue;
    }
    setPieces(moved, pieces);
    setPieces(own, { diff: inOwnCoordinates(pieces.diff), common: inOwnCoordinates(pieces.common) });
    setHiddenMark(moved, '_diffBBox', box);
    setHiddenMark(own, '_diffBBox', box);
  }
}
