import { type RGB, rgb } from '@cantoo/pdf-lib';

/** "#abc" or "#aabbcc" as the writer's colour; anything else is black. */
export function hexRgb(colour = ''): RGB {
  const digits = /^#[0-9a-f]{3}$/i.test(colour) ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour;
  if (!/^#[0-9a-f]{6}$/i.test(digits)) return rgb(0, 0, 0);
  const channel = (at: number): number => Number.parseInt(digits.slice(at, at + 2), 16) / 255;
  return rgb(channel(1), channel(3), channel(5));
}
