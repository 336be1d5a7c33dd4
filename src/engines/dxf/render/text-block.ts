import { clamp } from '#core/geometry';
import { type Matrix, multiply, translation } from '#core/matrix';
import { DIMENSION_LABEL_SHARE, type DimensionPicture } from '../geometry/dimension-picture';
import { heightOf, lineStepOf, textPlacement } from '../geometry/text-frame';
import { DEFAULT_WIDTH_FACTOR, type TextEntity } from '../model/entities';
import { wrapMTextLines } from '../text/mtext-layout';
import type { Easel } from './easel';
import type { TextBlock } from './surface';

/** As a share of the sheet's width. */
const UNSIZED_TEXT_HEIGHT = 0.01;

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
  const { along, up, frame } = splitScale(multiply(toSurface, textPlacement(text)));
  const height = heightOf(text) || (sheetWidth * UNSIZED_TEXT_HEIGHT) / up;
  const shownHeight = Math.max(height * up, rules.minTextHeight);
  const widthFactor = text.widthFactor || DEFAULT_WIDTH_FACTOR;
  return {
    lines: wrapMTextLines(text.text, text.isMText ? (text.boxWidth ?? 0) : 0, height, widthFactor),
    frame,
    height: shownHeight,
    widthFactor: (widthFactor * along) / up,
    fitWidth: (text.fitWidth ?? 0) * along,
    lineStep: shownHeight * lineStepOf(text),
    hMode: text.hMode ?? 'left',
    vMode: text.vMode ?? 'baseline',
  };
}

/** The label of a dimension without a block, a little above its line. */
export function layOutDimensionText(label: DimensionPicture['label'], toSurface: Matrix, easel: Easel): TextBlock {
  const { min, max, lift } = easel.rules.dimensionText;
  const block = layOutText({ ...label, height: 0 }, toSurface, easel);
  const height = clamp(easel.sheetWidth * DIMENSION_LABEL_SHARE, min, max);
  return { ...block, frame: multiply(block.frame, translation(0, lift)), height };
}
