import { evenInk } from './even-ink';
import { evenLight } from './even-light';
import { isOnLineEdge } from './line-edges';
import { loneInkOf, restoreLoneLines } from './lone-lines';
import type { RasterImage } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** Halfway between two colours, all channels at once. */
const mean = (p: number, q: number): number => ((p & q) + (((p ^ q) >>> 1) & 0x7f7f7f7f)) | 0;

/** Mixes each pixel with those `step` before and after it. Half of it stays its own. */
function blend(pixels: Int32Array, step: number): void {
  const earlier = pixels.slice(0, step);
  for (let i = step, turn = 0; i < pixels.length - step; i++) {
    const own = pixels[i];
    pixels[i] = mean(mean(earlier[turn], pixels[i + step]), own);
    earlier[turn] = own;
    turn = turn + 1 < step ? turn + 1 : 0;
  }
}

/** Each pixel mixed with those around it. New memory takes longer than all else here, so there is one copy only. */
function mixed(image: RasterImage): Uint32Array {
  const soft = pixelsOf(image).slice();
  const pixels = new Int32Array(soft.buffer);
  blend(pixels, 1);
  blend(pixels, image.width);
  return soft;
}

const BLACK = packPixel([0, 0, 0]);
const WHITE = packPixel([255, 255, 255]);
/** From one grey to the next. */
const GREY_STEP = packPixel([1, 1, 1]) - BLACK;
/** How light a pixel is to a scanner that sees no colours. */
const shadeOf = (pixel: number): number =>
  (77 * (pixel & 0xff) + 150 * ((pixel >>> 8) & 0xff) + 29 * ((pixel >>> 16) & 0xff)) >>> 8;
const DARK = 128;
/** Of the dark pixels. Hairlines that were enlarged keep few that are wholly black, but a scan in grey has hardly any. */
const BLACK_SHARE = 0.2;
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

/** Of the rims of all lines. Pictures from a program reach 0.02 and scans in grey or colour 0.08, those in black and white 0.5. */
const STEPPED_SHARE = 0.2;
/** Of a channel. */
const CLEAR_STEP = 50;

/**
 * Whether the edges of lines lie a whole pixel aside all over the sheet, as on scans in black and white. A clean picture has
 * as much white and black, but may have fine and pale lines as well, which averaging would hide.
 */
function haveSteppedEdges(images: readonly RasterImage[]): boolean {
  const { width, height } = images[0];
  const [a, b] = images.map(pixelsOf);
  const pair = { a, b, width, height, background: WHITE, tol: CLEAR_STEP };
  const isStep = (p: number, q: number): boolean => p !== q && channelDistance(p, q) > CLEAR_STEP;
  let [rims, stepped] = [0, 0];
  for (let i = 0; i < a.length - width; i += SAMPLE_STEP) {
    if (isStep(a[i], a[i + 1]) || isStep(a[i], a[i + width])) rims++;
    if (isStep(a[i], b[i]) && isOnLineEdge(pair, i % width, Math.floor(i / width))) stepped++;
  }
  return stepped > STEPPED_SHARE * rims;
}

function hasColours(image: RasterImage): boolean {
  const pixels = pixelsOf(image);
  for (let i = 0; i < pixels.length; i += SAMPLE_STEP) {
    if (pixels[i] !== GREY_STEP * (pixels[i] & 0xff) + BLACK) return true;
  }
  return false;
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
  for (let i = 0; i < grey.length; i++) grey[i] = shadeOf(pixels[i]);
  const level = averaged(averaged(grey, 1), image.width);
  const soft = new Uint32Array(level.length);
  for (let i = 0; i < soft.length; i++) soft[i] = GREY_STEP * level[i] + BLACK;
  return soft;
}

interface SoftenedPair {
  sides: Uint32Array[];
  paper: number;
  /** Fine lines are paler than bold ones. In black and white they come and go in pieces instead. */
  hasPaleLines: boolean;
  /** Known where both scans are in black and white. */
  loneInk?: Int8Array;
}

/**
 * The pixels of two scans, without their grain and the steps of black and white, with ink of one strength on paper of one
 * shade.
 */
export function softened(images: readonly RasterImage[]): SoftenedPair {
  const coloured = images.map(hasColours);
  const black = images.map(isBlackAndWhite);
  const isDrawn = black.some((isBlack, side) => isBlack && coloured[side]);
  const hasPaleLines = isDrawn || !black.some(Boolean) || !haveSteppedEdges(images);
  const sides = images.map(hasPaleLines ? mixed : levelled);
  // A coloured line on only one of the scans would be another colour all along.
  if (coloured[0] !== coloured[1]) {
    const pixels = sides[coloured.indexOf(true)];
    for (let i = 0; i < pixels.length; i++) pixels[i] = GREY_STEP * shadeOf(pixels[i]) + BLACK;
  }
  for (const pixels of sides) evenLight(pixels, images[0].width);
  const paper = evenInk(sides, images[0].width);
  const loneInk = !hasPaleLines && black.every(Boolean) ? loneInkOf(images) : undefined;
  if (loneInk) restoreLoneLines(sides, images, loneInk);
  return { sides, paper, hasPaleLines, loneInk };
}
