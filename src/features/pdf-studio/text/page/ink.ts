/** Tells the colour of letters from that of the paper under them, in a patch of the rendered page. */
import { clamp } from '#core/geometry';

type Rgb = readonly number[];

export const BLACK = '#000000';
export const WHITE = '#ffffff';

/** In the sum of the three channels. */
const PAPER_TOLERANCE = 30;
const LEAST_INK_CONTRAST = 36;
/** Pixels with less of the strongest contrast than this are the letters' smoothed edges. */
const CORE_SHARE = 0.78;
/** Even heavy letters cover less of their box. */
const DARK_PAPER_SHARE = 0.55;
/** Per channel. */
const WHITE_FROM = 242;
const NEAR_WHITE_FROM = 235;
const GREY_SPREAD = 18;
const BLACK_BELOW = 165;
const BLENDED_BELOW = 200;
const LEAST_COVERAGE = 0.45;

export const hexOf = (colour: Rgb): string =>
  `#${colour.map((channel) => clamp(Math.round(channel), 0, 255).toString(16).padStart(2, '0')).join('')}`;

export const brightnessOf = ([r, g, b]: Rgb): number => r + g + b;

const largest = (pixels: readonly Rgb[], measure: (pixel: Rgb) => number): number =>
  pixels.reduce((most, pixel) => Math.max(most, measure(pixel)), 0);

function meanOf(pixels: readonly Rgb[], weightOf: (pixel: Rgb) => number = () => 1): Rgb {
  const total = pixels.reduce((sum, pixel) => sum + weightOf(pixel), 0);
  return [0, 1, 2].map((channel) => pixels.reduce((sum, pixel) => sum + pixel[channel] * weightOf(pixel), 0) / total);
}

/**
 * Whether most of the patch is dark, how bright the ground is, and which brightness lies between it and the letters. On a
 * scan no two pixels of the ground are quite alike, so they are told by the side on which they are.
 */
export function groundOf(pixels: readonly Rgb[]): { isDark: boolean; level: number; middle: number } {
  const levels = pixels.map(brightnessOf).sort((a, b) => a - b);
  const lightest = levels[levels.length - 1];
  const middle = (levels[0] + lightest) / 2;
  const dark = levels.filter((level) => level < middle);
  const isDark = dark.length > DARK_PAPER_SHARE * levels.length;
  return { isDark, level: isDark ? dark[dark.length >> 1] : lightest, middle };
}

/** The lightest pixels, unless most of the patch is dark: then these are light letters on it. */
function paperOf(pixels: readonly Rgb[]): Rgb[] {
  const paper = groundOf(pixels).level;
  return pixels.filter((pixel) => Math.abs(brightnessOf(pixel) - paper) <= PAPER_TOLERANCE);
}

/** Thin strokes never cover a whole pixel, so even their cores are paler than the ink. */
function unblended(ink: Rgb, paper: Rgb): string {
  const darkest = Math.min(...ink);
  const isDarkGrey = Math.max(...ink) - darkest <= GREY_SPREAD && darkest < BLACK_BELOW;
  if (isDarkGrey && brightnessOf(ink) < brightnessOf(paper)) return BLACK;
  if (Math.min(...paper) < NEAR_WHITE_FROM || darkest >= BLENDED_BELOW) return hexOf(ink);
  const coverage = Math.max(LEAST_COVERAGE, (255 - darkest) / 255);
  return hexOf(ink.map((channel) => 255 - (255 - channel) / coverage));
}

/** `rgba` as a canvas gives it. A patch without letters has no `fg`. */
export function readInk(rgba: ArrayLike<number>): { fg?: string; bg: string } {
  const pixels = Array.from({ length: rgba.length / 4 }, (_, i) => [rgba[4 * i], rgba[4 * i + 1], rgba[4 * i + 2]]);
  const paper = meanOf(paperOf(pixels)).map(Math.round);
  const bg = Math.min(...paper) >= WHITE_FROM ? WHITE : hexOf(paper);

  const contrastOf = (pixel: Rgb): number => brightnessOf(pixel.map((channel, i) => Math.abs(channel - paper[i])));
  const strongest = largest(pixels, contrastOf);
  if (strongest < LEAST_INK_CONTRAST) return { bg };
  const cores = pixels.filter((pixel) => contrastOf(pixel) >= CORE_SHARE * strongest);
  const ink = meanOf(cores, (pixel) => contrastOf(pixel) ** 2);
  return { fg: unblended(ink, paper), bg };
}
