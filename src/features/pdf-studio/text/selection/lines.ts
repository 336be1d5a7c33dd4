import type { Rect } from '#core/geometry';

/** One line of selected text, in points of the page as shown. */
export interface SelectionBox {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

const SAME_LINE_SHARE = 0.6;
const MAX_GAP = 2;

export const rectOfLine = ({ x0, y0, x1, y1 }: SelectionBox): Rect => ({ x: x0, y: y0, w: x1 - x0, h: y1 - y0 });

export const joinBoxes = (a: SelectionBox, b: SelectionBox): SelectionBox => ({
  x0: Math.min(a.x0, b.x0),
  y0: Math.min(a.y0, b.y0),
  x1: Math.max(a.x1, b.x1),
  y1: Math.max(a.y1, b.y1),
});

const continues = (line: SelectionBox, piece: SelectionBox): boolean =>
  Math.abs(piece.y0 - line.y0) < SAME_LINE_SHARE * (line.y1 - line.y0) &&
  piece.x0 <= line.x1 + MAX_GAP &&
  piece.x1 >= line.x0 - MAX_GAP;

/** Joins the pieces that touch on one line. From top to bottom. */
export function mergeIntoLines(pieces: readonly SelectionBox[]): SelectionBox[] {
  const lines: SelectionBox[] = [];
  for (const piece of pieces.toSorted((a, b) => a.y0 - b.y0 || a.x0 - b.x0)) {
    const at = lines.findLastIndex((line) => continues(line, piece));
    if (at >= 0) lines[at] = joinBoxes(lines[at], piece);
    else lines.push(piece);
  }
  return lines;
}
