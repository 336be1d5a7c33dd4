/*
 * Places and paints text records and stamps. A text is turned first, then gets its optional box,
 * then its lines, which are set in a horizontally scaled plane and may be justified, underlined or
 * struck through. Line positions come from `placeLines`, which measures with the same font that
 * the painter sets on the context. Stamps are a border with one centred line of text, which may be
 * wider than the border and is therefore reported as overhang.
 */
import type { Context2D } from '#core/context-2d';
import { cssFam } from '#platform/fonts/catalog';
import { setFont, textWidth } from '#platform/fonts/metrics';
import {
  centredOn,
  centreOf,
  fontOf,
  fontSizeOf,
  lineHeightOf,
  measureTextBox,
  stretchOf,
  textBox,
  turnOfText,
} from '../annotations/geometry';
import { type AnnOf, BASE, DEFAULT_STAMP_FONT_SIZE, type TextAnn } from '../annotations/types';
import type { Painter } from './painter';
import { fillAndOutline, fillCentredText, roundRectPath, strokePolylines, strokeRoundRect } from './primitives';

/** A line that fills more of the box than this is not worth spreading. */
const JUSTIFY_BELOW = 0.95;
/**
 * The share of a line's free space that goes before it: in a box of 200, a centred line of 120
 * starts 40 in.
 */
const SLACK_BEFORE_LINE = { left: 0, justify: 0, center: 0.5, right: 1 };
const UNDERLINE_DROP = 0.12;
const STRIKE_RISE = 0.3;

/**
 * Needs at least two words, since the gap is divided among the spaces between them. Words of 50,
 * 30 and 40 in a box of 200 get gaps of (200 - 120) / 2 = 40.
 */
function spreadWords(context: Context2D, text: TextAnn, words: string[], boxWidth: number, baseline: number): void {
  const widths = words.map((word) => textWidth(fontOf(text), word));
  const gap = (boxWidth - widths.reduce((sum, width) => sum + width)) / (words.length - 1);
  let x = text.x;
  for (const [i, word] of words.entries()) {
    context.fillText(word, x, baseline);
    x += widths[i] + gap;
  }
}

interface PlacedLine {
  readonly line: string;
  readonly x: number;
  readonly baseline: number;
  readonly width: number;
}

export function placeLines(text: TextAnn): PlacedLine[] {
  const stretch = stretchOf(text);
  const { width: boxWidth, lines } = measureTextBox(text);
  return lines.map((line, i) => {
    const width = stretch * textWidth(fontOf(text), line);
    const slack = (boxWidth - width) * SLACK_BEFORE_LINE[text.align ?? 'left'];
    // Line height is a multiple of the font size: at size 10 and a line height of 1.2, baselines
    // are 12 apart.
    const baseline = text.y + fontSizeOf(text) * (BASE + i * lineHeightOf(text));
    return { line, x: text.x + slack, baseline, width };
  });
}

/** In a plane where the letters have their own width. */
function paintLines(context: Context2D, { stretch, room, ...text }: TextAnn): void {
  // Scales about the text's left edge, which stays put: with x = 100 and a stretch of 1.4, a point
  // at 110 lands on 114. `stretch` and `room` are left out of `text`, so the measuring below does
  // not apply them a second time.
  context.translate(text.x, 0);
  context.scale(stretchOf({ ...text, stretch, room }), 1);
  context.translate(-text.x, 0);
  const size = fontSizeOf(text);
  const lines = placeLines(text);
  const boxWidth = measureTextBox(text).width;
  for (const [i, { line, x, baseline, width }] of lines.entries()) {
    const words = line.trim().split(/\s+/);
    // The last line keeps its normal spacing, as does a single word; an empty line also counts as
    // one word here.
    const spreadable = i < lines.length - 1 && words.length > 1 && width < JUSTIFY_BELOW * boxWidth;
    if (text.align === 'justify' && spreadable) spreadWords(context, text, words, boxWidth, baseline);
    else context.fillText(line, x, baseline);

    const rule = (y: number): void =>
      strokePolylines(context, [
        { x, y },
        { x: x + width, y },
      ]);
    if (line && text.underline) rule(baseline + UNDERLINE_DROP * size);
    if (line && text.strike) rule(baseline - STRIKE_RISE * size);
  }
}

export const textPainter: Painter<'text'> = {
  paint(context, text) {
    // Must come before the box and the lines, so that both turn together.
    if (text.angle) context.transform(...turnOfText(text));
    if (text.bgBox) {
      context.save();
      roundRectPath(context, textBox(text), 6);
      fillAndOutline(context, { fill: text.bgColor || '#fffbeb', outline: text.color || '#e11d48', width: 1.2 });
      context.restore();
    }
    setFont(context, fontOf(text));
    context.textAlign = 'left';
    context.textBaseline = 'alphabetic';
    // Thickness of the underline and the strike: 1.4 at size 20, and never below 1.
    context.lineWidth = Math.max(1, 0.07 * fontSizeOf(text));
    paintLines(context, text);
  },
};

export const STAMP_BORDER = 3;

export const stampFontSize = (stamp: AnnOf<'stamp'>): number => stamp.fs || DEFAULT_STAMP_FONT_SIZE;

export const stampFont = (size: number, family?: string): string => `bold ${size}px ${cssFam(family)}`;

export const stampPainter: Painter<'stamp'> = {
  paint(context, stamp) {
    context.lineWidth = STAMP_BORDER;
    strokeRoundRect(context, stamp, 7);
    const font = stampFont(stampFontSize(stamp), stamp.fam);
    fillCentredText(context, stamp.text, centreOf(stamp), font, stamp.color || '#000000');
  },
  overhang(stamp) {
    const size = stampFontSize(stamp);
    // The height allows for one line: 30 at size 20.
    return [centredOn(centreOf(stamp), textWidth(stampFont(size, stamp.fam), stamp.text), 1.5 * size)];
  },
};
