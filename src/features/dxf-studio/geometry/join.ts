import { boxOfPoints, distance, type Point, padBox } from '#core/geometry';
import { arcSweep, type DXFEntity, fromMillimetres, type UnitKey, type Vertex } from '#engines/dxf';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { courseOf, reversedSpan, type Span, spanLength, verticesOf } from './spans';

export interface Joined {
  points: Vertex[];
  closed: boolean;
  /** The records that went into it, the first of the inputs first. */
  used: DXFEntity[];
}

/** One end of a chain. */
interface Tip {
  point: Point;
  /** The widest gap it may bridge. */
  reach: number;
}

interface Chain {
  entity: DXFEntity;
  spans: Span[];
  reach: number;
}

interface ChainTip extends Tip {
  chain: Chain;
  /** The chain's spans, leading away from this end. */
  onward: Span[];
}

const MAX_GAP_MM = 0.5;
/** Such a gap is the rounding of a file, and its two ends are one vertex. */
const MAX_SEAM_MM = 1e-3;
/** In a small detail that much is no gap but a side, so a gap must also be small beside the chains it lies between. */
const MAX_GAP_SHARE = 0.25;

const reversed = (spans: readonly Span[]): Span[] => spans.map(reversedSpan).reverse();

function isOpen(entity: DXFEntity): boolean {
  if (entity.type === 'ARC') return arcSweep(entity.startAngle, entity.endAngle) < 360;
  return entity.type === 'LINE' || (entity.type === 'LWPOLYLINE' && !entity.closed);
}

/** Whether all of it lies at one height, as the polyline that is made will. */
function liesAt(entity: DXFEntity, height: number, slack: number): boolean {
  const heights = [entity.elevation ?? 0];
  if (entity.type === 'LINE' && (entity.z1 || entity.z2)) heights.push(entity.z1 ?? 0, entity.z2 ?? 0);
  if (entity.type === 'LWPOLYLINE') for (const [, , z] of entity.points3D ?? []) heights.push(z);
  return heights.every((z) => Math.abs(z - height) <= slack);
}

function chainOf(entity: DXFEntity, maxGap: number): Chain {
  const spans = isOpen(entity) ? courseOf(entity) : [];
  const length = spans.reduce((sum, span) => sum + spanLength(span), 0);
  return { entity, spans, reach: Math.min(maxGap, MAX_GAP_SHARE * length) };
}

const tipsOf = (chain: Chain): ChainTip[] =>
  [chain.spans, reversed(chain.spans)].map((onward) => ({ point: onward[0].from, reach: chain.reach, chain, onward }));

const touches = (a: Tip, b: Tip): boolean => distance(a.point, b.point) <= Math.min(a.reach, b.reach);

/** The straight span across a gap, so that neither of two distinct ends is lost. */
const bridge = ({ point: from }: Tip, { point: to }: Tip, seam: number): Span[] =>
  distance(from, to) > seam ? [{ from, to, bulge: 0 }] : [];

/** What has been added at one end of the first chain, leading outward. */
interface Growth {
  spans: Span[];
  tip: Tip;
}

/** Grows the first open, level line or polyline by those that touch it; nothing unless there are two to work with. */
export function joinChains(inputs: readonly DXFEntity[], unit: UnitKey): Joined | null {
  const [maxGap, seam] = [MAX_GAP_MM, MAX_SEAM_MM].map((length) => fromMillimetres(length, unit));
  const chains = inputs
    .filter((entity) => liesAt(entity, entity.elevation ?? 0, maxGap))
    .map((entity) => chainOf(entity, maxGap))
    .filter(({ spans }) => spans.length > 0);
  if (chains.length < 2) return null;
  const [first, ...others] = chains;
  const pool = others.filter(({ entity }) => liesAt(entity, first.entity.elevation ?? 0, maxGap));
  const index = new BoxIndex(pool.flatMap(tipsOf), ({ point }) => boxOfPoints([point]));
  const used = new Set([first]);
  const [head, tail] = tipsOf(first).map((tip): Growth => ({ spans: [], tip }));

  const grow = (growth: Growth, window: number): boolean => {
    const next = index
      .within(padBox(boxOfPoints([growth.tip.point]), window))
      .filter((tip) => !used.has(tip.chain) && touches(tip, growth.tip))
      .sort((a, b) => distance(a.point, growth.tip.point) - distance(b.point, growth.tip.point))
      .at(0);
    if (!next) return false;
    used.add(next.chain);
    for (const span of bridge(growth.tip, next, seam).concat(next.onward)) growth.spans.push(span);
    growth.tip = { point: next.onward[next.onward.length - 1].to, reach: next.reach };
    return true;
  };
  // Ends that really meet go before ends that are merely near.
  let grew: boolean;
  do {
    grew = grow(tail, seam) || grow(head, seam) || grow(tail, tail.tip.reach) || grow(head, head.tip.reach);
  } while (grew);

  const spans = reversed(head.spans).concat(first.spans, tail.spans);
  const closed = touches(head.tip, tail.tip);
  return {
    points: verticesOf(closed ? spans.concat(bridge(tail.tip, head.tip, seam)) : spans, closed),
    closed,
    used: [...used].map(({ entity }) => entity),
  };
}
