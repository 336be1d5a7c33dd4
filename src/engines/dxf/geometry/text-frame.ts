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
import { TextAlign, TextMirror } from '../model/format';
import { FONT_SIZE, letteringWidth } from '../text/lettering';
import { wrapMTextLines } from '../text/mtext-layout';

const MIN_ROTATION = 0.001;

/** The share of the width that lies left of the anchor. */
const LEFT_OF_ANCHOR: Record<HorizontalMode, number> = { left: 0, center: 0.5, right: 1 };

/** Bottom and top about the anchor, with room for descenders and accents. */
const VERTICAL_EXTENT: Record<VerticalMode, (line: number, total: number) => [number, number]> = {
  top: (line, total) => [-total - 0.3 * line, 0.2 * line],
  middle: (line, total) => [-total / 2 - 0.3 * line, total / 2 + 0.2 * line],
  bottom: (line, total) => [0, total + 0.5 * line],
  baseline: (line, total) => [-0.3 * line, total + 0.2 * line],
};

function frameWidth(text: TextEntity, lines: readonly string[], height: number): number {
  const { fitWidth = 0, boxWidth = 0 } = text;
  if (fitWidth > 0) return fitWidth;
  const longest = lines.reduce((width, line) => Math.max(width, letteringWidth(line)), 1);
  const run = longest * height * (text.widthFactor || DEFAULT_WIDTH_FACTOR);
  return text.isMText ? Math.max(boxWidth, run) : run;
}

/** From one baseline to the next, in text heights. */
export const lineStepOf = ({ lineSpacing }: Pick<TextEntity, 'lineSpacing'>): number =>
  (lineSpacing || DEFAULT_LINE_SPACING) * FONT_SIZE;

/** A text that is aligned between two points keeps its proportions, so its length there gives its height. */
export function heightOf({ text, height, hAlign, fitWidth = 0 }: TextEntity): number {
  return hAlign === TextAlign.aligned && fitWidth > 0 ? fitWidth / Math.max(1, letteringWidth(text)) : height;
}

/** From the text's own axes, x along its baseline, to the coordinates it stands in. */
export function textPlacement(text: TextEntity): Matrix {
  const { x, y, mirrorFlags = 0 } = text;
  const mirror = scaling(mirrorFlags & TextMirror.backwards ? -1 : 1, mirrorFlags & TextMirror.upsideDown ? -1 : 1);
  return sequence(mirror, rotation(text.rotation ?? 0), translation(x, y));
}

/** An estimate that needs no font, so it is the same on every machine. */
export function textBox(text: TextEntity): Box {
  const height = positiveOr(heightOf(text), DEFAULT_TEXT_HEIGHT);
  const lines = wrapMTextLines(text.text, text.isMText ? (text.boxWidth ?? 0) : 0, text.height, text.widthFactor);
  const width = frameWidth(text, lines, height);
  const totalHeight = height + (lines.length - 1) * height * lineStepOf(text);
  const minX = -width * LEFT_OF_ANCHOR[text.hMode ?? 'left'];
  const [minY, maxY] = VERTICAL_EXTENT[text.vMode ?? 'baseline'](height, totalHeight);
  const { x, y, rotation: degrees = 0 } = text;
  if (Math.abs(degrees) <= MIN_ROTATION && !text.mirrorFlags)
    return { minX: x + minX, minY: y + minY, maxX: x + minX + width, maxY: y + maxY };
  return transformBox(textPlacement(text), { minX, minY, maxX: minX + width, maxY });
}
