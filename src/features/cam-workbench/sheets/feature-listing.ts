/** Brings the exact feature differences of a page together with what its pixels show. */
import { groupBy } from '#core/collections';
import {
  type Box,
  boxArea,
  boxEncloses,
  boxIntersection,
  boxToRect,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
  wholePixels,
} from '#core/geometry';
import { type Matrix, transformBox } from '#core/matrix';
import { indexBoxes } from '#engines/cam';
import { type DiffRegion, joinRegions } from '#engines/raster';
import {
  describeFeatures,
  isPour,
  moveOf,
  regionsOf,
  resizingOf,
  type Summary,
  summaryOf,
} from '../stack/feature-regions';
import type { CAMLayerCompareStat, CAMRegion, ChangedFeature } from '../state/state';

const LEAST_SIDE_PX = 12;
/** Pixel regions are made of 8-pixel cells, and lack what the edge allowance forgives. */
const SAME_CHANGE_PX = 8;

type LayerChanges = Pick<CAMLayerCompareStat, 'code' | 'regions'>;

export interface FeatureSheet {
  dpi: number;
  /** From the features' page to the raster: what is removed lies with Rev A, what is added with Rev B. */
  toSheet: Record<CAMRegion['kind'], Matrix>;
  ignore: readonly Rect[];
  differsIn(box: Box): boolean;
}

/** A feature with its box on the raster. */
interface Placed {
  feature: ChangedFeature;
  kind: CAMRegion['kind'];
  /** Inner layers share a code, so their place on the page's stack tells them apart. */
  layer: number;
  code: string;
  box: Box;
}

interface Row {
  region: DiffRegion;
  box: Box;
  source?: Placed;
  /** All that it stands for besides its source. */
  others: Placed[];
}

/** Only what an ignored area hides whole is left out: a track may run through one. */
function placedFeatures(layers: readonly LayerChanges[], { toSheet, ignore }: FeatureSheet): Placed[] {
  return layers
    .flatMap(({ regions, code }, layer) =>
      regions.flatMap(({ features, kind }) =>
        features.map((feature) => ({ feature, kind, layer, code, box: transformBox(toSheet[kind], feature.box) })),
      ),
    )
    .filter(({ box }) => !ignore.some((zone) => boxEncloses(rectToBox(zone), box)));
}

/** What becomes of the copper: a clearance that is removed adds some. */
function effectOf(kind: CAMRegion['kind'], { cuts }: ChangedFeature): CAMRegion['kind'] {
  return (kind === 'r') === cuts ? 'a' : 'r';
}

const reachOf = (box: Box): Box => padBox(box, SAME_CHANGE_PX);

/** The feature that best explains a region: one of its kind before any other, then the one most like it in extent. */
function sourceOf(region: DiffRegion, near: readonly Placed[], sheet: FeatureSheet): Placed | undefined {
  const reach = reachOf(rectToBox(region));
  const likeness = ({ kind, feature, box }: Placed): number => {
    const shared = boxArea(boxIntersection(reach, reachOf(box)));
    return Number(effectOf(kind, feature) === region.kind) + shared / (boxArea(reach) + boxArea(reachOf(box)) - shared);
  };
  return near
    .filter(({ feature, box }) => !isPour(feature) || boxEncloses(reach, box))
    .toSorted((a, b) => likeness(b) - likeness(a))
    .find(({ box }) => sheet.differsIn(boxIntersection(rectToBox(region), padBox(box, 1))));
}

/**
 * A pad that has changed its size, or a hole that has moved by a hair, is gone and new at one place. What is said of a net
 * or a pin stands in a row of its own.
 */
const areAtOnePlace = (a: Placed, b: Placed): boolean =>
  a.layer === b.layer &&
  !(a.feature.words || b.feature.words) &&
  boxEncloses(reachOf(a.box), b.box) &&
  boxEncloses(reachOf(b.box), a.box);

/**
 * The pieces that the pixels show of one place make one row, which holds the whole of it. Edges of lines that lie a hair
 * aside are no change where no feature has changed: their outlines were the same within the tolerance.
 */
function rowsOf(found: readonly DiffRegion[], features: readonly Placed[], sheet: FeatureSheet): Row[] {
  const search = indexBoxes(features, ({ box }) => box);
  const rows = new Map<Placed | DiffRegion, Row>();
  for (const region of found) {
    const box = rectToBox(region);
    const near = search(padBox(box, 1)).map((index) => features[index]);
    if (near.length === 0 && region.isLineEdges) continue;
    const best = sourceOf(region, near, sheet);
    const source = best && (near.find((other) => rows.has(other) && areAtOnePlace(other, best)) ?? best);
    const row = source && rows.get(source);
    if (source) includeBox(box, source.box);
    if (row) includeBox(box, row.box);
    rows.set(source ?? region, { region: row ? joinRegions(row.region, region) : region, box, source, others: [] });
  }
  return [...rows.values()];
}

function summaryOfRow({ feature, kind }: Placed, others: readonly Placed[]): Summary {
  const redrillings = others.flatMap((other) => {
    if (other.kind === kind) return [];
    const [before, after] = kind === 'r' ? [feature, other.feature] : [other.feature, feature];
    // Among several holes nothing tells which went where.
    return resizingOf(before, after) ?? (others.length === 1 ? moveOf(before, after) : undefined) ?? [];
  });
  const more = others.length - Math.min(1, redrillings.length);
  const first = redrillings[0] ?? summaryOf(feature);
  return (system) => `${first(system)}${more > 0 ? ` and ${more} more` : ''}`;
}

/** On a sheet of several layers the pixels cannot tell the side: where a hole is gone, the copper behind it appears. */
function named({ region, box, source, others }: Row): DiffRegion {
  if (!source) return region;
  const effects = new Set([source, ...others].map(({ kind, feature }) => effectOf(kind, feature)));
  const kind = effects.size > 1 ? 'c' : effectOf(source.kind, source.feature);
  const features = [source, ...others].map(({ feature }) => feature);
  const description = describeFeatures(features, source.code, summaryOfRow(source, others));
  return { ...region, ...wholePixels(box), kind, ...description };
}

function listedByItself({ sa, sb, features, ...region }: CAMRegion, { toSheet, dpi }: FeatureSheet): DiffRegion {
  const box = boxToRect(transformBox(toSheet[region.kind], rectToBox(region)));
  const [w, h] = [box.w, box.h].map((side) => Math.max(LEAST_SIDE_PX, Math.round(side)));
  const [x, y] = [box.x + (box.w - w) / 2, box.y + (box.h - h) / 2].map(Math.round);
  const kind = effectOf(region.kind, features[0]);
  const [onlyA, onlyB] = kind === region.kind ? [sa, sb] : [sb, sa];
  return { ...region, kind, x, y, w, h, dpi, onlyA, onlyB, subBoxes: [] };
}

/**
 * Every changed feature ends up in a listed box. A region of the pixels speaks for the features of its own layer that
 * lie in it and show there; those too fine or too hidden for the pixels are listed by themselves.
 */
export function listChanges(
  found: readonly DiffRegion[],
  layers: readonly LayerChanges[],
  sheet: FeatureSheet,
): DiffRegion[] {
  if (layers.length === 0) return [...found];
  const features = placedFeatures(layers, sheet);
  const rows = rowsOf(found, features, sheet);
  const reaches = rows.map(({ box }) => reachOf(box));
  const search = indexBoxes(reaches, (reach) => reach);
  const sources = new Set(rows.map(({ source }) => source));
  const unshown: Placed[] = [];
  for (const placed of features) {
    if (sources.has(placed)) continue;
    const { box, layer } = placed;
    const at = search(box).find((index) => rows[index].source?.layer === layer && boxEncloses(reaches[index], box));
    if (at === undefined || !sheet.differsIn(padBox(box, 1))) {
      unshown.push(placed);
      continue;
    }
    includeBox(rows[at].box, box);
    rows[at].others.push(placed);
  }
  const groups = groupBy(unshown, ({ kind, layer, feature }) => `${kind}${layer}${feature.cuts}`);
  const own = [...groups.values()].flatMap((group) =>
    regionsOf(
      group.map(({ feature }) => feature),
      group[0].kind,
      group[0].code,
    ),
  );
  return [...rows.map(named), ...own.map((region) => listedByItself(region, sheet))];
}
