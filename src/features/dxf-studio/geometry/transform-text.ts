import { distance } from '#core/geometry';
import { determinant, type Matrix, transformPoint } from '#core/matrix';
import {
  DEFAULT_TEXT_HEIGHT,
  DEFAULT_WIDTH_FACTOR,
  type HorizontalMode,
  type TextEntity,
  type VerticalMode,
} from '#engines/dxf';
import { withRelativeHeights } from '#engines/dxf/text/mtext-codes';
import { motionOf, transformVector } from './motion';
import { ORIGIN, polarPoint, signedHeading } from './points';

const OTHER_END: Record<HorizontalMode, HorizontalMode> = { left: 'right', center: 'center', right: 'left' };
const OTHER_EDGE: Record<VerticalMode, VerticalMode> = {
  baseline: 'top',
  bottom: 'top',
  middle: 'middle',
  top: 'bottom',
};

export function moveTextAnchor(text: TextEntity, matrix: Matrix): void {
  Object.assign(text, transformPoint(matrix, text));
  if (text.x2 === undefined || text.y2 === undefined) return;
  const second = transformPoint(matrix, { x: text.x2, y: text.y2 });
  text.x2 = second.x;
  text.y2 = second.y;
}

/** The heights that its formatting states keep their proportion. */
export function setTextHeight(text: TextEntity, height: number): void {
  const before = text.height || DEFAULT_TEXT_HEIGHT;
  text.height = height;
  if (height === before) return;
  if (text.isMText && text.rawText) text.rawText = withRelativeHeights(text.rawText, text.rawHeight || before);
  if (text.rawHeight) text.rawHeight *= height / before;
}

export function resizeText(text: TextEntity, along: number, across: number): void {
  setTextHeight(text, (text.height || DEFAULT_TEXT_HEIGHT) * across);
  if (text.fitWidth) text.fitWidth *= along;
  if (text.boxWidth) text.boxWidth *= along;
  if (along === across) return;
  text.rawWidthFactor = (((text.rawWidthFactor ?? text.widthFactor) || 1) * along) / across;
  text.widthFactor = ((text.widthFactor || DEFAULT_WIDTH_FACTOR) * along) / across;
}

/** Puts a text where `matrix` would draw it. Mirrored text covers the same place, but reads forwards. */
export function placeText(text: TextEntity, matrix: Matrix): void {
  const { rotation = 0 } = text;
  const baseline = transformVector(matrix, polarPoint(ORIGIN, 1, rotation));
  const upright = transformVector(matrix, polarPoint(ORIGIN, 1, rotation + 90));
  const scale = motionOf(matrix)?.scale;
  moveTextAnchor(text, matrix);
  resizeText(text, scale ?? distance(ORIGIN, baseline), scale ?? distance(ORIGIN, upright));
  text.rotation = signedHeading(ORIGIN, baseline);
  if (determinant(matrix) > 0) return;
  if (text.rotation > -90 && text.rotation <= 90) {
    text.vMode = OTHER_EDGE[text.vMode ?? 'baseline'];
  } else {
    text.rotation = signedHeading(baseline, ORIGIN);
    text.hMode = OTHER_END[text.hMode ?? 'left'];
  }
}
