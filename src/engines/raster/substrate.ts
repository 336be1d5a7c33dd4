/** What a page is drawn on decides which side of a difference has the ink, and so whether it was removed or added. */
import type { Size } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import type { RasterImage, Rgb, Substrate } from './model';
import { channelDistance, packPixel, pixelsOf, unpackPixel } from './pixels';
import { spreadPoint } from './spread-points';

export interface PageOnRaster {
  image: RasterImage;
  size: Size;
  /** From the page to the image's pixels. */
  toSheet: Matrix;
}

interface Sample {
  pixel: number;
  isOnRim: boolean;
}

const SAMPLES = 4096;
/** The page's outermost strip, as a share of its sides. */
const RIM = 0.02;
/** More than one whole side: a light title bar along one edge does not make a dark page paper. */
const PAPER_SHARE_OF_RIM = 1 / 3;
/** In pixels. A prime falls in with no grid or hatch. */
const SPOT_STEP = 997;
/** Drops the low bits of each channel, so that the grain of a scan counts as one colour. */
const COLOUR_BUCKET_MASK = 0xf0f0f0;
/** Colours this close in every channel are shades of one. */
const SHADES = 48;
const DARK_LUMINANCE = 110;
const BLACK = 0;

const luminanceOf = ([red, green, blue]: Rgb): number => 0.299 * red + 0.587 * green + 0.114 * blue;

export const substrateOf = (background: Rgb): Substrate => ({
  background,
  isDarkSubstrate: luminanceOf(background) < DARK_LUMINANCE,
});

function samplesOf({ image, size, toSheet }: PageOnRaster): Sample[] {
  const pixels = pixelsOf(image);
  return Array.from({ length: SAMPLES }).flatMap((_, i) => {
    const { x: u, y: v } = spreadPoint(i);
    const { x, y } = transformPoint(toSheet, { x: u * size.width, y: v * size.height });
    if (!(x >= 0 && x < image.width && y >= 0 && y < image.height)) return [];
    return { pixel: pixels[Math.floor(y) * image.width + Math.floor(x)], isOnRim: Math.min(u, v, 1 - u, 1 - v) < RIM };
  });
}

/** Of equally common values the greater wins, so the answer does not depend on which revision comes first. */
function commonest(values: readonly number[]): number {
  const counts = new Map<number, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].reduce((best, entry) => ((entry[1] - best[1] || entry[0] - best[0]) > 0 ? entry : best))[0];
}

function commonestColour(samples: readonly Sample[]): { pixel: number; isGrainy: boolean } {
  const pixels = samples.map(({ pixel }) => pixel);
  const bucket = commonest(pixels.map((pixel) => pixel & COLOUR_BUCKET_MASK));
  const shades = pixels.filter((pixel) => (pixel & COLOUR_BUCKET_MASK) === bucket);
  const pixel = commonest(shades);
  return { pixel, isGrainy: shades.filter((shade) => shade === pixel).length < shades.length / 2 };
}

function isPaperBeside(pixel: number, fill: number): boolean {
  const least = Math.max(DARK_LUMINANCE, luminanceOf(unpackPixel(fill)));
  return luminanceOf(unpackPixel(pixel)) > least && channelDistance(pixel, fill) > SHADES;
}

/**
 * The ground of pages that do not know their own: their commonest colour, unless paper shows around that, which makes
 * it a large fill. A grainy colour other than black is no fill, but a tinted sheet such as a blueprint on a scanner.
 */
export function detectSubstrate(pages: readonly PageOnRaster[]): Substrate {
  const samples = pages.flatMap(samplesOf);
  if (samples.length === 0) return substrateOf([255, 255, 255]);
  const { pixel, isGrainy } = commonestColour(samples);
  const isTintedSheet = isGrainy && channelDistance(pixel, BLACK) > SHADES;
  const rim = samples.filter(({ isOnRim }) => isOnRim);
  const paper = rim.filter((sample) => isPaperBeside(sample.pixel, pixel));
  const isFill = !isTintedSheet && paper.length > rim.length * PAPER_SHARE_OF_RIM;
  return substrateOf(unpackPixel(isFill ? commonestColour(paper).pixel : pixel));
}

/** Whether two pages on one raster differ nearly everywhere, because they are drawn on grounds of other colours. */
export function lieOnOtherGrounds([first, second]: readonly [PageOnRaster, PageOnRaster], tol: number): boolean {
  const [a, b] = [first, second].map((page) => packPixel(detectSubstrate([page]).background));
  if (channelDistance(a, b) <= tol) return false;
  const [pixelsA, pixelsB] = [first, second].map(({ image }) => pixelsOf(image));
  let balance = 0;
  for (let i = 0; i < pixelsA.length; i += SPOT_STEP) balance += channelDistance(pixelsA[i], pixelsB[i]) > tol ? 1 : -1;
  return balance > 0;
}
