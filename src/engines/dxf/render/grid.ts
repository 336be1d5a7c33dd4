import type { Size } from '#core/geometry';
import { segmentOutline } from './outlines';
import type { Outline } from './surface';

/** The lines of a square grid that fills a page inside its margin. */
export function gridLines({ width, height }: Size, margin: number, step: number): Outline[] {
  const [right, far] = [width - margin, height - margin];
  const lines: Outline[] = [];
  for (let x = margin; x <= right; x += step) lines.push(segmentOutline(x, margin, x, far));
  for (let y = margin; y <= far; y += step) lines.push(segmentOutline(margin, y, right, y));
  return lines;
}
