import { type Box, boxCentre, includeBox, type Point } from '#core/geometry';
import { roundTo } from '#core/numbers';
import type { DXFEntity, EntityType } from '../model/entities';
import { BlockChangeFinder } from './block-changes';
import { gistOfPair } from './gist';
import type { Candidate } from './match';
import { summarizePair } from './pair-summary';
import type { Scopes, ToleranceJudge } from './within-tolerance';
import { isWorded } from './wording';

/** A removed entity and the added one that is an edit of it. Both stay in their lists as well. */
export interface DXFModifiedPair {
  type: EntityType;
  /** Rev B's. */
  layer: string;
  before: DXFEntity;
  after: DXFEntity;
  /** Between the centres of the two boxes. */
  deltaDist: number;
  /** Around what changed, in Rev A's frame. */
  bbox: Box;
  summary: string;
  /** The same for a row that has room for a few words only. */
  gist: string;
}

/** A removed or added entity, with its box in Rev A's frame. */
export interface Change extends Candidate {
  box: Box;
}

interface Located extends Point {
  change: Change;
  size: number;
  wording: string;
}

/** Later edits of the same type and layer show as a removal and an addition. */
const MAX_CANDIDATES = 400;
/** In sizes of the larger entity. */
const REACH = 1.8;
/** Drawing units. */
const MIN_SIZE = 25;
const SAME_WORDING_REACH = 250;
const MIN_SAME_SPOT = 2;
/** In tolerances. */
const SAME_SPOT = 5;
/** Distances count for less when a text kept its wording or its place. */
const SAME_WORDING_WEIGHT = 0.25;
const SAME_SPOT_WEIGHT = 0.1;

const bucketKey = ({ own, layerKey }: Change): string => `${own.type} ${layerKey}`;

function locate(change: Change): Located {
  const { box, own } = change;
  const { x, y } = boxCentre(box);
  const size = Math.max(MIN_SIZE, box.maxX - box.minX, box.maxY - box.minY);
  return { x, y, size, change, wording: isWorded(own) ? own.text : '' };
}

function bucketsOf(removed: readonly Change[]): Map<string, Located[]> {
  const buckets = new Map<string, Located[]>();
  for (const change of removed) {
    const key = bucketKey(change);
    const bucket = buckets.get(key) ?? [];
    buckets.set(key, bucket);
    if (bucket.length < MAX_CANDIDATES) bucket.push(locate(change));
  }
  return buckets;
}

const gap = (a: Point, b: Point): number => Math.sqrt((a.x - b.x) ** 2 + (a.y - b.y) ** 2);

/** Lower is likelier; infinite when out of reach. */
function score(before: Located, after: Located, sameSpot: number): number {
  const distance = gap(before, after);
  const hasSameWording = after.wording !== '' && before.wording === after.wording;
  const reach = Math.max(REACH * before.size, REACH * after.size, hasSameWording ? SAME_WORDING_REACH : 0);
  if (distance > reach) return Infinity;
  if (hasSameWording) return distance * SAME_WORDING_WEIGHT;
  return distance <= sameSpot && after.change.own.type === 'TEXT' ? distance * SAME_SPOT_WEIGHT : distance;
}

function takeLikeliest(bucket: Located[], after: Located, sameSpot: number): Located | undefined {
  let best = -1;
  let bestScore = Infinity;
  for (let i = 0; i < bucket.length; i++) {
    const candidateScore = score(bucket[i], after, sameSpot);
    if (candidateScore < bestScore) [best, bestScore] = [i, candidateScore];
  }
  return best < 0 ? undefined : bucket.splice(best, 1)[0];
}

function unitedBox(before: Change, after: Change): Box {
  const box = { ...(before.own._diffBBox ?? before.box) };
  includeBox(box, after.own._diffBBox ?? after.box);
  return box;
}

/** Gives each added entity, in order, the removed one of its type and layer that it most likely replaces. */
export function pairChanges(
  removed: readonly Change[],
  added: readonly Change[],
  scopes: Scopes,
  judge: ToleranceJudge,
): DXFModifiedPair[] {
  const buckets = bucketsOf(removed);
  const blockChanges = new BlockChangeFinder(scopes, judge);
  const sameSpot = Math.max(SAME_SPOT * judge.tolerance, MIN_SAME_SPOT);
  const pairs: DXFModifiedPair[] = [];
  for (const after of added) {
    const place = locate(after);
    const likeliest = takeLikeliest(buckets.get(bucketKey(after)) ?? [], place, sameSpot);
    if (!likeliest) continue;
    const before = likeliest.change;
    pairs.push({
      type: after.own.type,
      layer: after.own.layer,
      before: before.own,
      after: after.own,
      deltaDist: roundTo(gap(likeliest, place), 3),
      bbox: blockChanges.mark(before, after) ?? unitedBox(before, after),
      summary: summarizePair(before, after, judge.tolerance, blockChanges),
      gist: gistOfPair(before, after, judge.tolerance),
    });
  }
  return pairs;
}
