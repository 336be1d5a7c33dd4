import type { Point } from '#core/geometry';
import { currentDocument, K, type StudioDocument } from '../document/state';
import { styleFields } from '../tools/state';
import { type Reach, representativeOf, topmostAt, touches } from './hit-test';
import { sameRecord } from './identity';
import type { Ann, Bucket } from './types';

/** A page of a document. Work that waits for a dialog takes this first, and lands there whatever is shown by then. */
export interface Place {
  readonly document: StudioDocument;
  readonly page: number;
}

export const here = (): Place => ({ document: currentDocument(), page: currentDocument().cur });

/** One list, so that what was worked out for a page without records still holds. */
const NO_RECORDS: readonly Ann[] = [];

export const listAt = ({ document, page }: Place, bucket: Bucket): readonly Ann[] =>
  document[bucket][page] ?? NO_RECORDS;

/** In drawing order: measurements lie over markups. */
export const recordsAt = (place = here()): Ann[] => [...listAt(place, 'ann'), ...listAt(place, 'meas')];

/** The version of a record that is on the page now, if any is. */
export const currentVersionOf = (ann: Ann, place = here()): Ann | undefined =>
  recordsAt(place).find((other) => sameRecord(other, ann));

/** A length on screen, in page points. */
export const screenPixels = (pixels: number): number => pixels / K();

export const HIT_REACH_PX = 6;

export const reachOf = (radius = screenPixels(HIT_REACH_PX)): Reach => ({ radius, pixel: screenPixels(1) });

/** What the chosen markup layer hides must not be moved or erased unseen. */
export const isOnShownLayer = ({ layer }: Ann): boolean =>
  styleFields.activeLayer === 'all' || !layer || layer === styleFields.activeLayer;

/** The topmost record within a reach of a point of the page shown. */
export function recordWithin(reach: Reach, at: Point, counts: (ann: Ann) => boolean = () => true): Ann | undefined {
  const records = recordsAt().filter(isOnShownLayer);
  const found = topmostAt(records.filter(counts), at, reach);
  return found && representativeOf(found, records);
}

export const recordAt = (at: Point, radius?: number): Ann | undefined => recordWithin(reachOf(radius), at);

/** For a tool that places something: close beside a record the paper is free for the next. */
export const recordUnder = (at: Point, counts?: (ann: Ann) => boolean): Ann | undefined =>
  recordWithin(reachOf(0), at, counts);

export const hit = (x: number, y: number, radius?: number): Ann | null => recordAt({ x, y }, radius) ?? null;

export const hitAnnAt = (ann: Ann, x: number, y: number, radius: number): boolean =>
  touches(ann, { x, y }, reachOf(radius));
