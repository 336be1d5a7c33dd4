/** The drawing instructions by which other viewers show our comments. */

import { type PDFDict, PDFNumber } from '@cantoo/pdf-lib';
import { clamp, distance, lerp } from '#core/geometry';
import { fixed } from '#core/numbers';
import { hexRgb } from '#engines/pdf/colour';
import { dictAt, numbersAt, valueAt } from '#engines/pdf/objects';
import type { PageFrame } from '#engines/pdf/page-frame';
import { type MarkupSubtype, ruleOf } from './kinds';
import { cornersOf, type TextBox } from './marked-text';

/**
 * `noteAppearance` draws to the same 18 in plain numbers, so the two have to change together.
 */
export const NOTE_SIDE = 18;

/**
 * The content names the graphics state as `/Opacity gs`, so the resource must be filed under
 * exactly this key.
 */
export const OPACITY = 'Opacity';

/** The resource for it. Viewers apply a comment's opacity themselves only where it brings no picture of itself. */
export function opacityOf(annotation: PDFDict) {
  // A missing or non-numeric entry counts as opaque, and 1.7 becomes 1. Both `CA` for strokes and
  // `ca` for fills are set, so that lines and areas fade alike.
  const written = valueAt(annotation, 'CA');
  const share = written instanceof PDFNumber ? clamp(written.asNumber(), 0, 1) : 1;
  return { ExtGState: { [OPACITY]: { CA: share, ca: share } } };
}

/** In points. */
export function borderOf(annotation: PDFDict): number {
  // The width in `BS` wins over the third number of `Border`, and 1 is the last resort. A written
  // 0 is kept.
  const written = valueAt(dictAt(annotation, 'BS'), 'W');
  return written instanceof PDFNumber ? written.asNumber() : (numbersAt(annotation, 'Border')[2] ?? 1);
}

export function channelsOf(color: string): number[] {
  const { red, green, blue } = hexRgb(color);
  return [red, green, blue];
}

const operandsOf = (color: string): string =>
  channelsOf(color)
    .map((share) => fixed(share, 4))
    .join(' ');

/**
 * The frame is drawn half a point inside: its 0.9 wide stroke reaches from 0.05 to 17.95 and so
 * stays within the icon.
 */
export const noteAppearance = (color: string): string =>
  [
    `${operandsOf(color)} rg 0 0 18 18 re f`,
    '0.35 0.2 0.05 RG 0.9 w 0.5 0.5 17 17 re S',
    '4 5 m 14 5 l S',
    '4 9 m 14 9 l S',
    '4 13 m 11 13 l S',
  ].join('\n');

/** `boxes` are in points of the page as shown. A highlight needs the graphics state GS, which multiplies. */
export function markupAppearance(
  subtype: MarkupSubtype,
  boxes: readonly TextBox[],
  color: string,
  frame: PageFrame,
): string {
  const at = (x: number, y: number): string =>
    frame
      .f(x, y)
      .map((value) => fixed(value, 4))
      .join(' ');
  if (subtype === 'Highlight') {
    const areas = boxes.map(
      ({ x0, y0, x1, y1 }) => `${at(x0, y0)} m ${at(x1, y0)} l ${at(x1, y1)} l ${at(x0, y1)} l h f`,
    );
    return [`/GS gs ${operandsOf(color)} rg`, ...areas].join('\n');
  }
  const lines = boxes.map((box) => {
    const [upperStart, upperEnd, lowerStart, lowerEnd] = cornersOf(box);
    // The rule lies at `y` below the upper edge, taken as a share of the height: 9 of 10 gives 0.9
    // of the way down. Working with shares between corners lets it follow vertical text too. A box
    // without height divides by 1 instead of 0.
    const height = distance(upperStart, lowerStart);
    const { y, width } = ruleOf(subtype, height);
    const share = y / (height || 1);
    const [from, to] = [lerp(upperStart, lowerStart, share), lerp(upperEnd, lowerEnd, share)];
    // The width is in points, but the page counts in its own units: with a user unit of 2, one
    // point is written as 0.5.
    return `${fixed(width / frame.userUnit, 4)} w ${at(from.x, from.y)} m ${at(to.x, to.y)} l S`;
  });
  return [`${operandsOf(color)} RG`, ...lines].join('\n');
}
