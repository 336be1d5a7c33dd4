/** Whether two revisions differ in what neither shows. Without this, a changed table would pass as "no differences". */
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { plottedLayers } from '../model/file-layers';
import { type UnreadRecord, unreadByKind } from '../model/left-out';
import type { DXFLayer } from '../model/tables';
import { changedUnits } from '../model/units';
import { frameOfB } from './compare';
import { entityFingerprints, fingerprintOfAll } from './fingerprint';
import { matchEntities } from './match';
import { SAME_FRAME, type Scope, scaleAndOffsetEnt } from './normalize';
import { type DXFCompareOptions, entityFilter, isIgnoredType, toleranceOf } from './options';
import { type Scopes, ToleranceJudge } from './within-tolerance';

export interface UnseenChange {
  /** As in `UnreadRecord`, `OTHER_LAYOUTS`, or what has become of `layers`. */
  kind: string;
  layers?: string[];
  /** What Rev A and Rev B state as their unit. */
  units?: [string, string];
  countA: number;
  countB: number;
  /** Of what both revisions hold of it, whichever comes first. No other change has the same. */
  fingerprint: string;
}

const OTHER_LAYOUTS = 'Other layouts';

/** `contents` are those of Rev A and of Rev B. */
const fingerprintOf = (what: string, ...contents: (string | number)[][]): string =>
  [what, ...contents.map(fingerprintOfAll).sort()].join();

const WITH_ATTACHMENT = /SOLID$|^BODY$|^REGION$|SURFACE$|^IMAGE$|UNDERLAY$/;

function recordPrints(records: readonly UnreadRecord[], drawing: DXFParser): (string | number)[] {
  const printOf = entityFingerprints(drawing);
  const placed = { type: 'INSERT', layer: '0', x: 0, y: 0, scaleX: 1, scaleY: 1, rotation: 0 } as const;
  return records.map(({ fingerprint, blockName }) => `${fingerprint} ${printOf({ ...placed, blockName })}`);
}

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
    if (!differs) return [];
    const fingerprint = fingerprintOf(
      kind,
      recordPrints(a, revA).concat(attachmentsDiffer ? revA.leftOut.attachmentFingerprint : []),
      recordPrints(b, revB).concat(attachmentsDiffer ? revB.leftOut.attachmentFingerprint : []),
    );
    return { kind, countA: a.length, countB: b.length, fingerprint };
  });
}

function layoutChanges(revA: DXFParser, revB: DXFParser, scopes: Scopes, judge: ToleranceJudge): UnseenChange[] {
  const [a, b] = [revA, revB].map(({ leftOut }) =>
    leftOut.otherLayouts.map((own) => ({ own, moved: own, layerKey: own.layer })),
  );
  const { removed, added } = matchEntities(a, b, scopes, judge);
  if (removed.length + added.length === 0) return [];
  const contents = [revA, revB].map((drawing) => drawing.leftOut.otherLayouts.map(entityFingerprints(drawing)));
  const fingerprint = fingerprintOf(OTHER_LAYOUTS, ...contents);
  return [{ kind: OTHER_LAYOUTS, countA: a.length, countB: b.length, fingerprint }];
}

function changeOfLayers(kind: string, layers: string[], revA: DXFParser, revB: DXFParser): UnseenChange[] {
  const [countA, countB] = [revA, revB].map((drawing) =>
    layers.reduce((count, name) => count + (drawing.layers.get(name)?.count ?? 0), 0),
  );
  if (layers.length === 0) return [];
  const contents = [revA, revB].map((drawing) =>
    drawing.entities.filter(({ layer }) => layers.includes(layer)).map(entityFingerprints(drawing)),
  );
  // A layer that was switched on is one that was switched off, seen the other way round.
  const what = [kind.replace(/ o(n|ff) in Rev B$/, ''), ...layers].join();
  return [{ kind, layers, countA, countB, fingerprint: fingerprintOf(what, ...contents) }];
}

const layersOffIn = ({ layers }: DXFParser): string[] =>
  [...layers.values()].filter(({ offInFile }) => offInFile).map(({ name }) => name);

/** The sheet has a layer on for both revisions or for neither, so it never shows that only one of them prints it. */
function printedOnlyBy(drawing: DXFParser, other: DXFParser): string[] {
  const prints = (layer?: DXFLayer) => layer && !layer.offInFile && !layer.noPlot;
  const switched = [...other.layers.values()]
    .filter((layer) => !prints(layer) && prints(drawing.layers.get(layer.name)))
    .map(({ name }) => name);
  const plotted = switched.length > 0 ? plottedLayers(drawing) : undefined;
  return switched.filter((name) => plotted?.has(name));
}

function changeOfUnit(revA: DXFParser, revB: DXFParser): UnseenChange[] {
  const units = changedUnits(revA, revB);
  const kind = 'Drawing unit';
  return units ? [{ kind, units, countA: 1, countB: 1, fingerprint: [kind, ...units.toSorted()].join() }] : [];
}

/** What the user leaves out of the comparison is their choice. What a file leaves out nobody has chosen. */
function changedWhileOff(
  revA: DXFParser,
  revB: DXFParser,
  options: DXFCompareOptions,
  judge: ToleranceJudge,
): string[] {
  const off = new Set([revA, revB].flatMap(layersOffIn));
  const sideOf = (drawing: DXFParser, frame: Scope['frame']) => {
    const takesPart = entityFilter(drawing.layers, options);
    const isLeftOut = (own: DXFEntity) => off.has(own.layer) && !takesPart(own) && !isIgnoredType(own, options);
    return {
      scope: { blocks: drawing, frame, layerKeyOf: (layer: string) => layer },
      candidates: drawing.entities
        .filter(isLeftOut)
        .map((own) => ({ own, moved: scaleAndOffsetEnt(own, frame), layerKey: own.layer })),
    };
  };
  const [a, b] = [sideOf(revA, SAME_FRAME), sideOf(revB, frameOfB(revA, revB, options))];
  const { removed, added } = matchEntities(a.candidates, b.candidates, [a.scope, b.scope], judge);
  return [...new Set([...removed, ...added].map(({ layerKey }) => layerKey))];
}

/** `options` are those of the entity comparison. What is not even read is only ever the same or not, in any unit. */
export function findUnseenChanges(revA: DXFParser, revB: DXFParser, options: DXFCompareOptions = {}): UnseenChange[] {
  const judge = new ToleranceJudge(toleranceOf(options));
  const scopes: Scopes = [
    { blocks: revA, frame: SAME_FRAME },
    { blocks: revB, frame: SAME_FRAME },
  ];
  return [
    ...changeOfUnit(revA, revB),
    ...unreadChanges(revA, revB, scopes, judge),
    ...layoutChanges(revA, revB, scopes, judge),
    ...changeOfLayers('Layers switched on in Rev B', printedOnlyBy(revB, revA), revA, revB),
    ...changeOfLayers('Layers switched off in Rev B', printedOnlyBy(revA, revB), revA, revB),
    ...changeOfLayers('Changes on layers that are off', changedWhileOff(revA, revB, options, judge), revA, revB),
  ];
}
