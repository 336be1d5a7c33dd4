/** No scanner lights all of a sheet alike, and a camera does so less. Ink is as much darker in the shade as its paper. */
import { clamp } from '#core/geometry';
import { solveSymmetric } from '#core/linear';
import { spreadPoint } from './spread-points';

const SAMPLES = 4096;
/** How far a shade may be off the light found so far and keep a quarter of its say. What stays off is ink, or a fill. */
const TOLERANCES = [24, 16, 12, 8, 8, 8, 8, 8];
/** Next to 1 for each sample: where hardly any paper shows, the light changes no more than it must. */
const INERTIA = 0.001;
const MOST_GAIN = 2;
const GAIN_BITS = 12;
/** In pixels, as a power of two: the light does not change within so many. */
const STRIDE_BITS = 4;

/** The light changes evenly, or bends once, over the whole sheet: filled areas have edges. Places are from -1 to 1. */
const termsAt = (x: number, y: number): number[] => [1, x, y, x * x, x * y, y * y];

interface Sample {
  terms: number[];
  /** Its green: light takes all channels alike. */
  shade: number;
}

const sumOf = (terms: readonly number[], light: readonly number[]): number =>
  terms.reduce((sum, term, i) => sum + term * light[i], 0);

/** How much of each term makes up the shades of the paper, whose commonest one is given. */
function lightOn(samples: readonly Sample[], commonest: number): number[] {
  let light = [commonest, 0, 0, 0, 0, 0];
  for (const tolerance of TOLERANCES) {
    const rows = light.map((_, i) => light.map((__, k) => (i === k ? INERTIA * samples.length : 0)));
    const right = [INERTIA * samples.length * commonest, 0, 0, 0, 0, 0];
    for (const { terms, shade } of samples) {
      const weight = 1 / (1 + ((shade - sumOf(terms, light)) / tolerance) ** 2) ** 2;
      for (const [i, term] of terms.entries()) {
        right[i] += weight * term * shade;
        for (const [k, other] of terms.entries()) rows[i][k] += weight * term * other;
      }
    }
    light = solveSymmetric(rows, right);
  }
  return light;
}

/** Gives the paper of a scan its lightest shade all over. Changes the pixels in place. */
export function evenLight(pixels: Uint32Array, width: number): void {
  const height = pixels.length / width;
  const counts = new Uint32Array(256);
  const samples = Array.from({ length: SAMPLES }, (_, i): Sample => {
    const { x, y } = spreadPoint(i);
    const shade = (pixels[Math.floor(y * height) * width + Math.floor(x * width)] >>> 8) & 0xff;
    counts[shade]++;
    return { terms: termsAt(2 * x - 1, 2 * y - 1), shade };
  });
  const light = lightOn(samples, counts.indexOf(Math.max(...counts)));
  const lightest = Math.min(0xff, Math.max(...samples.map(({ terms }) => sumOf(terms, light))));

  const gains = new Uint16Array(Math.ceil(width / 2 ** STRIDE_BITS));
  for (let y = 0; y < height; y++) {
    for (let i = 0; i < gains.length && y % 2 ** STRIDE_BITS === 0; i++) {
      const paper = sumOf(termsAt((2 * (i << STRIDE_BITS)) / width - 1, (2 * y) / height - 1), light);
      gains[i] = clamp(lightest / Math.max(1, paper), 1, MOST_GAIN) * 2 ** GAIN_BITS;
    }
    for (let x = 0, i = y * width; x < width; x++, i++) {
      const gain = gains[x >> STRIDE_BITS];
      const pixel = pixels[i];
      const red = Math.min(0xff, ((pixel & 0xff) * gain) >> GAIN_BITS);
      const green = Math.min(0xff, (((pixel >>> 8) & 0xff) * gain) >> GAIN_BITS);
      const blue = Math.min(0xff, (((pixel >>> 16) & 0xff) * gain) >> GAIN_BITS);
      pixels[i] = 0xff000000 | (blue << 16) | (green << 8) | red;
    }
  }
}
