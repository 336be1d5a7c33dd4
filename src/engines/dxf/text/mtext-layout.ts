/*
 * Splits a note at its own line breaks, then fills each line with words for as long as their
 * estimated width stays within a limit counted in text heights.
 */
import { DEFAULT_WIDTH_FACTOR } from '../model/entities';
import { letteringWidth } from './lettering';

/** In text heights. */
const MIN_LINE_WIDTH = 4;

function wrapLine(line: string, limit: number): string[] {
  if (letteringWidth(line) <= limit) return [line];
  const lines: string[] = [];
  let current = '';
  let width = 0;
  for (const token of line.match(/\s+|\S+/g) ?? []) {
    const tokenWidth = letteringWidth(token);
    // A word wider than the limit is not split: blanks alone do not count as a full line, so the
    // word joins them.
    if (width + tokenWidth > limit && current.trim() !== '') {
      lines.push(current.trimEnd());
      // A blank that overflows trims to nothing, so the next line starts at its word.
      current = token.trimStart();
      width = letteringWidth(current);
    } else {
      current += token;
      width += tokenWidth;
    }
  }
  return current === '' ? lines : [...lines, current];
}

/** Breaks at blanks only, and by estimated widths, so that every renderer and font gives the same lines. */
export function wrapMTextLines(
  text: string,
  boxWidthWorld: number,
  charHeightWorld: number,
  widthFactor = DEFAULT_WIDTH_FACTOR,
): string[] {
  const lines = text.split('\n');
  if (!(boxWidthWorld > 0 && charHeightWorld > 0)) return lines;
  const limit = Math.max(MIN_LINE_WIDTH, boxWidthWorld / (charHeightWorld * (widthFactor || DEFAULT_WIDTH_FACTOR)));
  return lines.flatMap((line) => wrapLine(line, limit));
}
