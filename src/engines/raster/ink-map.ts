/*
 * Reduces an image to one byte per pixel: how far its colour lies from the background.
 */
import type { RasterImage, Rgb } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** The amount of ink at each position. */
export interface InkMap {
  width: number;
  height: number;
  ink: Uint8Array;
}

export function inkMapOf(image: RasterImage, background: Rgb): InkMap {
  const pixels = pixelsOf(image);
  const ground = packPixel(background);
  const ink = new Uint8Array(pixels.length);
  // Pixels that equal the background keep the 0 that the new array starts with.
  for (let i = 0; i < pixels.length; i++) if (pixels[i] !== ground) ink[i] = channelDistance(pixels[i], ground);
  return { width: image.width, height: image.height, ink };
}
