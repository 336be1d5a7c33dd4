import { type Box, boxCentre, distance, includeBox } from '#core/geometry';
import { roundTo } from '#core/numbers';
import type { DXFEntity, EntityType } from '../model/entities';
import { BlockChangeFinder } from './block-changes';
import { gistOfPair } from './gist';
import type { Change } from './match';
import { summarizePair } from './pair-summary';
import { findPartners } from './partners';
import type { Scopes, ToleranceJudge } from './within-tolerance';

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

function unitedBox(before: Change, after: Change): Box {
  const box = { ...(before.own._diffBBox ?? before.box) };
  includeBox(box, after.own._diffBBox ?? after.box);
  return box;
}

/** Finds the removed and added entities that are edits of one another, in the order of the added ones. */
export function pairChanges(
  removed: readonly Change[],
  added: readonly Change[],
  scopes: Scopes,
  judge: ToleranceJudge,
): DXFModifiedPair[] {
  const blockChanges = new BlockChangeFinder(scopes, judge);
  const partners = findPartners(removed, added, judge.reach);
  return added.flatMap((after) => {
    const before = partners.get(after);
    if (!before) return [];
    const edit = blockChanges.editOf(before, after);
    return {
      type: after.own.type,
      layer: after.own.layer,
      before: before.own,
      after: after.own,
      deltaDist: roundTo(distance(boxCentre(before.box), boxCentre(after.box)), 3),
      bbox: blockChanges.mark(before, after) ?? unitedBox(before, after),
      summary: summarizePair(before, after, edit, judge.tolerance),
      gist: gistOfPair(before, after, edit, judge.tolerance),
    };
  });
}
