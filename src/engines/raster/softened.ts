import { evenInk } from './even-ink';
import type { RasterImage } from './model';
import { packPixel, pixelsOf } from './pixels';

/** Halfway between two colours, all channels at once. */
const mean = (p: number, q: number): number => (p & q) + (((p ^ q) & 0xfefefefe) >>> 1);

/** Each pixel mixed with those around it: half its own colour across, and half down. */
function mixed(image: RasterImage): Uint32Array {
  const { width } = image;
  const pixels = pixelsOf(image);
  const across = pixels.slice();
  for (let i = 1; i < pixels.length - 1; i++) across[i] = mean(mean(pixels[i - 1], pixels[i + 1]), pixels[i]);
  const soft = across.slice();
  for (let i = width; i < pixels.length - width; i++)
    soft[i] = mean(mean(across[i - width], across[i + width]), across[i]);
  return soft;
}

const BLACK = packPixel([0, 0, 0]);
/** From one grey to the next. */
const GREY_STEP = packPixel([1, 1, 1]) - BLACK;
const DARK = 128;
/** Of the dark pixels: a scan in grey has few that are wholly black. */
const BLACK_SHARE = 0.5;
/** Enough of a sheet to tell. */
const SAMPLE_STEP = 7;

function isBlackAndWhite(image: RasterImage): boolean {
  const pixels = pixelsOf(image);
  let dark = 0;
  let black = 0;
  for (let i = 0; i < pixels.length; i += SAMPLE_STEP) {
    if ((pixels[i] & 0xff) >= DARK) continue;
    dark++;
    if (pixels[i] === BLACK) black++;
  }
  return black > BLACK_SHARE * dark;
}

/** In pixels, to each side. */
const REACH = 3;
const WINDOW = 2 * REACH + 1;

/** The mean of every `WINDOW` values that are `step` apart, in the middle of them. */
function averaged(values: Uint8Array, step: number): Uint8Array {
  const means = values.slice();
  for (let start = 0; start < step; start++) {
    let sum = 0;
    for (let i = start, count = 0; i < values.length; i += step) {
      sum += values[i];
      if (++count > WINDOW) sum -= values[i - WINDOW * step];
      if (count >= WINDOW) means[i - REACH * step] = sum / WINDOW;
    }
  }
  return means;
}

/** A slanting line goes in steps of a whole pixel, which are others in each scan. */
function levelled(image: RasterImage): Uint32Array {
  const pixels = pixelsOf(image);
  const grey = new Uint8Array(pixels.length);
  for (let i = 0; i < grey.length; i++) grey[i] = pixels[i] & 0xff;
  const level = averaged(averaged(grey, 1), image.width);
  const soft = new Uint32Array(level.length);
  for (let i = 0; i < soft.length; i++) soft[i] = GREY_STEP * level[i] + BLACK;
  return soft;
}

/** The pixels of two scans, without their grain and the steps of black and white, and with ink of one strength. */
export const softened = (images: readonly RasterImage[]): Uint32Array[] =>
  evenInk(images.map(images.some(isBlackAndWhite) ? levelled : mixed), images[0].width);
