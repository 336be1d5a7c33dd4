import type { RasterImage, Rgb } from './model';

/** One word a pixel, red in the low byte: every machine that runs the program is little-endian. */
export const pixelsOf = ({ data }: RasterImage): Uint32Array =>
  new Uint32Array(data.buffer, data.byteOffset, data.length / 4);

export const packPixel = ([red, green, blue]: Rgb): number => (0xff000000 | (blue << 16) | (green << 8) | red) >>> 0;

export const unpackPixel = (pixel: number): Rgb => [pixel & 0xff, (pixel >> 8) & 0xff, (pixel >> 16) & 0xff];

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
