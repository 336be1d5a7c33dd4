import type { RasterImage, Rgb, Substrate } from './model';

/** One word a pixel, red in the low byte: every machine that runs the program is little-endian. */
export const pixelsOf = ({ data }: RasterImage): Uint32Array =>
  new Uint32Array(data.buffer, data.byteOffset, data.length / 4);

export const packPixel = ([red, green, blue]: Rgb): number => (0xff000000 | (blue << 16) | (green << 8) | red) >>> 0;

/** The largest difference in any colour channel, 0 to 255. Taken from the background, it is the amount of ink. */
export function channelDistance(p: number, q: number): number {
  const red = Math.abs((p & 0xff) - (q & 0xff));
  const green = Math.abs(((p >> 8) & 0xff) - ((q >> 8) & 0xff));
  const blue = Math.abs(((p >> 16) & 0xff) - ((q >> 16) & 0xff));
  return Math.max(red, green, blue);
}

/** Reads "#rgb" and "#rrggbb"; anything else is black. */
export function parseHexColor(text: string): Rgb {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(text.trim())?.[1] ?? '000';
  const value = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return [value >> 16, (value >> 8) & 0xff, value & 0xff];
}

const SUBSTRATE_SAMPLES = 4096;
/** Stepping by the golden ratio spreads samples evenly and never falls in with a grid or a hatch. */
const SAMPLE_STEP = (Math.sqrt(5) - 1) / 2;
/** Drops the low bits of each channel, so that the grain of a scan counts as one colour. */
const COLOUR_BUCKET_MASK = 0xf0f0f0;
const DARK_LUMINANCE = 110;

export function substrateOf(background: Rgb): Substrate {
  const [red, green, blue] = background;
  return { background, isDarkSubstrate: 0.299 * red + 0.587 * green + 0.114 * blue < DARK_LUMINANCE };
}

/** The commonest colour of the images. */
export function detectSubstrate(images: readonly RasterImage[]): Substrate {
  const samples = images
    .map(pixelsOf)
    .flatMap((pixels) =>
      Array.from({ length: SUBSTRATE_SAMPLES }, (_, i) => pixels[Math.floor(((i * SAMPLE_STEP) % 1) * pixels.length)]),
    );
  const bucket = commonest(samples.map((pixel) => pixel & COLOUR_BUCKET_MASK));
  const pixel = commonest(samples.filter((sample) => (sample & COLOUR_BUCKET_MASK) === bucket));
  return substrateOf([pixel & 0xff, (pixel >> 8) & 0xff, (pixel >> 16) & 0xff]);
}

/** Of equally common values the greater wins, so the answer does not depend on which revision comes first. */
function commonest(values: readonly number[]): number {
  const counts = new Map<number, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].reduce((best, entry) => ((entry[1] - best[1] || entry[0] - best[0]) > 0 ? entry : best))[0];
}
