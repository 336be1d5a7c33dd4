/**
 * Finds each reviewed difference again after the page was compared anew. The rules are lopsided on purpose: an approval
 * passes only to what is plainly the same difference, while a flag or a note also follows one that has changed shape
 * under the same alignment. No status gets from one list to the next by any other way.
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
  padBox,
  type Rect,
  rectToBox,
} from '#core/geometry';
import { IDENTITY, invert, type Matrix, sequence, transformBox, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { transformRect } from '#engines/raster';
import { type DefectRecord, hasOwnNote, holdsReview, isCleared, takeIdentity, type Underlay } from './record';
import { onFit } from './refit';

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

/** Where a record lies, in points of its revision's page. */
export type Locator = (record: DefectRecord) => Rect;

interface Placed {
  record: DefectRecord;
  box: Box;
}

const placedBy =
  (locate: Locator) =>
  (record: DefectRecord): Placed => ({ record, box: rectToBox(record._place ?? locate(record)) });

export interface Match {
  before: DefectRecord;
  /** False when the two only overlap. */
  isSame: boolean;
}

/** The earlier record of each present one that has a partner. */
type Pairs = Map<DefectRecord, DefectRecord>;

/** How unlike two records are, or nothing when they cannot be partners. */
type Cost = (before: Placed, now: Placed) => number | undefined;

const sharedArea = (a: Box, b: Box): number => boxArea(boxIntersection(a, b));

/** An empty text says nothing either way. */
const contradict = (a = '', b = ''): boolean => a !== '' && b !== '' && a !== b;

/** An edit can leave a box, its ink and its description as they were: only a fingerprint holds across one. */
const mayBeAnotherChange = (before: DefectRecord, now: DefectRecord): boolean =>
  contradict(before._fingerprint, now._fingerprint) || contradict(before._edits?.toString(), now._edits?.toString());

/** What was gathered from many places is the same as long as it comes from no others. */
function liesElsewhere({ _places: then }: DefectRecord, { _places: now }: DefectRecord): boolean {
  if (!then || !now) return then !== now;
  const known = then.map((place) => padBox(rectToBox(place), EDGE_SLACK));
  return !now.every((place) => known.some((box) => boxEncloses(box, rectToBox(place))));
}

const isOfAKind = (before: DefectRecord, now: DefectRecord): boolean =>
  before.type === now.type &&
  before.dxfLayer === now.dxfLayer &&
  !contradict(before.dxfSummary, now.dxfSummary) &&
  !mayBeAnotherChange(before, now);

const chosenStatus = ({ status, _lapsedStatus }: DefectRecord): DefectRecord['status'] =>
  status === 'Open' ? (_lapsedStatus ?? status) : status;

const clearedPixels = ({ dpi, pixels, _clearedPixels }: DefectRecord): Record<number, number> => ({
  [dpi]: pixels,
  ..._clearedPixels,
});

/** Nothing can creep into a change that is known by its fingerprint, and no alignment makes another of it. */
const isKnownChange = (before: DefectRecord, now: DefectRecord): boolean =>
  Boolean(now._fingerprint) && now._fingerprint === before._fingerprint;

const clearedUnderlay = ({ _underlay, _clearedUnderlay }: DefectRecord): Underlay | undefined =>
  _clearedUnderlay ?? _underlay;

/** From the page that a difference is measured on: what only Rev B has goes by its own page, all else by Rev A's. */
const toRevA = (type: DefectRecord['type'], underlay?: Underlay): Matrix =>
  type === 'added' && underlay ? invert(underlay.alignment) : IDENTITY;

/** Whether this place of Rev A's page lies on another part of Rev B's. */
function liesOtherwise({ minX, minY, maxX, maxY }: Box, then?: Underlay, now?: Underlay): boolean {
  if (!then || !now) return false;
  const corners = [
    { x: minX, y: minY },
    { x: maxX, y: maxY },
  ];
  return corners.some(
    (at) => distance(transformPoint(then.alignment, at), transformPoint(now.alignment, at)) > ALIGNMENT_SLACK,
  );
}

/** Once the pages lie otherwise on each other, what was cleared as a bolder stroke may prove to be a moved one. */
function isRealigned(before: DefectRecord, record: DefectRecord): boolean {
  const [then, now, place] = [clearedUnderlay(before), record._underlay, before._place];
  if (!place || isKnownChange(before, record) || (then?.holdsAnywhere && now?.holdsAnywhere)) return false;
  return liesOtherwise(transformBox(toRevA(before.type, then), rectToBox(place)), then, now);
}

/** A difference that was never listed may join a cleared one without changing its box. Only the ink tells. */
function outgrowsClearance(before: DefectRecord, now: DefectRecord): boolean {
  // A session file need not give the count.
  if (!isCleared(chosenStatus(before)) || before.pixels === 0) return false;
  const cleared = clearedPixels(before);
  if (now.dpi in cleared) return now.pixels > cleared[now.dpi] * INK_GROWTH + INK_SLACK_PIXELS;
  // A clearance that has lapsed comes back only on a count at the same dpi.
  if (before.status === 'Open') return true;
  // A hairline's pixels go with the dpi, an area's with its square.
  const scale = now.dpi / before.dpi;
  return now.pixels > (cleared[before.dpi] + INK_SLACK_PIXELS) * Math.max(scale, scale ** 2) * INK_GROWTH_ACROSS_DPI;
}

const sameDifference: Cost = ({ record: before, box: old }, { record: now, box }) => {
  if (!isOfAKind(before, now) || outgrowsClearance(before, now) || liesElsewhere(before, now)) return undefined;
  const growth = [old.minX - box.minX, old.minY - box.minY, box.maxX - old.maxX, box.maxY - old.maxY];
  if (Math.max(...growth) > EDGE_SLACK) return undefined;
  // The margins of a box grow with it when its drawing is fitted closer.
  const coarsestDpi = Math.min(...Object.keys(clearedPixels(before)).map(Number));
  const looseness = Math.max(EDGE_SLACK, (CELL_PIXELS * POINTS_PER_INCH) / coarsestDpi);
  if (Math.min(...growth) < -looseness && boxArea(box) < LEAST_SHARE_KEPT * boxArea(old)) return undefined;
  // Between boxes that fit equally well, the amount of ink decides.
  const inkChange = Math.abs(now.pixels - before.pixels) / Math.max(1, now.pixels, before.pixels);
  return growth.reduce((sum, edge) => sum + Math.abs(edge), inkChange);
};

/** For places on Rev A's page: the region of an earlier list, back with its alignment. None listed since has a claim to it. */
const asListed: Cost = ({ record: before, box }, { record: now }) => {
  const isUnchanged = (['x', 'y', 'w', 'h', 'dpi', 'pixels'] as const).every((key) => before[key] === now[key]);
  if (!isUnchanged || !isOfAKind(before, now) || liesOtherwise(box, before._underlay, now._underlay)) return undefined;
  return holdsReview(before) ? 0 : 1;
};

/** For places on Rev A's page. Flags choose first, then records of the same type, then the closer fit. */
const overlapping: Cost = (before, now) => {
  // Every difference lies within one that tells of the whole sheet.
  if (before.record._isWholeSheet !== now.record._isWholeSheet) return undefined;
  if (!before.record._places !== !now.record._places) return undefined;
  if (contradict(before.record.dxfLayer, now.record.dxfLayer)) return undefined;
  // Another alignment makes other differences in the same place. The record waits until its own is back.
  if (liesOtherwise(before.box, before.record._underlay, now.record._underlay)) return undefined;
  const [old, box] = [padBox(before.box, EDGE_SLACK), padBox(now.box, EDGE_SLACK)];
  const shared = sharedArea(old, box);
  if (shared < LEAST_OVERLAP * Math.min(boxArea(old), boxArea(box))) return undefined;
  const misfit = 1 - shared / (boxArea(old) + boxArea(box) - shared);
  return (before.record.status === 'Flagged' ? 0 : 4) + (before.record.type === now.record.type ? 0 : 2) + misfit;
};

/** Pairs neighbouring records one to one, the cheapest pairs first. */
function pairByPlace(earlier: readonly Placed[], present: readonly Placed[], costOf: Cost): Pairs {
  const pairs: Pairs = new Map();
  if (present.length === 0) return pairs;
  const index = new Flatbush(present.length);
  for (const { box } of present) index.add(box.minX, box.minY, box.maxX, box.maxY);
  index.finish();

  const candidates = earlier.flatMap((before) => {
    const { minX, minY, maxX, maxY } = padBox(before.box, 2 * EDGE_SLACK);
    return index.search(minX, minY, maxX, maxY).flatMap((position) => {
      const cost = costOf(before, present[position]);
      return cost === undefined ? [] : [{ before: before.record, position, cost }];
    });
  });
  const taken = new Set<DefectRecord>();
  for (const { before, position } of candidates.sort((a, b) => a.cost - b.cost || a.position - b.position)) {
    const { record } = present[position];
    if (taken.has(before) || pairs.has(record)) continue;
    taken.add(before);
    pairs.set(record, before);
  }
  return pairs;
}

/**
 * A box stays the same when its region swallows another that lay inside it. Takes back each approval whose region may
 * have done so: one that is not cleared has vanished there, and the region may hold more ink than it did.
 */
function withoutMergers(pairs: Pairs, earlier: readonly Placed[], present: readonly Placed[]): Pairs {
  const found = new Set(pairs.values());
  const vanished = earlier.filter(({ record }) => !found.has(record) && !isCleared(record.status));
  for (const { record, box } of present) {
    const before = pairs.get(record);
    if (!before || !isCleared(chosenStatus(before))) continue;
    const isAsCleared = record.pixels === clearedPixels(before)[record.dpi];
    const mayHaveGrown = !isAsCleared && (record.dpi !== before.dpi || record.pixels > before.pixels);
    if (mayHaveGrown && vanished.some((other) => boxesOverlap(other.box, box))) pairs.delete(record);
  }
  return pairs;
}

/** A change that its comparison can tell from all others is known wherever it is drawn, and at any size. */
function pairByFingerprint(earlier: readonly Placed[], present: readonly Placed[]): Pairs {
  const keyOf = ({ record }: Placed): string => `${record.type} ${record._fingerprint}`;
  // A clearance that has lapsed was given to something else.
  const known = groupBy(
    earlier.filter(({ record }) => record._fingerprint && !record._lapsedStatus),
    keyOf,
  );
  const pairs: Pairs = new Map();
  for (const now of present) {
    const before = known.get(keyOf(now))?.shift()?.record;
    if (before && !contradict(before.dxfSummary, now.record.dxfSummary)) pairs.set(now.record, before);
  }
  return pairs;
}

/**
 * By present record; all must be measured on one fit. Open records take part too, so that none of them can be mistaken
 * for a reviewed neighbour.
 */
function matchRecords(
  earlier: readonly DefectRecord[],
  present: readonly DefectRecord[],
  locate: Locator,
): Map<DefectRecord, Match> {
  const placed = placedBy(locate);
  const matches = new Map<DefectRecord, Match>();
  let [seeking, free] = [earlier.map(placed), present.map(placed)];
  const accept = (pairs: Pairs, isSame: (before: DefectRecord, now: DefectRecord) => boolean): void => {
    for (const [record, before] of pairs) matches.set(record, { before, isSame: isSame(before, record) });
    const found = new Set(pairs.values());
    seeking = seeking.filter(({ record }) => !found.has(record));
    free = free.filter(({ record }) => !pairs.has(record));
  };
  const onRevA = ({ record, box }: Placed): Placed => ({
    record,
    box: transformBox(toRevA(record.type, record._underlay), box),
  });
  accept(pairByFingerprint(seeking, free), () => true);
  accept(
    pairByPlace(seeking.map(onRevA), free.map(onRevA), asListed),
    (before, now) => sameDifference(placed(before), placed(now)) !== undefined,
  );
  accept(withoutMergers(pairByPlace(seeking, free, sameDifference), seeking, free), () => true);
  const straying = seeking.filter(({ record }) => record.status === 'Flagged' || hasOwnNote(record));
  accept(pairByPlace(straying.map(onRevA), free.map(onRevA), overlapping), () => false);
  return matches;
}

const carriedStatus = ({ before, isSame }: Match, record: DefectRecord): DefectRecord['status'] =>
  !isCleared(chosenStatus(before)) || (isSame && !isRealigned(before, record)) ? chosenStatus(before) : 'Open';

/** What was cleared stays the measure, so that an approval cannot creep along with ink that grows step by step. */
function carryClearance({ before, isSame }: Match, record: DefectRecord, locate: Locator): void {
  if (!isCleared(chosenStatus(before))) return;
  // Only size and ink are measured again the next time. What was opened for a merger would pass for the cleared one then.
  const isResized = (): boolean =>
    record.dpi === before.dpi &&
    isOfAKind(before, record) &&
    sameDifference(placedBy(locate)(before), placedBy(locate)(record)) === undefined;
  const hasLapsed = isSame ? isRealigned(before, record) : isResized();
  if (hasLapsed) record._lapsedStatus = chosenStatus(before);
  if (!isSame && !hasLapsed) return;
  record._clearedPixels = { ...clearedPixels(record), ...clearedPixels(before) };
  record._clearedUnderlay = clearedUnderlay(before);
}

/**
 * Gives the fresh records of a page the statuses and notes of the earlier ones. Answers the reviewed records that found
 * no partner, which may find one under other settings.
 */
export function carryOver(
  earlier: readonly DefectRecord[],
  fresh: DefectRecord[],
  locate: Locator,
  fit?: Matrix,
): DefectRecord[] {
  for (const record of fresh) Object.assign(record, { _place: locate(record), _fit: fit });
  if (earlier.length === 0) return [];
  const originals = new Map(earlier.map((record) => [onFit(record, fit), record]));
  for (const [record, match] of matchRecords([...originals.keys()], fresh, locate)) {
    const { before } = match;
    takeIdentity(record, originals.get(before) ?? before);
    originals.delete(before);
    if (!holdsReview(before)) continue;
    record.status = carriedStatus(match, record);
    if (hasOwnNote(before)) record.note = before.note;
    if (match.isSame && isKnownChange(before, record)) continue;
    carryClearance(match, record, locate);
    const place = before._place ?? locate(before);
    const toItsPage = sequence(toRevA(before.type, record._underlay), invert(toRevA(record.type, record._underlay)));
    record._place = record.type === before.type ? place : transformRect(toItsPage, place);
  }
  return [...originals.values()].filter(holdsReview);
}
