import type { Rect } from '#core/geometry';
import type { Matrix } from '#core/matrix';

export const DEFECT_TYPES = ['removed', 'added', 'changed'] as const;
export type DefectType = (typeof DEFECT_TYPES)[number];

export const STATUSES = ['Open', 'Approved', 'Flagged', 'Ignored'] as const;
export type DefectStatus = (typeof STATUSES)[number];

export const SEVERITIES = ['CRITICAL', 'MAJOR', 'MINOR', 'COSMETIC'] as const;
export type Severity = (typeof SEVERITIES)[number];

/** How the two pages lay on each other when a difference was listed. */
export interface Underlay {
  /** From Rev A's page to Rev B's. */
  alignment: Matrix;
  /** No other makes another difference of it, as where one page was blank. */
  holdsAnywhere: boolean;
}

/** One reviewable difference. Its box is in raster pixels at `dpi`. */
export interface DefectRecord extends Rect {
  /** Its place in the page's list, from 1. */
  id: number;
  /** Differs from the place in the list once a region was too small to be listed. */
  regionIndex: number;
  page: number;
  type: DefectType;
  dpi: number;
  /** Its region's, where the comparison knows just what changed. */
  measured?: Rect;
  pixels: number;
  severity: Severity;
  status: DefectStatus;
  semanticCategory: string;
  dxfLayer: string;
  dxfType: string;
  dxfSummary: string;
  autoSummary: string;
  note: string;
  /** What the comparison wrote as the note, before the reviewer touched it. */
  _startNote?: string;
  /** The same in a few words, where the comparison has them. */
  _gist?: string;
  /** Where the difference lay when it was reviewed, in points of its revision's page. No later analysis moves it. */
  _place?: Rect;
  /** On a CAD drawing: how it was fitted onto the page that the place and the pixels were measured on. */
  _fit?: Matrix;
  /** Its region's, where the comparison knows just what changed. */
  _fingerprint?: string;
  _isWholeSheet?: boolean;
  /** Where it lay when it was listed, if it was gathered from many places, in points of its revision's page. */
  _places?: Rect[];
  /** How often the drawings had been edited when it was listed. */
  _edits?: number;
  /** The pixels that a cleared difference had when it was reviewed, and when it was first seen at each other dpi. */
  _clearedPixels?: Record<number, number>;
  _underlay?: Underlay;
  /** That of a cleared difference when it was reviewed, where that was on an earlier list. */
  _clearedUnderlay?: Underlay;
  /**
   * The clearance that an open record lost when its difference grew or the pages were aligned anew. It holds again once
   * that is taken back.
   */
  _lapsedStatus?: DefectStatus;
}

/** Whether the status lets a drawing be released. */
export const isCleared = (status: DefectStatus): boolean => status === 'Approved' || status === 'Ignored';

export const hasOwnNote = ({ note, autoSummary, _startNote = '' }: DefectRecord): boolean =>
  note !== _startNote && note !== autoSummary;

/** Whether anything of the reviewer's would go with the record. */
export const holdsReview = (record: DefectRecord): boolean =>
  record.status !== 'Open' || record._lapsedStatus !== undefined || hasOwnNote(record);

const identities = new WeakMap<DefectRecord, object>();

/** Stands for the difference in every list that it is found in, so that what is in use stays with it. */
export function identityOf(record: DefectRecord): object {
  const identity = identities.get(record) ?? {};
  identities.set(record, identity);
  return identity;
}

export function takeIdentity(record: DefectRecord, before: DefectRecord): void {
  identities.set(record, identityOf(before));
}
