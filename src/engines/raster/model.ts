import type { Rect } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import type { Slot } from '#core/slots';

export const MODES = ['paper', 'over', 'diff', 'side', 'blink', 'A', 'B'] as const;
export type ViewMode = (typeof MODES)[number];

/** Removed, added or changed. */
export type DiffKind = 'r' | 'a' | 'c';

export const KIND_LABELS: Readonly<Record<DiffKind, string>> = { r: 'Removed', a: 'Added', c: 'Changed' };

/** The note of a region in which ink only took another colour. */
export const COLOUR_ONLY = 'Colour only';

/** A small box inside a region, in raster pixels. */
export interface DiffSubBox extends Rect {
  kind: DiffKind;
  /** The size that was asked for, on boxes stepped along changed geometry. */
  mils?: number;
}

/** One difference of a page, in raster pixels at `dpi`, origin top left. */
export interface DiffRegion extends Rect {
  dpi: number;
  kind: DiffKind;
  subBoxes: DiffSubBox[];
  /** Pixels that only Rev A has. */
  onlyA: number;
  /** Pixels that only Rev B has. */
  onlyB: number;
  /** Set by the entity and primitive comparisons. */
  type?: 'removed' | 'added';
  dxfLayer?: string;
  dxfType?: string;
  dxfSummary?: string;
  /** The summary for a row that has room for a few words only. */
  gist?: string;
  note?: string;
  /** The note with its sizes and places in millimetres, where it has any in mils. */
  metricNote?: string;
  /** What changed, as its own file has it: its size, and where its middle lies, in inches. */
  measured?: Rect;
  /** Where that lies which the note tells of, if not just in the region: quoted text may reach far past it. */
  quoted?: Rect[];
  /** Stands for what changed, as the contents of both sides tell it: the same however and whichever way they are shown. */
  fingerprint?: string;
  /** The fingerprint says only what was looked at, as a hidden layer. Place and ink tell the difference from others there. */
  goesByInk?: boolean;
  /** Nothing differs in it but edges of lines, which lie no more than a pixel aside. */
  isLineEdges?: boolean;
  /** The places that it was gathered from, if it lies in many. */
  places?: Rect[];
  /** It tells of the sheet as a whole, so it lies over all that is on it. */
  isWholeSheet?: boolean;
  /** It says what was not compared, or not to be trusted, so approving all others leaves it open. */
  standsAlone?: boolean;
  /** There is nothing to see in its box. */
  isUnshown?: boolean;
  /** It is the same change however the pages lie on each other. */
  holdsAnywhere?: boolean;
}

/** How a slot's CAD drawing lay under something that was put on the sheet. */
export interface DrawingAnchor {
  slot: Slot;
  /** From the drawing to points of its page. */
  fit: Matrix;
  /** From there to points of the sheet, as the page was turned at the time. */
  pose: Matrix;
}

/** An area left out of the comparison, in PDF points of the sheet. Without a page it applies to all. */
export interface IgnoreZone extends Rect {
  id: string | number;
  page?: number | null;
  anchor?: DrawingAnchor;
}

/** Opaque RGBA pixels; an `ImageData` is one. */
export interface RasterImage {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8ClampedArray<ArrayBuffer>;
}

export type Rgb = readonly [red: number, green: number, blue: number];

/** The values of a class map. */
export const UNCHANGED = 0;
export const ONLY_A = 1;
export const ONLY_B = 2;

/** What a page is drawn on. Ink is whatever stands out from it. */
export interface Substrate {
  background: Rgb;
  isDarkSubstrate: boolean;
}

/** Two colours in which a page draws one and the same ink. The plain one is the same on both sides. */
export type InkPair = readonly [plain: Rgb, tint: Rgb];

/** Both revisions on one raster, with the class of every pixel. */
export interface ComparedPixels extends Substrate {
  A: RasterImage;
  B: RasterImage;
  classes: Uint8Array<ArrayBuffer>;
  inks?: Record<Slot, InkPair>;
}
