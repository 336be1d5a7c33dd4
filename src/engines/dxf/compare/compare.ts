import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { NO_BLOCKS } from '../model/tables';
import { unitRatio } from '../model/units';
import { describeDXFEntity, type Measures, measuresWithin } from './describe';
import { countByLayer, type DXFLayerDiffStat } from './layer-stats';
import { clearMarks, setHiddenMark } from './marks';
import { type Candidate, type Change, matchEntities } from './match';
import { boxInFrame, type Frame, SAME_FRAME, type Scope, scaleAndOffsetEnt } from './normalize';
import { type DXFCompareOptions, entityFilter, layerKeys, optionsKey, toleranceOf } from './options';
import { type DXFModifiedPair, pairChanges } from './pairing';
import { markChangedSegments } from './segment-pass';
import { type Scopes, ToleranceJudge } from './within-tolerance';

/** Its lists hold the drawings' own records, which carry the `ComparisonMarks` of the latest comparison. */
export interface DXFEntityDiff {
  added: DXFEntity[];
  removed: DXFEntity[];
  /** Rev A's records. */
  unchanged: DXFEntity[];
  modifiedPairs: DXFModifiedPair[];
  layerDiffStats: Record<string, DXFLayerDiffStat>;
  unchangedCount: number;
  /** From Rev B's unit to Rev A's. */
  unitRatio: number;
  /** In Rev A's unit. */
  tolerance: number;
  comparedLayers: string[] | null;
  /** How many entities took part. */
  totalA: number;
  totalB: number;
}

type Revision = DXFParser | null | undefined;

/** With more removals and additions than this, entities are highlighted whole. */
const MAX_CHANGES_TO_CLIP = 4000;

function candidatesOf(drawing: Revision, frame: Frame, options: DXFCompareOptions): Candidate[] {
  if (!drawing) return [];
  const keyOf = layerKeys(options);
  return drawing.entities.filter(entityFilter(drawing.layers, options)).map((own) => {
    clearMarks(own);
    const moved = scaleAndOffsetEnt(own, frame);
    if (moved !== own) setHiddenMark(own, '_normEnt', moved);
    return { own, moved, layerKey: keyOf(own.layer) };
  });
}

function markChange(
  { own, moved, layerKey }: Candidate,
  scope: Scope,
  kind: 'removed' | 'added',
  measures: Measures,
): Change {
  const box = boxInFrame(own, moved, scope);
  own._diffKind = kind;
  own._bbox = box;
  own._summary = describeDXFEntity(moved, measures);
  moved._bbox = box;
  return { own, moved, layerKey, box };
}

const ownRecords = (candidates: readonly Candidate[]): DXFEntity[] => candidates.map(({ own }) => own);

/** The way from Rev B's coordinates to Rev A's. */
export const frameOfB = (revA: Revision, revB: Revision, { offsetB }: DXFCompareOptions): Frame => ({
  ratio: revA && revB ? unitRatio(revA, revB) : 1,
  dx: offsetB?.dx || 0,
  dy: offsetB?.dy || 0,
});

function compare(revA: Revision, revB: Revision, options: DXFCompareOptions): DXFEntityDiff {
  const judge = new ToleranceJudge(toleranceOf(options));
  const frame = frameOfB(revA, revB, options);
  const optionsB = { ...options, layerMapping: null };
  const scopes: Scopes = [
    { blocks: revA ?? NO_BLOCKS, frame: SAME_FRAME, layerKeyOf: layerKeys(options) },
    { blocks: revB ?? NO_BLOCKS, frame, layerKeyOf: layerKeys(optionsB) },
  ];
  const candidatesA = candidatesOf(revA, SAME_FRAME, options);
  const candidatesB = candidatesOf(revB, frame, optionsB);

  const matching = matchEntities(candidatesA, candidatesB, scopes, judge);
  const measures = measuresWithin(judge.tolerance);
  const removed = matching.removed.map((candidate) => markChange(candidate, scopes[0], 'removed', measures));
  const added = matching.added.map((candidate) => markChange(candidate, scopes[1], 'added', measures));
  if (removed.length + added.length <= MAX_CHANGES_TO_CLIP) {
    markChangedSegments(removed, SAME_FRAME, candidatesB, judge.tolerance);
    markChangedSegments(added, frame, candidatesA, judge.tolerance);
  }

  const lists = {
    added: ownRecords(added),
    removed: ownRecords(removed),
    unchanged: ownRecords(matching.unchanged),
    modifiedPairs: pairChanges(removed, added, scopes, judge),
  };
  return {
    ...lists,
    layerDiffStats: countByLayer(lists),
    unchangedCount: lists.unchanged.length,
    unitRatio: frame.ratio,
    tolerance: judge.tolerance,
    comparedLayers: options.comparedLayers ? [...options.comparedLayers] : null,
    totalA: candidatesA.length,
    totalB: candidatesB.length,
  };
}

interface CachedDiff {
  revA: Revision;
  revB: Revision;
  key: string;
  result: DXFEntityDiff;
}

let lastDiff: CachedDiff | undefined;
let lastMarked: WeakRef<DXFEntityDiff> | undefined;

/** Every comparison writes its marks onto the drawings' records; only the latest one's are there. */
export const ownsMarks = (diff: DXFEntityDiff): boolean => lastMarked?.deref() === diff;

function marked(diff: DXFEntityDiff): DXFEntityDiff {
  lastMarked = new WeakRef(diff);
  return diff;
}

export function clearDiffCache(): void {
  lastDiff = undefined;
}

/** Sorts the entities of two drawings into unchanged, removed and added. A missing drawing counts as empty. */
export function compareDXFEntities(
  revA: Revision,
  revB: Revision,
  optionsOrTolerance: DXFCompareOptions | number = {},
): DXFEntityDiff {
  const options = typeof optionsOrTolerance === 'number' ? { tol: optionsOrTolerance } : optionsOrTolerance;
  if (options.layerMapping) return marked(compare(revA, revB, options));

  const states = [revA, revB].map((drawing) => `${drawing?._mutationRev}:${drawing?.entities.length}`);
  const key = [...states, frameOfB(revA, revB, options).ratio, optionsKey(options)].join('|');
  if (!lastDiff || lastDiff.revA !== revA || lastDiff.revB !== revB || lastDiff.key !== key) {
    lastDiff = { revA, revB, key, result: compare(revA, revB, options) };
  } else if (!ownsMarks(lastDiff.result)) {
    Object.assign(lastDiff.result, compare(revA, revB, options));
  }
  return marked(lastDiff.result);
}
