import type { Context2D } from '#core/context-2d';
import type { Rect, Size } from '#core/geometry';
import type { MeasureScale } from '../annotations/labels';
import type { AnnOf, ShapeKind } from '../annotations/types';

/** What a record's labels depend on besides the record. */
export interface Surroundings {
  readonly scale: MeasureScale;
  /** As shown, in points. */
  readonly page: Size;
}

export interface PaintSetting extends Surroundings {
  /** One pixel of the target, in points. */
  readonly pixel: number;
}

/** How one kind of record is drawn. */
export interface Painter<K extends ShapeKind> {
  /** The context is in page points and already has the record's colour, opacity and stroke width, with a solid line. */
  paint(context: Context2D, shape: AnnOf<K>, setting: PaintSetting): void;
  /** What `paint` draws outside the record's own box: labels, tags, arrow heads. */
  overhang?(shape: AnnOf<K>, surroundings: Surroundings): Rect[];
}
