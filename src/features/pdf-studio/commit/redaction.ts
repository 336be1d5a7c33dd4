/*
 * Blackens an area of a raster, be it a canvas or bare pixels, and drops the text items that meet
 * it. The area is clipped to whole pixels in scrub before blacken writes, while text is compared
 * with the unclipped area.
 */
import { boxesOverlap, type Rect, rectToBox } from '#core/geometry';
import { contextOf } from '#platform/canvas';
import { secureZeroSlice } from '#platform/memory/secure-zero';
import type { Pixels } from './pixels';

interface TextBox {
  readonly x?: number;
  readonly y?: number;
  readonly base?: number;
  readonly w?: number;
  readonly h?: number;
}

/**
 * Without `y`, the top is found from the baseline: a base of 30 and the default height of 10 give
 * 20.
 */
const rectOfText = ({ x = 0, y, base = 0, w = 0, h = 10 }: TextBox): Rect => ({ x, y: y ?? base - h, w, h });

function blacken({ data, width }: Pixels, { x, y, w, h }: Rect): void {
  for (let row = y; row < y + h; row++) {
    // A view, not a copy, so the writes reach the raster. The rectangle must be whole and within
    // the raster, or it would spill into neighbouring rows.
    const pixels = data.subarray(4 * (row * width + x), 4 * (row * width + x + w));
    secureZeroSlice(pixels);
    for (let alpha = 3; alpha < pixels.length; alpha += 4) pixels[alpha] = 255;
  }
}

/** Turns every pixel that `area` touches opaque black. Answers how many those were. */
export function scrub(raster: HTMLCanvasElement | Pixels, area: Rect): number {
  const x = Math.max(0, Math.floor(area.x));
  const y = Math.max(0, Math.floor(area.y));
  const w = Math.min(raster.width, Math.ceil(area.x + area.w)) - x;
  const h = Math.min(raster.height, Math.ceil(area.y + area.h)) - y;
  // Written as a negation so that NaN ends here too, like an area wholly outside.
  if (!(w > 0 && h > 0)) return 0;
  if ('data' in raster) {
    blacken(raster, { x, y, w, h });
  } else {
    const context = contextOf(raster);
    const pixels = context.getImageData(x, y, w, h);
    blacken(pixels, { x: 0, y: 0, w, h });
    // The canvas handed out a copy, so the blackened pixels must be put back.
    context.putImageData(pixels, x, y);
  }
  return w * h;
}

/** Scrubs a rectangle of a raster, and takes the text items that meet it out of their list. */
export function applySecurityRedaction(
  _pageNumber: number,
  raster: HTMLCanvasElement | Pixels,
  textItems: TextBox[] | null | undefined,
  x: number,
  y: number,
  w: number,
  h: number,
): number {
  const area = { x, y, w, h };
  const kept = textItems?.filter((item) => !boxesOverlap(rectToBox(rectOfText(item)), rectToBox(area))) ?? [];
  // Emptied and refilled in place, so the caller's own array loses the items.
  textItems?.splice(0, textItems.length, ...kept);
  return scrub(raster, area);
}
