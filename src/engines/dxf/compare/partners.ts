/** Which removed entity each added one was made from. */
import { groupBy } from '#core/collections';
import { type Box, boxCentre, boxSpan, distance, type Point, squareAround } from '#core/geometry';
import { DEFAULT_TEXT_HEIGHT } from '../model/entities';
import { comparedBlockName } from './block-records';
import { BoxIndex } from './box-index';
import type { Change } from './match';
import { travel } from './pair-edit';
import { isWorded } from './wording';

interface Entry {
  change: Change;
  box: Box;
  /** Kind, layer and wording. */
  label: string;
  /** What is left of an entity that was moved: its label, and its size unless it has a wording. */
  likeness: string;
}

/** How a removed entity would have become an added one. */
interface Edit {
  before: Entry;
  after: Entry;
  /** In drawing units. */
  extent: number;
}

const IN_PLACE: Point = { x: 0, y: 0 };
/** Fewer that went the same way are no view. */
const LEAST_IN_VIEW = 3;
const MOST_VIEWS = 8;
/** Of what is not yet paired: fewer than this can come to lie on each other by chance. */
const LEAST_SHARE = 0.02;
/** With these limits the time grows with the number of changes, and not with its square. */
const MOST_ALIKE = 16;
const MOST_NEAR = 4;
/** A text that moved by fewer text heights is rather the same one than another that stands in its place. */
const HEIGHTS_PER_REWORDING = 10;

function entryOf(change: Change, reach: number): Entry {
  const { own, layerKey, box } = change;
  const wording = isWorded(own) ? own.text : own.type === 'INSERT' ? comparedBlockName(own.blockName) : '';
  const label = [own.type, layerKey, wording].join();
  const size = [box.maxX - box.minX, box.maxY - box.minY].map((side) => Math.round(side / reach));
  return { change, box, label, likeness: wording ? label : label + size };
}

/** The same entities are foremost wherever their view is moved. */
const rank = ({ box }: Entry): number => box.minX + Math.SQRT2 * box.minY;

/** Of many that are alike, a few will do to tell which way they went. */
function likelyMoves(removed: Iterable<Entry>, added: Iterable<Entry>): [Entry, Entry][] {
  const foremost = (alike: Entry[] = []): Entry[] => alike.sort((a, b) => rank(a) - rank(b)).slice(0, MOST_ALIKE);
  const candidates = groupBy(added, ({ likeness }) => likeness);
  return [...groupBy(removed, ({ likeness }) => likeness)].flatMap(([likeness, alike]) => {
    const after = foremost(candidates.get(likeness));
    return after.length > 0 ? foremost(alike).flatMap((a) => after.map((b): [Entry, Entry] => [a, b])) : [];
  });
}

/** The ways that whole views may have been moved, the commonest first. */
function commonWays(moves: [Entry, Entry][], reach: number): Point[] {
  return [...groupBy(moves, ([a, b]) => Math.round((rank(b) - rank(a)) / reach)).values()]
    .filter(({ length }) => length >= LEAST_IN_VIEW)
    .sort((a, b) => b.length - a.length)
    .slice(0, MOST_VIEWS)
    .map(([[a, b]]) => ({ x: b.box.minX - a.box.minX, y: b.box.minY - a.box.minY }));
}

const back = ({ x, y }: Point, way: Point): Point => ({ x: x - way.x, y: y - way.y });

const shifted = ({ minX, minY, maxX, maxY }: Box, { x, y }: Point): Box => ({
  minX: minX + x,
  minY: minY + y,
  maxX: maxX + x,
  maxY: maxY + y,
});

/** From 0 to 1. A note that only got another number is still the same note. */
function rewording(was: string, is: string): number {
  const [old, now] = [was, is].map((text) => text.split(/\s+/));
  return 1 - now.filter((word) => old.includes(word)).length / Math.max(old.length, now.length);
}

/** Nothing when neither the place nor the likeness is kept: that is a removal and an addition. */
function editBetween(before: Entry, after: Entry, ways: readonly Point[], reach: number): Edit | undefined {
  const [a, b] = [before.box, after.box];
  const size = Math.max(reach, Math.min(boxSpan(a), boxSpan(b)));
  const shift = () => Math.min(...ways.map((way) => distance(IN_PLACE, travel(shifted(a, way), b, reach).shift)));
  if (before.likeness !== after.likeness && shift() > size) return undefined;
  const [old, now] = [before.change, after.change];
  if (old.moved.type === 'TEXT' && now.moved.type === 'TEXT' && old.moved.text !== now.moved.text) {
    // How wide a text is tells nothing once it reads otherwise.
    const change = old.layerKey === now.layerKey ? rewording(old.moved.text, now.moved.text) : 1;
    const height = old.moved.height || DEFAULT_TEXT_HEIGHT;
    return { before, after, extent: 2 * (shift() + change * HEIGHTS_PER_REWORDING * height) };
  }
  // Where a part was stretched, some sides went along and the others stayed.
  const strayed = (axis: keyof Point, distance: number): number =>
    ways.reduce((least, way) => Math.min(least, Math.abs(distance - way[axis])), Infinity);
  const [width, height] = [
    strayed('x', b.minX - a.minX) + strayed('x', b.maxX - a.maxX),
    strayed('y', b.minY - a.minY) + strayed('y', b.maxY - a.maxY),
  ];
  return { before, after, extent: width + height + (before.label === after.label ? 0 : 2 * size) };
}

const anchorsOf = ({ box }: Entry): Point[] => [
  { x: box.minX, y: box.minY },
  boxCentre(box),
  { x: box.maxX, y: box.maxY },
];

/** The inner rim of a stepped hole stays the inner one, even when it is now about as large as the outer one was. */
function keepRimsInOrder(partners: Map<Change, Change>, reach: number): void {
  const radius = ({ moved }: Change): number => ('r' in moved ? moved.r : 0);
  const centre = ({ moved, layerKey }: Change): string => {
    const places = 'r' in moved ? [moved.cx, moved.cy].map((at) => Math.round(at / reach)) : [];
    const angles = moved.type === 'ARC' ? [moved.startAngle, moved.endAngle].map(Math.round) : [];
    return [moved.type, layerKey, ...places, ...angles].join();
  };
  const resized = [...partners].filter(([after, before]) => Math.abs(radius(after) - radius(before)) > reach);
  for (const rims of groupBy(resized, (pair) => pair.map(centre).join()).values()) {
    const [now, old] = [0, 1].map((side) => rims.map((pair) => pair[side]).sort((a, b) => radius(a) - radius(b)));
    for (const [index, after] of now.entries()) partners.set(after, old[index]);
  }
}

/** What was moved as a whole goes first, then the smallest edit. Of each pair, the added entity is the key. */
export function findPartners(removed: readonly Change[], added: readonly Change[], reach: number): Map<Change, Change> {
  const partners = new Map<Change, Change>();
  const [left, open] = [removed, added].map((changes) => new Set(changes.map((change) => entryOf(change, reach))));
  const pair = (before: Entry, after: Entry): void => {
    if (!left.has(before) || !open.has(after)) return;
    left.delete(before);
    open.delete(after);
    partners.set(after.change, before.change);
  };

  const ways = [IN_PLACE];
  for (const way of commonWays(likelyMoves(left, open), reach)) {
    const count = left.size;
    const index = new BoxIndex([...left], ({ box }) => squareAround(box.minX, box.minY));
    for (const after of open) {
      const { x, y } = back({ x: after.box.minX, y: after.box.minY }, way);
      const before = index
        .within(squareAround(x, y, reach))
        .find((entry) => left.has(entry) && (editBetween(entry, after, [way], reach)?.extent ?? Infinity) <= reach);
      if (before) pair(before, after);
    }
    if (left.size < (1 - LEAST_SHARE) * count) ways.push(way);
  }

  const candidates = likelyMoves(left, open);
  const openByType = groupBy(open, ({ change }) => change.own.type);
  for (const [type, entries] of groupBy(left, ({ change }) => change.own.type)) {
    const anchors = entries.flatMap((entry) => anchorsOf(entry).map((at) => ({ entry, at })));
    const index = new BoxIndex(anchors, ({ at }) => squareAround(at.x, at.y));
    for (const after of openByType.get(type) ?? []) {
      const places = ways.flatMap((way) => anchorsOf(after).map((at) => back(at, way)));
      const near = new Set(places.flatMap((at) => index.nearest(at, MOST_NEAR)).map(({ entry }) => entry));
      for (const before of near) candidates.push([before, after]);
    }
  }
  const edits = candidates.flatMap(([before, after]) => editBetween(before, after, ways, reach) ?? []);
  for (const { before, after } of edits.sort((a, b) => a.extent - b.extent)) pair(before, after);
  keepRimsInOrder(partners, reach);
  return partners;
}
