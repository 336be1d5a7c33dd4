import { clamp, type Point } from '#core/geometry';
import { type Matrix, multiply, rotation, sequence, translation } from '#core/matrix';
import { DEFAULT_LINE_SPACING, DEFAULT_WIDTH_FACTOR, type TextEntity } from '../model/entities';
import { wrapMTextLines } from '../text/mtext-layout';
import type { Easel } from './easel';
import type { TextBlock } from './surface';

/** As shares of the sheet's width. */
const UNSIZED_TEXT_HEIGHT = 0.01;
const DIMENSION_TEXT_SIZE = 0.0095;

/** A map as the stretch along each of its axes, and what is left without that stretch. */
function splitScale([a, b, c, d, e, f]: Matrix): { along: number; up: number; frame: Matrix } {
  const along = Math.hypot(a, b);
  const up = Math.hypot(c, d);
  return { along, up, frame: [a / along, b / along, c / up, d / up, e, f] };
}

/** `toSurface` takes the coordinates the text stands in, a block's for instance, to the surface. */
export function layOutText(
  text: TextEntity,
  toSurface: Matrix,
  { rules, sheetWidth }: Pick<Easel, 'rules' | 'sheetWidth'>,
): TextBlock {
  const { along, up, frame } = splitScale(
    sequence(rotation(text.rotation ?? 0), translation(text.x, text.y), toSurface),
  );
  const height = text.height > 0 ? text.height : (sheetWidth * UNSIZED_TEXT_HEIGHT) / up;
  const widthFactor = text.widthFactor || DEFAULT_WIDTH_FACTOR;
  return {
    lines: wrapMTextLines(text.text, text.isMText ? (text.boxWidth ?? 0) : 0, height, widthFactor),
    frame,
    size: clamp(height * up * rules.text.sizePerHeight, rules.text.min, rules.text.max),
    widthFactor: (widthFactor * along) / up,
    fitWidth: (text.fitWidth ?? 0) * along,
    lineSpacing: text.lineSpacing || DEFAULT_LINE_SPACING,
    hMode: text.hMode ?? 'left',
    vMode: text.vMode ?? 'baseline',
  };
}

/** The label of a dimension without a block: just above `anchor`, a point of the surface, and upright on the page. */
export function layOutDimensionText(text: string, anchor: Point, { rules, matrix, sheetWidth }: Easel): TextBlock {
  const { min, max, lift, widthFactor } = rules.dimensionText;
  const [a, b, c, d] = splitScale(matrix).frame;
  return {
    lines: text.split('\n'),
    frame: multiply([a, b, c, d, anchor.x, anchor.y], translation(0, lift)),
    size: clamp(sheetWidth * DIMENSION_TEXT_SIZE, min, max),
    widthFactor,
    fitWidth: 0,
    lineSpacing: DEFAULT_LINE_SPACING,
    hMode: 'center',
    vMode: 'bottom',
  };
}
