import type { Point, Rect } from '#core/geometry';

/** A row of the defect checklist, in raster pixels with y down. */
export interface ExportedDefect extends Rect {
  id?: number | string;
  type?: string;
  dpi?: number;
}

export type CompareMarkKind =
  ('dist' | 'poly' | 'area' | 'angle' | 'rad3') | ('cloud' | 'leader' | 'pen' | 'pin' | 'fai' | 'stamp' | 'redact');

/** A markup or measurement of the Compare view, in raster pixels with y down. */
export interface ExportedMarkup {
  kind: CompareMarkKind;
  /** Absent on a markup shown on every page. */
  page?: number | null;
  pts?: readonly Point[];
  x?: number;
  y?: number;
  label?: string;
  revText?: string;
  pinNum?: number;
  charNo?: number;
  stampType?: string;
  docHash?: string;
}

export type StudioMarkKind =
  | ('rect' | 'circle' | 'cloud' | 'highlight' | 'whiteout' | 'redact' | 'image' | 'stamp')
  | ('text' | 'line' | 'arrow' | 'leader' | 'draw' | 'poly' | 'pin' | 'fai' | 'checkmk' | 'crossmk')
  | ('meas' | 'area' | 'angle' | 'rad3');

/** An annotation of PDF Studio, in points of the page as shown with y down. */
export interface ExportedAnnotation extends Partial<Rect> {
  t: StudioMarkKind;
  page?: number | null;
  x1?: number;
  y1?: number;
  x2?: number;
  y2?: number;
  pts?: readonly (readonly number[])[];
  closed?: boolean;
  revText?: string;
  text?: string;
  size?: number;
  pinNum?: number;
  charNo?: number;
  reqText?: string;
  fs?: number;
}

export type ExportedMark = ExportedMarkup | ExportedAnnotation;

/** A numbered badge, in raster pixels with y down. */
export interface ExportedTally extends Point {
  number: number;
  page?: number | null;
  label?: string;
}
