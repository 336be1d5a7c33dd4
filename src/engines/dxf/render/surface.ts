import type { Point } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import type { HorizontalMode, Vertex, VerticalMode } from '../model/entities';

export type DashKind = 'solid' | 'dashed' | 'centre' | 'dotted';

export interface Pen {
  color: string;
  width: number;
  dash: DashKind;
  /** Dash and gap lengths in pixels, which a canvas takes in place of its own for `dash`. */
  pattern?: number[];
  opacity: number;
}

export const solidPen = (color: string, width: number): Pen => ({ color, width, dash: 'solid', opacity: 1 });

export interface Outline {
  points: readonly Vertex[];
  closed: boolean;
}

/** Lines of text ready to be set. Lengths are in the surface's unit. */
export interface TextBlock {
  lines: string[];
  /** Places the text's own axes (x along the baseline, y up) at its anchor, without scaling. */
  frame: Matrix;
  /** Of a capital. */
  height: number;
  widthFactor: number;
  /** A single line fills this width when it is above 0. */
  fitWidth: number;
  /** From one baseline to the next. */
  lineStep: number;
  hMode: HorizontalMode;
  vMode: VerticalMode;
}

/** What entities are painted on: a canvas, in pixels, or a PDF page, in points. */
export interface Surface {
  stroke(outline: Outline, toSurface: Matrix, pen: Pen): void;
  circle(centre: Point, radius: number, pen: Pen): void;
  disc(centre: Point, radius: number, pen: Pen): void;
  /** What lies within an odd number of the rings. */
  fill(rings: readonly (readonly Point[])[], pen: Pen): void;
  text(block: TextBlock, pen: Pen): void;
}

/** In text heights. */
const DESCENT = 0.3;

/** How far the first baseline lies below the anchor. */
export function firstBaselineDrop({ lines, height, lineStep, vMode }: TextBlock): number {
  const furtherLines = (lines.length - 1) * lineStep;
  switch (vMode) {
    case 'top':
      return height;
    case 'middle':
      return (height - furtherLines) / 2;
    case 'bottom':
      return -furtherLines - DESCENT * height;
    default:
      return 0;
  }
}

/** How far a line is stretched along its baseline. `naturalWidth` is the one that its font gives it. */
export function stretchOf({ lines, widthFactor, fitWidth }: TextBlock, naturalWidth: () => number): number {
  return lines.length === 1 && fitWidth > 0 ? fitWidth / (naturalWidth() || fitWidth) : widthFactor;
}
