import { createRegistry } from '#core/events';
import type { Size } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { DEFAULT_COLORS, type IgnoreZone, type InkColors, type ViewMode, zoneAppliesTo } from '#engines/raster';
import type { BoundedLruCache } from '#platform/memory';
import type { PageAnalysis, PageResult, SlotPreview } from './analysis/results';
import type { CompareSlotDocument } from './slots/document';

/** A sheet pixel (X, Y) is shown at viewport pixel (x + kX, y + kY). */
export interface SheetView {
  x: number;
  y: number;
  k: number;
}

export interface SlotTransforms {
  /** Quarter turns: 0, 90, 180 or 270. */
  degA: number;
  degB: number;
  /** Fine rotation about the raster centre, in degrees clockwise. */
  rotA: number;
  rotB: number;
  mirrorXA: boolean;
  mirrorYA: boolean;
  mirrorXB: boolean;
  mirrorYB: boolean;
}

/** Where a scanned page of Rev B lies on that of Rev A. */
export interface OwnPlace {
  /** From the points of the one to those of the other. */
  map: Matrix;
  sizes: Record<Slot, Size>;
}

export interface CompareState extends InkColors, SlotTransforms {
  A: CompareSlotDocument | null;
  B: CompareSlotDocument | null;
  readonly docA: CompareSlotDocument | null;
  readonly docB: CompareSlotDocument | null;
  names: Record<Slot, string>;
  paths: Record<Slot, string>;
  rawBytes: Record<Slot, Uint8Array | null>;
  /** Flips with every swap, so that undo can tell whether to swap back. */
  swapped: boolean;
  /** Counts every change of a slot's document. */
  gen: number;
  /** Count the requests to show a page and to scan; work whose token is no longer current is dropped. */
  showTok: number;
  scanTok: number;
  /** The page asked for, from 1. */
  n: number;
  cur: PageAnalysis | null;
  preview: SlotPreview | null;
  /** The selected region of the page on screen; -1 for none. */
  sel: number;
  view: SheetView;
  mode: ViewMode;
  /** While blinking: 0 shows Rev A, 1 shows Rev B. */
  phase: 0 | 1;
  /** While the curtain is on the mode is "B". The divider stands at `percent` of the viewport's width. */
  curtain: { active: boolean; percent: number; returnTo: ViewMode };
  /** By page number, under the present settings. */
  scans: Map<number, PageResult>;
  /** For scripts: a mark for every cleared difference, by page and region index, as in "3:0". */
  readonly done: Record<string, boolean>;
  ignore: IgnoreZone[];
  /** By page number. Replaced, never changed. */
  ownPlaces: Readonly<Record<number, OwnPlace>>;
  ignMode: boolean;
  analysisCache: BoundedLruCache<PageAnalysis> | null;
}

export const NO_TRANSFORMS: Readonly<SlotTransforms> = {
  degA: 0,
  degB: 0,
  rotA: 0,
  rotB: 0,
  mirrorXA: false,
  mirrorYA: false,
  mirrorXB: false,
  mirrorYB: false,
};

export const CMP: CompareState = {
  A: null,
  B: null,
  get docA() {
    return this.A;
  },
  get docB() {
    return this.B;
  },
  names: { A: '', B: '' },
  paths: { A: '', B: '' },
  rawBytes: { A: null, B: null },
  swapped: false,
  gen: 0,
  showTok: 0,
  scanTok: 0,
  ...NO_TRANSFORMS,
  ...DEFAULT_COLORS,
  n: 1,
  cur: null,
  preview: null,
  sel: -1,
  view: { x: 0, y: 0, k: 1 },
  mode: 'paper',
  phase: 0,
  curtain: { active: false, percent: 50, returnTo: 'paper' },
  scans: new Map(),
  get done() {
    const pages = Array.from({ length: pageCount() }, (_, index) => index + 1);
    return Object.fromEntries(pages.flatMap((n) => [...reviewedOn(n)].map((index) => [`${n}:${index}`, true])));
  },
  ignore: [],
  ownPlaces: {},
  ignMode: false,
  analysisCache: null,
};

export const hasPair = (): boolean => CMP.A !== null && CMP.B !== null;

export const hasDocument = (): boolean => CMP.A !== null || CMP.B !== null;

export const hasNativeDXF = (): boolean => SLOTS.some((slot) => CMP[slot]?.isNativeDXF === true);

/** The page count of the longer document. */
export const pageCount = (): number => Math.max(CMP.A?.numPages ?? 0, CMP.B?.numPages ?? 0);

/** The compared page on screen, else the previewed one. */
export const shownPage = (): PageAnalysis | SlotPreview | null => CMP.cur ?? CMP.preview;

/** What a checklist says of a region. */
export interface RegionReview {
  index: number;
  status: string;
  /** The reviewer's words, mostly behind those of the comparison. */
  note: string;
  isCleared: boolean;
  isFlagged: boolean;
}

export const regionReviewSources = createRegistry<(page: number) => readonly RegionReview[]>();

const reviewsOn = (page: number): RegionReview[] => regionReviewSources.all().flatMap((source) => source(page));

/** The indices of the regions that are cleared. */
export const reviewedOn = (page: number): ReadonlySet<number> =>
  new Set(reviewsOn(page).flatMap(({ index, isCleared }) => (isCleared ? index : [])));

/** By the index of the region. */
export const reviewsByRegion = (page: number): ReadonlyMap<number, RegionReview> =>
  new Map(reviewsOn(page).map((review) => [review.index, review]));

export const ignoreZonesOn = (page: number): IgnoreZone[] => CMP.ignore.filter((zone) => zoneAppliesTo(zone, page));

/** As the reviewer has drawn them: one for all pages counts once. */
export const ignoredAreaCount = (): number => new Set(CMP.ignore.map(({ id }) => id)).size;

export const getSlotCardinalDeg = (slot: Slot): number => CMP[`deg${slot}`];

export const getSlotMirror = (slot: Slot): { x: boolean; y: boolean } => ({
  x: CMP[`mirrorX${slot}`],
  y: CMP[`mirrorY${slot}`],
});

/** By quarter turns and mirroring. */
export const areTurnedAlike = (): boolean =>
  CMP.degA === CMP.degB && CMP.mirrorXA === CMP.mirrorXB && CMP.mirrorYA === CMP.mirrorYB;
