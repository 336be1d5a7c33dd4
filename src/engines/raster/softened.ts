import type { RasterImage } from './model';
import { pixelsOf } from './pixels';

/** Halfway between two colours, all channels at once. */
const mean = (p: number, q: number): number => (p & q) + (((p ^ q) & 0xfefefefe) >>> 1);

/** The pixels of an image, each mixed with those around it: half its own colour across, and half down. */
export function softened(image: RasterImage): Uint32Array {
  const { width } = image;
  const pixels = pixelsOf(image);
  const across = pixels.slice();
  for (let i = 1; i < pixels.length - 1; i++) across[i] = mean(mean(pixels[i - 1], pixels[i + 1]), pixels[i]);
  const soft = across.slice();
  for (let i = width; i < pixels.length - width; i++)
    soft[i] = mean(mean(across[i - width], across[i + width]), across[i]);
  return soft;
}
