/** Turns the unmatched features of a layer into a list of boxes on its page. */
import {
  type Box,
  boxCentre,
  boxEncloses,
  boxesOverlap,
  boxToRect,
  emptyBox,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
  squareAround,
} from '#core/geometry';
import { fnv1a } from '#core/hash';
import { type Matrix, transformBox } from '#core/matrix';
import { fixed, MILS_PER_INCH, MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import { type CAMPrimitive, type ChangedPrimitive, LEAST_NODE_REACH } from '#engines/cam';
import type { UnitSystem } from '#ui/unit-system';
import type { CAMRegion, ChangedFeature, NetWords } from '../state/state';

export const REGION_DPI = 300;

const MARGIN_PX = 6;
const LEAST_SIDE_PX = 16;
const JOINING_GAP_PX = 6;
const PIXELS_PER_FEATURE = 120;
/** A filled outline at least this wide and high is a pour; smaller ones are pads and letters. */
const POUR_SIDE_PX = 64;
const CELL_PX = 128;
/** Of one kind on one layer. */
const MAX_REGIONS = 300;

interface Cluster {
  box: Box;
  features: ChangedFeature[];
}

const LEAST_NODE_PX = (LEAST_NODE_REACH * REGION_DPI) / POINTS_PER_INCH;

/** `toPage` maps the features' inches to the page at `REGION_DPI`. */
export const onPage = (
  features: readonly ChangedPrimitive[],
  toPage: Matrix,
  { isNegative = false, role = '', wordsFor = (_: CAMPrimitive): NetWords | undefined => undefined } = {},
): ChangedFeature[] =>
  features.map((feature) => {
    const { kind, xIn, yIn, minXIn, minYIn, maxXIn, maxYIn } = feature;
    const boxIn = { minX: minXIn, minY: minYIn, maxX: maxXIn, maxY: maxYIn };
    const box = transformBox(toPage, boxIn);
    if (kind === 'IPC_NODE') includeBox(box, squareAround(boxCentre(box).x, boxCentre(box).y, LEAST_NODE_PX));
    const cuts = 'polarity' in feature && (feature.polarity === 'CLEAR') !== isNegative;
    const dIn = 'dIn' in feature ? feature.dIn : undefined;
    const fingerprint = fnv1a(role, feature.fingerprint);
    return { kind, xIn, yIn, box, boxIn, cuts, dIn, words: wordsFor(feature), fingerprint };
  });

function rectOf({ box }: ChangedFeature): Rect {
  const { x, y, w, h } = boxToRect(box);
  const start = (value: number) => Math.max(0, Math.floor(value - MARGIN_PX));
  const side = (value: number) => Math.max(LEAST_SIDE_PX, Math.ceil(value + 2 * MARGIN_PX));
  return { x: start(x), y: start(y), w: side(w), h: side(h) };
}

export function isPour(feature: ChangedFeature): boolean {
  const { w, h } = rectOf(feature);
  return feature.kind === 'REGION' && Math.min(w, h) >= POUR_SIDE_PX;
}

function* cellsUnder({ minX, minY, maxX, maxY }: Box): Generator<string> {
  for (let row = Math.floor(minY / CELL_PX); row * CELL_PX <= maxY; row++) {
    for (let column = Math.floor(minX / CELL_PX); column * CELL_PX <= maxX; column++) yield `${column},${row}`;
  }
}

/** Each feature joins the first cluster within reach. A pour stands alone: its box would swallow all that lies on it. */
function cluster(features: readonly ChangedFeature[]): Cluster[] {
  const clusters: Cluster[] = [];
  const grid = new Map<string, Set<number>>();

  function firstWithin(reach: Box): number {
    let first = clusters.length;
    for (const cell of cellsUnder(reach)) {
      for (const index of grid.get(cell) ?? []) {
        if (index < first && boxesOverlap(clusters[index].box, reach)) first = index;
      }
    }
    return first;
  }

  for (const feature of features) {
    const box = rectToBox(rectOf(feature));
    if (isPour(feature)) {
      clusters.push({ box, features: [feature] });
      continue;
    }
    const index = firstWithin(padBox(box, JOINING_GAP_PX));
    clusters[index] ??= { box: emptyBox(), features: [] };
    const joined = clusters[index];
    joined.features.push(feature);
    if (boxEncloses(joined.box, box)) continue;
    includeBox(joined.box, box);
    for (const cell of cellsUnder(joined.box)) grid.set(cell, (grid.get(cell) ?? new Set()).add(index));
  }
  return clusters;
}

/** A text that tells its sizes and places in either unit. */
export type Summary = (system: UnitSystem) => string;

const lengthIn = (system: UnitSystem, inches: number): string =>
  system === 'metric' ? fixed(inches * MM_PER_INCH, 3) : fixed(inches * MILS_PER_INCH, 1);

export const pointIn = (system: UnitSystem, xIn: number, yIn: number): string =>
  `(${lengthIn(system, xIn)}, ${lengthIn(system, yIn)}) ${system === 'metric' ? 'mm' : 'mil'}`;

export const summaryOf =
  ({ kind, xIn, yIn, words }: ChangedFeature): Summary =>
  (system) =>
    words?.shown ?? `${kind} @ ${pointIn(system, xIn, yIn)}`;

/** From what to what a hole is drilled anew; nothing when these are not two sizes of one hole. */
export function resizingOf(before: ChangedFeature, after: ChangedFeature): Summary | undefined {
  const [from, to] = [before.dIn, after.dIn];
  if (!from || !to || summaryOf(before)('english') !== summaryOf(after)('english')) return undefined;
  if (lengthIn('english', from) === lengthIn('english', to)) return undefined;
  return (system) => `${summaryOf(after)(system)}, Ø${lengthIn(system, from)} → ${lengthIn(system, to)}`;
}

/** From where to where a hole has moved; nothing when these are not two places of one size of hole. */
export function moveOf(before: ChangedFeature, after: ChangedFeature): Summary | undefined {
  const [from, to] = [before, after].map(({ kind, dIn = 0 }) => kind === 'DRILL_HIT' && lengthIn('english', dIn));
  if (!from || from !== to || summaryOf(before)('english') === summaryOf(after)('english')) return undefined;
  return (system) => `${summaryOf(before)(system)} → ${pointIn(system, after.xIn, after.yIn)}`;
}

/** As a region has it, from a box in inches of the board. */
export const measuredBox = (box: Box, middle = boxCentre(box)): Rect => ({ ...boxToRect(box), ...middle });

/** Describes a group of changed features: it is called after its first, and lies where the middle of all is. */
export function describeFeatures(
  features: readonly ChangedFeature[],
  code: string,
  summary: Summary = summaryOf(features[0]),
) {
  const [{ kind, xIn, yIn }] = features;
  const fingerprints = features.map(({ fingerprint }) => fingerprint);
  const around = emptyBox();
  for (const { boxIn } of features) includeBox(around, boxIn);
  return {
    dxfLayer: code,
    dxfType: kind,
    dxfSummary: summary('english'),
    note: `[${code}] ${summary('english')}`,
    metricNote: `[${code}] ${summary('metric')}`,
    measured: measuredBox(around, features.length === 1 ? { x: xIn, y: yIn } : undefined),
    fingerprint: String(fnv1a(fingerprints.sort().join())),
  };
}

/** What is past the limit shares one last box. */
export function regionsOf(changed: readonly ChangedFeature[], kind: 'r' | 'a', code: string): CAMRegion[] {
  const region = ({ box, features }: Cluster, summary?: Summary): CAMRegion => ({
    ...boxToRect(box),
    kind,
    sa: kind === 'r' ? features.length * PIXELS_PER_FEATURE : 0,
    sb: kind === 'a' ? features.length * PIXELS_PER_FEATURE : 0,
    dpi: REGION_DPI,
    ...describeFeatures(features, code, summary),
    features,
  });

  const clusters = cluster(changed);
  const listed = clusters.slice(0, MAX_REGIONS).map((one) => region(one));
  const others = clusters.slice(MAX_REGIONS);
  if (others.length === 0) return listed;
  const rest = { box: emptyBox(), features: others.flatMap(({ features }) => features) };
  for (const { box } of others) includeBox(rest.box, box);
  return [...listed, region(rest, () => `${rest.features.length} further features in this area`)];
}
