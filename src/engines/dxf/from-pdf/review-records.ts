import type { Point, Rect } from '#core/geometry';

/** A row of the defect checklist, in raster pixels with y down. */
export interface ExportedDefect extends Rect {
  id?: number | string;
  type?: string;
  dpi?: number;
}

/** A markup or measurement of the Compare view, in raster pixels with y down. */
export interface ExportedMarkup {
  kind: string;
  /** Absent on a markup shown on every page. */
  page?: number | null;
  pts?: readonly Point[];
  x?: number;
  y?: number;
  label?: string;
  revText?: string;
  pinNum?: number;
  stampType?: string;
  docHash?: string;
}

/** An annotation of PDF Studio, in points of the page as shown with y down. */
export interface ExportedAnnotation extends Partial<Rect> {
  t: string;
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
  fs?: number;
}

export type ExportedMark = ExportedMarkup | ExportedAnnotation;

/** A numbered badge, in raster pixels with y down. */
export interface ExportedTally extends Point {
  number: number;
  page?: number | null;
  label?: string;
}
