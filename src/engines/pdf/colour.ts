import { type RGB, rgb } from '@cantoo/pdf-lib';
import { contrastOf } from '#core/colour';
import { clamp } from '#core/geometry';

/** "#abc" or "#aabbcc" as the writer's colour; anything else is black. */
export function hexRgb(colour = ''): RGB {
  const digits = /^#[0-9a-f]{3}$/i.test(colour) ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour;
  if (!/^#[0-9a-f]{6}$/i.test(digits)) return rgb(0, 0, 0);
  const channel = (at: number): number => Number.parseInt(digits.slice(at, at + 2), 16) / 255;
  return rgb(channel(1), channel(3), channel(5));
}

/** Written as a grey, as red, green and blue, or as the four inks of a printer. Any other count is no colour. */
export function colourOfShares(shares: readonly number[]): RGB | undefined {
  if (![1, 3, 4].includes(shares.length)) return undefined;
  const [first, second = first, third = first, black = 0] = shares.map((share) => clamp(share, 0, 1));
  if (shares.length < 4) return rgb(first, second, third);
  const [red, green, blue] = [first, second, third].map((ink) => (1 - ink) * (1 - black));
  return rgb(red, green, blue);
}

/** For letters of ordinary size, as the accessibility guidelines have it. */
const LEAST_CONTRAST = 4.5;

/** The first colour that can be read on a ground. Where white cannot, black can. */
export const readableOn = (ground: RGB, ...inks: RGB[]): RGB =>
  inks.find((ink) => contrastOf(ink, ground) >= LEAST_CONTRAST) ?? rgb(0, 0, 0);
