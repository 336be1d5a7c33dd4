import type { PageViewport, PDFDocumentProxy } from 'pdfjs-dist';
import { clamp } from '#core/geometry';
import { POINTS_PER_INCH } from '#core/numbers';
import type { PlacedBadge } from '../annotations/badges';
import type { Ann, AnnMap } from '../annotations/types';
import type { PdfComment } from './comment';

/** The markups and measurements that are not yet part of the page content. */
export interface PendingRecords {
  ann: AnnMap;
  meas: AnnMap;
}

/** The pending records with the scale that their lengths are read by. */
export interface PendingWork extends PendingRecords {
  calPtsPerInch: number;
}

export type FitMode = 'page' | 'width';

/** One tab of the studio. Asynchronous work holds on to the document it began on. */
export interface StudioDocument extends PendingWork {
  /** Every change puts a new array here, so the same array means the same version. Null only in the empty studio. */
  bytes: Uint8Array | null;
  /** The version last opened or saved. */
  savedBytes: Uint8Array | null;
  /** The renderer's document, and the version it was made from. */
  doc: PDFDocumentProxy | null;
  docBytes: Uint8Array | null;
  name: string;
  path: string | null;
  /** The user has agreed to overwrite the file at `path`. */
  confirmed: boolean;
  /** The page count, the page shown and the pages selected in the thumbnail strip. */
  n: number;
  cur: number;
  pages: Set<number>;
  /** Grows when another page may have come to stand at the number of the one shown. */
  rearrangements: number;
  zoom: number;
  fitMode: FitMode | null;
  /** The page on screen at scale 1: its size and rotation as shown. */
  vp: PageViewport | null;
  /** Device pixels per CSS pixel of the last render. */
  d: number;
  sel: Ann | null;
  comments: readonly PdfComment[];
  /** The pins and balloons that are part of the pages. */
  badges: readonly PlacedBadge[];
  /** The key of the selected comment. */
  selC: string | null;
}

export const DEFAULT_DOCUMENT_NAME = 'document.pdf';

export const createDocument = (fields: Partial<StudioDocument> = {}): StudioDocument => ({
  bytes: null,
  savedBytes: null,
  doc: null,
  docBytes: null,
  name: DEFAULT_DOCUMENT_NAME,
  path: null,
  confirmed: false,
  n: 0,
  cur: 0,
  pages: new Set(),
  rearrangements: 0,
  zoom: 1,
  fitMode: 'page',
  vp: null,
  d: 1,
  ann: {},
  meas: {},
  sel: null,
  comments: [],
  badges: [],
  selC: null,
  calPtsPerInch: POINTS_PER_INCH,
  ...fields,
});

let current = createDocument();

/** The document on screen; one without bytes while no tab is open. */
export const currentDocument = (): StudioDocument => current;

/** For the tab list alone. */
export function setCurrentDocument(document: StudioDocument): void {
  current = document;
}

/** Then lengths are those of what is drawn, and otherwise those on the paper. */
export const isCalibrated = ({ calPtsPerInch } = current): boolean => calPtsPerInch !== POINTS_PER_INCH;

export const hasDocument = (): boolean => current.bytes !== null;

/** State that a module keeps for each tab, made on first use and gone with the tab. */
export function perDocument<T extends object>(create: () => T): (document?: StudioDocument) => T {
  const states = new WeakMap<StudioDocument, T>();
  return (document = current) => {
    const state = states.get(document) ?? create();
    states.set(document, state);
    return state;
  };
}

const MIN_ZOOM = 0.05;
const MAX_ZOOM = 64;
export const CSS_PIXELS_PER_POINT = 4 / 3;

export const clampEdZoom = (zoom: number): number =>
  Number.isFinite(zoom) && zoom > 0 ? clamp(zoom, MIN_ZOOM, MAX_ZOOM) : 1;

/** CSS pixels per page point at the present zoom. */
export const K = (): number => clampEdZoom(current.zoom) * CSS_PIXELS_PER_POINT;

export const baseName = (document = current): string => document.name.replace(/\.pdf$/i, '');

/** The pages an operation acts on: the selected ones in order, else the page shown. */
export const targets = (document = current): number[] =>
  document.pages.size > 0 ? [...document.pages].sort((a, b) => a - b) : [document.cur];

export const countPending = ({ ann, meas }: PendingRecords): number =>
  [...Object.values(ann), ...Object.values(meas)].reduce((count, records) => count + records.length, 0);

export const dirtyOf = (document: StudioDocument): boolean =>
  document.bytes !== null && (document.bytes !== document.savedBytes || countPending(document) > 0);
