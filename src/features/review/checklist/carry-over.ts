/**
 * Finds each reviewed difference again after the page was compared anew, and holds it against how it looked when it was
 * reviewed. What a comparison can tell from all others goes by its fingerprint, and only what the pixels alone have found
 * by its place and ink. There the rules are lopsided on purpose: an approval passes only to what plainly shows no more,
 * while a flag or a note also follows a difference that has changed shape. No status gets from one list to the next by any
 * other way.
 */

import Flatbush from 'flatbush';
import { groupBy } from '#core/collections';
import {
  type Box,
  boxArea,
  boxEncloses,
  boxesOverlap,
  boxIntersection,
  distance,
  emptyBox,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
} from '#core/geometry';
import { invert, transformBox, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import {
  type DefectRecord,
  type DefectStatus,
  goesByPlace,
  hasOwnNote,
  holdsReview,
  isCleared,
  type ListedRecord,
  noteWith,
  ownWordsIn,
  type Sight,
  takeIdentity,
} from './record';

/** A region's box is made of cells of this many pixels. */
const CELL_PIXELS = 8;
/** In points. One cell is 3.84 points wide at 150 dpi. */
const EDGE_SLACK = 4;
/** A higher threshold trims a region; below this share of its area the rest may be something else. */
const LEAST_SHARE_KEPT = 0.5;
const LEAST_OVERLAP = 0.5;
/** Smoothed edges come out a little differently when the sheet is turned or the tolerance is moved. */
const INK_GROWTH = 1.05;
const INK_SLACK_PIXELS = 12;
/** The edge allowance is counted in pixels, so at another dpi it forgives another share of a stroke. */
const INK_GROWTH_ACROSS_DPI = 3;
/** In points: about the width of a stroke. Two pages that are shifted by less still make the same picture. */
const ALIGNMENT_SLACK = 0.5;
/** More than any two boxes differ by that are taken for one. */
const OTHER_CONDITIONS = 100;

/** Where a record lies, in points of its revision's page. */
export type Locator = (record: DefectRecord) => Rect;

/** What an earlier record would have a present one be, because it looks the same. */
interface Claim {
  before: DefectRecord;
  seen: Sight;
  status: DefectStatus;
}

/** By present record. */
type Claims = Map<ListedRecord, Claim>;

/** How unlike the two are, or nothing when they cannot be the same. */
type Cost = (claim: Claim, now: ListedRecord) => number | undefined;

/** A session from before sights were kept says where a difference lay, and what was written of it. */
const sightOf = (record: DefectRecord, locate: Locator): Sight =>
  record._sight ?? { type: record.type, places: [locate(record)], pixels: { [record.dpi]: record.pixels } };

/** Open records make claims too, so that none of them can be mistaken for a reviewed neighbour. */
function claimsOf(before: DefectRecord, locate: Locator): Claim[] {
  const { status, _reviewed } = before;
  const asListed = { before, seen: sightOf(before, locate), status };
  if (!_reviewed) return [asListed];
  const asReviewed = { before, seen: _reviewed.sight, status: _reviewed.status };
  return isCleared(status) ? [asReviewed] : [asListed, asReviewed];
}

/** Whether the reviewer has said more of it than that it may pass. */
const isSpokenOf = ({ before }: Claim): boolean => before.status === 'Flagged' || hasOwnNote(before);

const saysTheSame = ({ before, seen }: Claim, { _sight, _startNote }: ListedRecord): boolean =>
  before._sight ? seen.fingerprint === _sight.fingerprint : (before._startNote ?? before.note) === _startNote;

function onOwnPage({ places }: Sight): Box {
  const box = emptyBox();
  for (const place of places) includeBox(box, rectToBox(place));
  return box;
}

function onRevA(sight: Sight): Box {
  const box = onOwnPage(sight);
  return sight.type === 'added' && sight.alignment ? transformBox(invert(sight.alignment), box) : box;
}

/** Whether this place of Rev A's page lies on another part of Rev B's. */
function liesOtherwise({ minX, minY, maxX, maxY }: Box, then: Sight, now: Sight): boolean {
  const [was, is] = [then.alignment, now.alignment];
  if (!was || !is || (then.holdsAnywhere && now.holdsAnywhere)) return false;
  const corners = [
    { x: minX, y: minY },
    { x: maxX, y: maxY },
  ];
  return corners.some((at) => distance(transformPoint(was, at), transformPoint(is, at)) > ALIGNMENT_SLACK);
}

/** A difference that was never listed may join a cleared one without changing its box. Only the ink tells. */
function hasMoreInk({ before, seen: { pixels: cleared } }: Claim, { dpi, pixels }: ListedRecord): boolean {
  if (dpi in cleared) return pixels > cleared[dpi] * INK_GROWTH + INK_SLACK_PIXELS;
  // A clearance that has lapsed comes back only on a count at the same dpi.
  if (before.status === 'Open') return true;
  // A hairline's pixels go with the dpi, an area's with its square.
  const scale = dpi / before.dpi;
  const known = cleared[before.dpi] ?? before.pixels;
  return pixels > (known + INK_SLACK_PIXELS) * Math.max(scale, scale ** 2) * INK_GROWTH_ACROSS_DPI;
}

function reachesBeyond(then: Sight, now: Sight): boolean {
  const known = then.places.map((place) => padBox(rectToBox(place), EDGE_SLACK));
  return !now.places.every((place) => known.some((box) => boxEncloses(box, rectToBox(place))));
}

/** An edited digit may have as much ink. An older session does not say, but brings the drawings it was made for. */
const isEdited = ({ seen }: Claim, { _sight }: ListedRecord): boolean =>
  seen.content !== undefined && seen.content !== _sight.content;

const sameDifference: Cost = (claim, now) => {
  const { seen, status, before } = claim;
  const { _sight: sight } = now;
  if (seen.type !== sight.type || !saysTheSame(claim, now) || reachesBeyond(seen, sight)) return undefined;
  const isAnother = isEdited(claim, now) || liesOtherwise(onRevA(seen), seen, sight);
  // A session file need not give the count of pixels.
  if (isCleared(status) && (isAnother || (before.pixels > 0 && hasMoreInk(claim, now)))) return undefined;
  const [old, box] = [seen, sight].map(onOwnPage);
  const growth = [old.minX - box.minX, old.minY - box.minY, box.maxX - old.maxX, box.maxY - old.maxY];
  const looseness = Math.max(EDGE_SLACK, (CELL_PIXELS * POINTS_PER_INCH) / Math.min(before.dpi, now.dpi));
  if (Math.min(...growth) < -looseness && boxArea(box) < LEAST_SHARE_KEPT * boxArea(old)) return undefined;
  // Between boxes that fit equally well, the amount of ink decides.
  const pixels = seen.pixels[now.dpi] ?? before.pixels;
  const inkChange = Math.abs(now.pixels - pixels) / Math.max(1, now.pixels, pixels);
  return growth.reduce((sum, edge) => sum + Math.abs(edge), inkChange) + (isAnother ? OTHER_CONDITIONS : 0);
};

/** Flags choose first, then records of the same type, then the closer fit. */
const overlapping: Cost = (claim, now) => {
  const [{ seen, status }, sight] = [claim, now._sight];
  // What lies on a hidden layer, or was gathered from all over the sheet, has much in its box that is another matter.
  if ((seen.goesByInk || sight.goesByInk) && !saysTheSame(claim, now)) return undefined;
  const [old, box] = [seen, sight].map((each) => padBox(onRevA(each), EDGE_SLACK));
  // Another alignment makes other differences in the same place. The record waits until its own is back.
  if (liesOtherwise(old, seen, sight)) return undefined;
  const shared = boxArea(boxIntersection(old, box));
  if (shared < LEAST_OVERLAP * Math.min(boxArea(old), boxArea(box))) return undefined;
  const misfit = 1 - shared / (boxArea(old) + boxArea(box) - shared);
  return (status === 'Flagged' ? 0 : 4) + (seen.type === sight.type ? 0 : 2) + misfit;
};

/** What is known by its fingerprint is the same wherever it is drawn, and at any size. */
function pairByFingerprint(claims: readonly Claim[], present: readonly ListedRecord[]): Claims {
  const keyOf = (sight: Sight): string | undefined =>
    goesByPlace(sight) ? undefined : `${sight.type} ${sight.fingerprint}`;
  const known = groupBy(claims, ({ seen }) => keyOf(seen));
  const pairs: Claims = new Map();
  const taken = new Set<DefectRecord>();
  for (const now of present) {
    const key = keyOf(now._sight);
    const queue = key === undefined ? [] : (known.get(key) ?? []);
    const claim = queue.splice(0, 1 + queue.findIndex(({ before }) => !taken.has(before))).at(-1);
    if (!claim) continue;
    taken.add(claim.before);
    pairs.set(now, claim);
  }
  return pairs;
}

/** Pairs neighbouring records one to one, the cheapest pairs first. */
function pairByPlace(
  claims: readonly Claim[],
  present: readonly ListedRecord[],
  costOf: Cost,
  boxOf: (sight: Sight) => Box,
): Claims {
  const pairs: Claims = new Map();
  const placed = present.filter(({ _sight }) => _sight.places.length > 0);
  if (placed.length === 0) return pairs;
  const index = new Flatbush(placed.length);
  for (const { minX, minY, maxX, maxY } of placed.map(({ _sight }) => boxOf(_sight))) index.add(minX, minY, maxX, maxY);
  index.finish();

  const candidates = claims.flatMap((claim) => {
    const { minX, minY, maxX, maxY } = padBox(boxOf(claim.seen), 2 * EDGE_SLACK);
    return index.search(minX, minY, maxX, maxY).flatMap((position) => {
      const cost = costOf(claim, placed[position]);
      return cost === undefined ? [] : [{ claim, position, cost }];
    });
  });
  const taken = new Set<DefectRecord>();
  for (const { claim, position } of candidates.sort((a, b) => a.cost - b.cost || a.position - b.position)) {
    const now = placed[position];
    if (taken.has(claim.before) || pairs.has(now)) continue;
    taken.add(claim.before);
    pairs.set(now, claim);
  }
  return pairs;
}

/**
 * What was flagged or noted while a drawing was edited is the latest word, also once the edit is undone: it takes the place
 * of an approval that waited meanwhile. The list on screen claims first, then what is waiting.
 */
function latestWord(pairs: Claims, claims: readonly Claim[]): Claims {
  const found = new Set([...pairs.values()].map(({ before }) => before));
  const turns = new Map(claims.map(({ before }, turn) => [before, turn]));
  const turnOf = (claim?: Claim): number => (claim && turns.get(claim.before)) ?? 0;
  const latest = claims.filter((claim) => isSpokenOf(claim) && !found.has(claim.before));
  const approved = [...pairs].flatMap(([now, { status }]) => (isCleared(status) ? now : []));
  const sinceEdit: Cost = (claim, now) =>
    isEdited(claim, now) && turnOf(claim) < turnOf(pairs.get(now)) ? sameDifference(claim, now) : undefined;
  return pairByPlace(latest, approved, sinceEdit, onOwnPage);
}

/**
 * A box stays the same when its region swallows another that lay inside it. Takes back each approval whose region may
 * have done so: one that is not cleared has vanished there, and the region may hold more ink than it did.
 */
function withoutMergers(pairs: Claims, earlier: readonly DefectRecord[], locate: Locator): Claims {
  const found = new Set([...pairs.values()].map(({ before }) => before));
  const vanished = earlier
    .filter((record) => !found.has(record) && !isCleared(record.status))
    .map((record) => onOwnPage(sightOf(record, locate)));
  for (const [now, { before, seen, status }] of pairs) {
    const box = onOwnPage(now._sight);
    const mayHaveGrown = now.pixels !== seen.pixels[now.dpi] && (now.dpi !== before.dpi || now.pixels > before.pixels);
    if (isCleared(status) && mayHaveGrown && vanished.some((other) => boxesOverlap(other, box))) {
      pairs.delete(now);
    }
  }
  return pairs;
}

/** What was reviewed stays the measure, so that an approval cannot creep along with ink that grows step by step. */
function inherit(now: DefectRecord, { before, status }: Claim): void {
  takeIdentity(now, before);
  if (!holdsReview(before)) return;
  now.status = status;
  if (hasOwnNote(before)) now.note = noteWith(ownWordsIn(before), now);
  // What an older session tells of it is no measure from here on.
  if (!before._sight) return;
  const { sight, ...reviewed } = before._reviewed ?? { sight: before._sight, status: before.status };
  const pixels = isCleared(status) ? { [now.dpi]: now.pixels, ...sight.pixels } : sight.pixels;
  const content = sight.content ?? now._sight?.content;
  now._reviewed = { ...reviewed, sight: { ...sight, pixels, content } };
}

/**
 * Gives the fresh records of a page the statuses and notes of the earlier ones. Answers the reviewed records that found
 * no partner, which may find one under other settings.
 */
export function carryOver(earlier: readonly DefectRecord[], fresh: ListedRecord[], locate: Locator): DefectRecord[] {
  let seeking = [...earlier];
  let free = [...fresh];
  const pair = (find: (claims: Claim[]) => Claims): void => {
    const pairs = find(seeking.flatMap((record) => claimsOf(record, locate)));
    for (const [now, claim] of pairs) inherit(now, claim);
    const found = new Set([...pairs.values()].map(({ before }) => before));
    seeking = seeking.filter((record) => !found.has(record));
    free = free.filter((record) => !pairs.has(record));
  };
  pair((claims) => pairByFingerprint(claims, free));
  pair((claims) => {
    const pairs = pairByPlace(claims, free, sameDifference, onOwnPage);
    const latest = latestWord(pairs, claims);
    const overruled = new Set([...latest.keys()].map((now) => pairs.get(now)?.before));
    seeking = seeking.filter((record) => !overruled.has(record));
    return withoutMergers(new Map([...pairs, ...latest]), seeking, locate);
  });
  pair((claims) => {
    const uncleared = claims
      .filter(isSpokenOf)
      .map((claim) => ({ ...claim, status: isCleared(claim.status) ? 'Open' : claim.status }));
    return pairByPlace(uncleared, free, overlapping, onRevA);
  });
  return seeking.filter(holdsReview);
}
