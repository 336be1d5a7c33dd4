import type { Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { DiffKind } from '#engines/raster';

/** One difference as the report lists it. Its number is its place in the page's list. */
export interface ReportedDifference {
  kind: DiffKind;
  /** In raster pixels. */
  boxes: readonly Rect[];
  /** Size and position in the engineering unit system. */
  place: string;
  note: string;
  reviewed: boolean;
  /** In the words of the checklist. */
  status: string;
}

export interface ReportedPage {
  title: string;
  W: number;
  H: number;
  onlyIn: Slot | null;
  /** Why the page could not be compared whole. */
  problem: string | null;
  differences: ReportedDifference[];
  /** In raster pixels. */
  ignored: Rect[];
  /** The overlay as a JPEG, for a page with differences or markups. */
  picture?: Uint8Array;
}

/** Everything that the comparison report says, taken at one moment. */
export interface ReportContent {
  names: Record<Slot, string>;
  /** Rows of label and value: when, by whom, and with which settings. */
  particulars: [label: string, value: string][];
  /** Layers and kinds of entity that were kept off the sheets, a line for each. */
  exclusions: string[];
  /** Hex colours, as on screen. */
  kindColors: Record<DiffKind, string>;
  pages: ReportedPage[];
}
