import type { Context2D } from '#core/context-2d';
import type { Rect } from '#core/geometry';
import type { MeasureScale } from '../annotations/labels';
import type { AnnOf, ShapeKind } from '../annotations/types';

export interface PaintSetting {
  /** One pixel of the target, in points. */
  readonly pixel: number;
  readonly scale: MeasureScale;
}

/** How one kind of record is drawn. */
export interface Painter<K extends ShapeKind> {
  /** The context is in page points and already has the record's colour, opacity and stroke width, with a solid line. */
  paint(context: Context2D, shape: AnnOf<K>, setting: PaintSetting): void;
  /** What `paint` draws outside the record's own box: labels, tags, arrow heads. */
  overhang?(shape: AnnOf<K>, scale: MeasureScale): Rect[];
}
