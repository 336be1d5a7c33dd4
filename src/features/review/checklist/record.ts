import type { Rect } from '#core/geometry';
import type { Matrix } from '#core/matrix';

export const DEFECT_TYPES = ['removed', 'added', 'changed'] as const;
export type DefectType = (typeof DEFECT_TYPES)[number];

export const STATUSES = ['Open', 'Approved', 'Flagged', 'Ignored'] as const;
export type DefectStatus = (typeof STATUSES)[number];

export const SEVERITIES = ['CRITICAL', 'MAJOR', 'MINOR', 'COSMETIC'] as const;
export type Severity = (typeof SEVERITIES)[number];

/** A difference as a comparison has shown it. */
export interface Sight {
  type: DefectType;
  /** Stands for what changed, where the comparison knows that. */
  fingerprint?: string;
  /** The fingerprint does not tell it from all others. */
  goesByInk?: boolean;
  /**
   * Where it lies, in points of its revision's page: of Rev B's for what only that has, else of Rev A's. Empty for what is
   * said of the sheet as a whole.
   */
  places: readonly Rect[];
  /** By dpi. */
  pixels: Record<number, number>;
  /** From Rev A's page to Rev B's. */
  alignment?: Matrix;
  /** Stands for the content of the drawings that can be edited under the review. */
  content?: string;
  /** No other alignment makes another difference of it, as where one page was blank. */
  holdsAnywhere?: boolean;
}

/** Whether nothing but its place and its ink tells it from others. */
export const goesByPlace = ({ fingerprint, goesByInk }: Pick<Sight, 'fingerprint' | 'goesByInk'>): boolean =>
  fingerprint === undefined || goesByInk === true;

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
  /** It is of two files, and has no place on the sheet. */
  isWholeSheet?: boolean;
  isUnshown?: boolean;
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
  _sight?: Sight;
  /**
   * What the reviewer has seen and decided, where that was on an earlier list. A clearance that the difference has outgrown
   * holds again once that is taken back.
   */
  _reviewed?: { status: DefectStatus; sight: Sight };
}

/** One of a present list. */
export type ListedRecord = DefectRecord & { _sight: Sight };

/** Whether the status lets a drawing be released. */
export const isCleared = (status: DefectStatus): boolean => status === 'Approved' || status === 'Ignored';

export const hasOwnNote = ({ note, autoSummary, _startNote = '' }: DefectRecord): boolean =>
  note !== _startNote && note !== autoSummary;

/** The reviewer's part of a note, which stands behind what the comparison says. Older notes run on without the bar. */
export const ownWordsIn = ({ note = '', _startNote = '' }: DefectRecord): string =>
  note.startsWith(_startNote) ? note.slice(_startNote.length).replace(/^ (\| )?/, '') : note;

export const noteWith = (words: string, { _startNote }: DefectRecord): string =>
  [_startNote, words].filter(Boolean).join(' | ');

/** Whether the difference has outgrown its clearance. */
const isLapsed = ({ status, _reviewed }: DefectRecord): boolean =>
  status === 'Open' && _reviewed !== undefined && isCleared(_reviewed.status);

/** Whether anything of the reviewer's would go with the record. */
export const holdsReview = (record: DefectRecord): boolean =>
  record.status !== 'Open' || isLapsed(record) || hasOwnNote(record);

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
