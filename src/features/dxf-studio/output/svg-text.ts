/*
 * Turns a text entity into one SVG text element, with a tspan for each line if there are several.
 * The layout engine first places the text on the sheet and answers its lines, its lengths and a
 * frame of two axes and an anchor. Lengths above the font size cap are then divided by a
 * magnification, which the transform about the anchor multiplies back in.
 */
import { about, IDENTITY, type Matrix, multiply, scaling } from '#core/matrix';
import { positiveOr, roundTo } from '#core/numbers';
import type { TextEntity } from '#engines/dxf';
import { CANVAS_RULES } from '#engines/dxf/render/easel';
import { firstBaselineDrop } from '#engines/dxf/render/surface';
import { layOutText } from '#engines/dxf/render/text-block';
import { FONT_SIZE } from '#engines/dxf/text/lettering';
import { decimal, escapeXml, tag } from './svg-markup';

const FONT_FAMILY = 'Segoe UI, Arial, sans-serif';
const UNSIZED_HEIGHT = 3;
/** Viewers cap the font size, so larger text is set at this size and magnified. */
const MAX_FONT_SIZE = 1000;
const MATRIX_DECIMALS = 9;
const ANCHORS = { left: undefined, center: 'middle', right: 'end' };
const TO_SCALE = { rules: { ...CANVAS_RULES, minTextHeight: 0 }, sheetWidth: 0 };

function transformOf(matrix: Matrix): string | undefined {
  // Rounding turns the tiny remainders of a rotation into 0, so upright text compares equal to the
  // identity and gets no transform.
  const terms = matrix.map((term) => roundTo(term, MATRIX_DECIMALS));
  return terms.every((term, index) => term === IDENTITY[index]) ? undefined : `matrix(${terms.join(' ')})`;
}

/** Two decimals, and more for text so small that two would lose it. */
const fontSize = (size: number): string => (size < 0.1 ? size.toPrecision(2) : decimal(size, 2));

export function textElement(text: TextEntity, toSheet: Matrix, color: string): string {
  const toScale = layOutText({ ...text, height: positiveOr(text.height, UNSIZED_HEIGHT) }, toSheet, TO_SCALE);
  const { lines, frame, hMode } = toScale;
  // A height of 20000 asks for a font size of 28000, so it is set at 1000 and magnified 28 times.
  const magnification = Math.max(1, (toScale.height * FONT_SIZE) / MAX_FONT_SIZE);
  const [height, lineStep, fitWidth] = [toScale.height, toScale.lineStep, toScale.fitWidth].map(
    (length) => length / magnification,
  );
  const isFitted = lines.length === 1 && fitWidth > 0;
  const [a, b, c, d, x, y] = frame;
  const baseline = y + firstBaselineDrop({ ...toScale, height, lineStep });
  // A fitted line gets its width from textLength; stretching it as well would apply the width
  // twice.
  const stretch = isFitted ? 1 : toScale.widthFactor;
  const lineElement = (line: string, index: number): string =>
    tag('tspan', { x, y: baseline + index * lineStep }, escapeXml(line));
  return tag(
    'text',
    {
      x,
      y: baseline,
      fill: color,
      'font-family': FONT_FAMILY,
      'font-size': fontSize(height * FONT_SIZE),
      'text-anchor': ANCHORS[hMode],
      ...(isFitted && { textLength: fitWidth, lengthAdjust: 'spacingAndGlyphs' }),
      // Glyphs are set with y down.
      transform: transformOf(
        about({ x, y }, multiply([a, b, c, d, 0, 0], scaling(stretch * magnification, -magnification))),
      ),
    },
    lines.length === 1 ? escapeXml(lines[0]) : lines.map(lineElement).join(''),
  );
}
