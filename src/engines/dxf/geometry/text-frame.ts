import type { Box } from '#core/geometry';
import { type Matrix, rotation, scaling, sequence, transformBox, translation } from '#core/matrix';
import { positiveOr } from '#core/numbers';
import {
  DEFAULT_LINE_SPACING,
  DEFAULT_TEXT_HEIGHT,
  DEFAULT_WIDTH_FACTOR,
  type HorizontalMode,
  type TextEntity,
  type VerticalMode,
} from '../model/entities';
import { TextMirror } from '../model/format';
import { wrapMTextLines } from '../text/mtext-layout';

/** The width of an average character, in text heights. */
const CHARACTER_WIDTH = 0.62;
const WRAPPED_CHARACTER_WIDTH = 0.6;
const MIN_ROTATION = 0.001;

/** The share of the width that lies left of the anchor. */
const LEFT_OF_ANCHOR: Record<HorizontalMode, number> = { left: 0, center: 0.5, right: 1 };

/** Bottom and top about the anchor, with room for descenders and accents. */
const VERTICAL_EXTENT: Record<VerticalMode, (line: number, total: number) => [number, number]> = {
  top: (line, total) => [-total - 0.15 * line, 0.2 * line],
  middle: (_line, total) => [-0.55 * total, 0.55 * total],
  bottom: (line, total) => [-0.15 * line, total + 0.15 * line],
  baseline: (line, total) => [-0.25 * line, total + 0.15 * line],
};

function frameWidth(text: TextEntity, lines: readonly string[], height: number): number {
  const { fitWidth = 0, boxWidth = 0 } = text;
  if (fitWidth > 0) return fitWidth;
  const longest = lines.reduce((length, line) => Math.max(length, line.length), 1);
  const run = longest * height * (text.widthFactor || DEFAULT_WIDTH_FACTOR);
  return text.isMText && boxWidth > 0 ? Math.max(boxWidth, run * WRAPPED_CHARACTER_WIDTH) : run * CHARACTER_WIDTH;
}

/** From the text's own axes, x along its baseline, to the coordinates it stands in. */
export function textPlacement(text: TextEntity): Matrix {
  const { x, y, mirrorFlags = 0 } = text;
  const mirror = scaling(mirrorFlags & TextMirror.backwards ? -1 : 1, mirrorFlags & TextMirror.upsideDown ? -1 : 1);
  return sequence(mirror, rotation(text.rotation ?? 0), translation(x, y));
}

/** An estimate that needs no font, so it is the same on every machine. */
export function textBox(text: TextEntity): Box {
  const height = positiveOr(text.height, DEFAULT_TEXT_HEIGHT);
  const lines = wrapMTextLines(text.text, text.isMText ? (text.boxWidth ?? 0) : 0, text.height, text.widthFactor);
  const width = frameWidth(text, lines, height);
  const totalHeight = height + (lines.length - 1) * height * (text.lineSpacing || DEFAULT_LINE_SPACING);
  const minX = -width * LEFT_OF_ANCHOR[text.hMode ?? 'left'];
  const [minY, maxY] = VERTICAL_EXTENT[text.vMode ?? 'baseline'](height, totalHeight);
  const { x, y, rotation: degrees = 0 } = text;
  if (Math.abs(degrees) <= MIN_ROTATION && !text.mirrorFlags)
    return { minX: x + minX, minY: y + minY, maxX: x + minX + width, maxY: y + maxY };
  return transformBox(textPlacement(text), { minX, minY, maxX: minX + width, maxY });
}
