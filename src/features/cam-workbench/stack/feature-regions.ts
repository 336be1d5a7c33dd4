/** Turns the unmatched features of a layer into a list of boxes on its page. */
import {
  type Box,
  boxContains,
  boxCorners,
  boxesOverlap,
  boxToRect,
  emptyBox,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
} from '#core/geometry';
import { type Matrix, transformBox } from '#core/matrix';
import { fixed, MILS_PER_INCH } from '#core/numbers';
import type { CAMPrimitive } from '#engines/cam';
import type { CAMRegion } from '../state/state';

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
  first: CAMPrimitive;
  count: number;
}

function rectOf({ minXIn, minYIn, maxXIn, maxYIn }: CAMPrimitive, toPage: Matrix): Rect {
  const { x, y, w, h } = boxToRect(transformBox(toPage, { minX: minXIn, minY: minYIn, maxX: maxXIn, maxY: maxYIn }));
  const start = (value: number) => Math.max(0, Math.floor(value - MARGIN_PX));
  const side = (value: number) => Math.max(LEAST_SIDE_PX, Math.ceil(value + 2 * MARGIN_PX));
  return { x: start(x), y: start(y), w: side(w), h: side(h) };
}

function* cellsUnder({ minX, minY, maxX, maxY }: Box): Generator<string> {
  for (let row = Math.floor(minY / CELL_PX); row * CELL_PX <= maxY; row++) {
    for (let column = Math.floor(minX / CELL_PX); column * CELL_PX <= maxX; column++) yield `${column},${row}`;
  }
}

/** Each feature joins the first cluster within reach. A pour stands alone: its box would swallow all that lies on it. */
function cluster(features: readonly CAMPrimitive[], toPage: Matrix): Cluster[] {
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
    const rect = rectOf(feature, toPage);
    const box = rectToBox(rect);
    if (feature.kind === 'REGION' && Math.min(rect.w, rect.h) >= POUR_SIDE_PX) {
      clusters.push({ box, first: feature, count: 1 });
      continue;
    }
    const index = firstWithin(padBox(box, JOINING_GAP_PX));
    clusters[index] ??= { box: emptyBox(), first: feature, count: 0 };
    const joined = clusters[index];
    joined.count++;
    if (boxCorners(box).every((corner) => boxContains(joined.box, corner))) continue;
    includeBox(joined.box, box);
    for (const cell of cellsUnder(joined.box)) grid.set(cell, (grid.get(cell) ?? new Set()).add(index));
  }
  return clusters;
}

/** `toPage` maps the features' inches to the page at `REGION_DPI`. What is past the limit shares one last box. */
export function regionsOf(
  features: readonly CAMPrimitive[],
  kind: 'r' | 'a',
  code: string,
  toPage: Matrix,
): CAMRegion[] {
  const region = ({ box, first, count }: Cluster, summary: string): CAMRegion => ({
    ...boxToRect(box),
    kind,
    sa: kind === 'r' ? count * PIXELS_PER_FEATURE : 0,
    sb: kind === 'a' ? count * PIXELS_PER_FEATURE : 0,
    dpi: REGION_DPI,
    dxfLayer: code,
    dxfType: first.kind,
    dxfSummary: summary,
    note: `[${code}] ${summary}`,
  });
  const mils = (inches: number) => fixed(inches * MILS_PER_INCH, 1);
  const summaryOf = ({ kind: type, xIn, yIn }: CAMPrimitive) => `${type} @ (${mils(xIn)}, ${mils(yIn)}) mil`;

  const clusters = cluster(features, toPage);
  const listed = clusters.slice(0, MAX_REGIONS).map((one) => region(one, summaryOf(one.first)));
  if (clusters.length <= MAX_REGIONS) return listed;
  const rest = { box: emptyBox(), first: clusters[MAX_REGIONS].first, count: 0 };
  for (const { box, count } of clusters.slice(MAX_REGIONS)) {
    includeBox(rest.box, box);
    rest.count += count;
  }
  return [...listed, region(rest, `${rest.count} further features in this area`)];
}
