/** Whether two revisions differ in what neither shows. Without this, a changed table would pass as "no differences". */
import type { DXFParser } from '../model/drawing';
import { type UnreadRecord, unreadByKind } from '../model/left-out';
import { matchEntities } from './match';
import { SAME_FRAME, type Scope } from './normalize';
import { type Scopes, ToleranceJudge } from './within-tolerance';

export interface UnseenChange {
  /** As in `UnreadRecord`, or `OTHER_LAYOUTS`. */
  kind: string;
  countA: number;
  countB: number;
}

const OTHER_LAYOUTS = 'Other layouts';

const WITH_ATTACHMENT = /SOLID$|^BODY$|^REGION$|SURFACE$|^IMAGE$|UNDERLAY$/;

function unreadChanges(revA: DXFParser, revB: DXFParser, scopes: Scopes, judge: ToleranceJudge): UnseenChange[] {
  const [kindsA, kindsB] = [unreadByKind(revA.leftOut), unreadByKind(revB.leftOut)];
  const attachmentsDiffer = revA.leftOut.attachmentFingerprint !== revB.leftOut.attachmentFingerprint;
  const contentOf = (records: readonly UnreadRecord[], scope: Scope): string =>
    records
      .map(({ fingerprint, blockName }) => `${fingerprint} ${judge.digests.of({ type: 'INSERT', blockName }, scope)}`)
      .sort()
      .join();
  return [...new Set([...kindsA.keys(), ...kindsB.keys()])].flatMap((kind) => {
    const [a, b] = [kindsA.get(kind) ?? [], kindsB.get(kind) ?? []];
    const differs =
      contentOf(a, scopes[0]) !== contentOf(b, scopes[1]) || (attachmentsDiffer && WITH_ATTACHMENT.test(kind));
    return differs ? { kind, countA: a.length, countB: b.length } : [];
  });
}

function layoutChanges(revA: DXFParser, revB: DXFParser, scopes: Scopes, judge: ToleranceJudge): UnseenChange[] {
  const [a, b] = [revA, revB].map(({ leftOut }) =>
    leftOut.otherLayouts.map((own) => ({ own, moved: own, layerKey: own.layer })),
  );
  const { removed, added } = matchEntities(a, b, scopes, judge);
  return removed.length + added.length > 0 ? [{ kind: OTHER_LAYOUTS, countA: a.length, countB: b.length }] : [];
}

/** Layers, units and registration play no part: what cannot be shown is only ever the same or not. */
export function findUnseenChanges(revA: DXFParser, revB: DXFParser, tolerance: number): UnseenChange[] {
  const judge = new ToleranceJudge(tolerance);
  const scopes: Scopes = [
    { blocks: revA, frame: SAME_FRAME },
    { blocks: revB, frame: SAME_FRAME },
  ];
  return [...unreadChanges(revA, revB, scopes, judge), ...layoutChanges(revA, revB, scopes, judge)];
}
