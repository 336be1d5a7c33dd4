import type { Size } from '#core/geometry';
import { segmentOutline } from './outlines';
import type { Outline } from './surface';

const COLORS = { light: 'rgba(148, 163, 184, 0.22)', dark: 'rgba(56, 189, 248, 0.12)' };
const COLUMNS = 16;
/** Pixels. */
const MIN_STEP = 40;
const LINE_WIDTH = 0.75;

/** The lines of a square grid that fills a page inside its margin. */
export function gridLines({ width, height }: Size, margin: number, step: number): Outline[] {
  const [right, far] = [width - margin, height - margin];
  const lines: Outline[] = [];
  for (let x = margin; x <= right; x += step) lines.push(segmentOutline(x, margin, x, far));
  for (let y = margin; y <= far; y += step) lines.push(segmentOutline(margin, y, right, y));
  return lines;
}

/** The grid of a page that is measured in pixels. */
export function pageGrid(page: Size, margin: number, isLight: boolean) {
  const step = Math.max(MIN_STEP, Math.round((page.width - 2 * margin) / COLUMNS));
  return { lines: gridLines(page, margin, step), color: isLight ? COLORS.light : COLORS.dark, width: LINE_WIDTH };
}
