/** A scan in black and white has its greys as dots: these are not letters, and what lies between them is not the ground. */
import type { Patch } from './painted';

/** The mean of each pixel and of those up to `reach` before and behind it, which lie `step` apart. */
function averaged({ data, width, height }: Patch, reach: number, step: number): Uint8ClampedArray {
  const means = new Uint8ClampedArray(4 * width * height);
  const length = step === 1 ? width : height;
  for (let pixel = 0; pixel < width * height; pixel++) {
    const at = step === 1 ? pixel % width : Math.floor(pixel / width);
    const [from, to] = [-Math.min(reach, at), Math.min(reach, length - 1 - at)];
    for (let channel = 0; channel < 4; channel++) {
      let sum = 0;
      for (let i = from; i <= to; i++) sum += data[4 * (pixel + i * step) + channel];
      means[4 * pixel + channel] = sum / (to - from + 1);
    }
  }
  return means;
}

/** As it looks from afar. `reach` is in pixels. */
export function blurred(patch: Patch, reach: number): Patch {
  const rows = { ...patch, data: averaged(patch, reach, 1) };
  return { ...rows, data: averaged(rows, reach, patch.width) };
}
