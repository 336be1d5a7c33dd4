import type { Box } from '#core/geometry';
import { wrapLines } from '../fonts/wrap';

export const LINE_SPACING = 1.15;
const SHRINK_STEP = 0.9;
const LEAST_SIZE = 4;

export interface TextLayout {
  lines: string[];
  size: number;
  /** With y up. */
  area: Box;
}

/**
 * Makes room for all of a text. Its area grows to the right where it held one line or a word would not fit, and then
 * downwards; only where `page` ends do the letters get smaller. `advanceOf` measures in letter sizes. One line is wrapped
 * when it would make the area more than `stretch` times as wide.
 */
export function layOutText(
  text: string,
  size: number,
  area: Box,
  page: Box,
  advanceOf: (line: string) => number,
  stretch = Infinity,
): TextLayout {
  const widthOf = (line: string): number => size * advanceOf(line.trimEnd());
  const widestAt = (width: number): number => Math.max(...wrapLines(text, width, widthOf).map(widthOf));
  const given = area.maxX - area.minX;
  const heldOneLine = area.maxY - area.minY < 2 * size;
  const wanted = widestAt(heldOneLine && widestAt(Infinity) <= stretch * given ? Infinity : 0);
  const width = Math.max(given, Math.min(wanted, page.maxX - area.minX));
  const lines = wrapLines(text, width, widthOf);
  const minY = Math.min(area.minY, area.maxY - lines.length * LINE_SPACING * size);
  const fits = widestAt(width) <= width && minY >= Math.min(area.minY, page.minY);
  if (!fits && size * SHRINK_STEP >= LEAST_SIZE) {
    return layOutText(text, size * SHRINK_STEP, area, page, advanceOf, stretch);
  }
  return { lines, size, area: { ...area, minY, maxX: area.minX + width } };
}
