import type { Point, Rect } from '#core/geometry';
import { ACI } from '../model/palettes';
import { FONT_SIZE } from '../text/lettering';
import type { ExportedAnnotation } from './review-records';
import { MEASUREMENT_INK, markupInk, type SheetWriter } from './sheet-writer';

/** Points. */
const TEXT_SIZE = 12;
const PIN_BOX = { width: 24, height: 30 };
const STAMP_TEXT = { size: 14, left: 6 };
/** As a share of the stamp's height, from its top. */
const STAMP_BASELINE = 0.65;

export const annotationRect = ({ x = 0, y = 0, w = 0, h = 0 }: ExportedAnnotation, pageHeight: number): Rect => ({
  x,
  y: pageHeight - (y + h),
  w,
  h,
});

export function writeAnnotation(out: SheetWriter, annotation: ExportedAnnotation, pageHeight: number): void {
  const { x = 0, y = 0, w = 0, h = 0, text } = annotation;
  const at = (left: number, top: number): Point => ({ x: left, y: pageHeight - top });
  const rect = annotationRect(annotation, pageHeight);
  const ink = markupInk(ACI.MAGENTA);

  switch (annotation.t) {
    case 'rect':
    case 'highlight':
    case 'whiteout':
    case 'redact':
      out.rectangle(rect, ink);
      break;
    case 'circle':
      out.circle(at(x + w / 2, y + h / 2), Math.max(w, h) / 2, ink);
      break;
    case 'line':
    case 'arrow':
    case 'leader':
    case 'meas': {
      const { x1 = x, y1 = y, x2 = x1, y2 = y1 } = annotation;
      out.callout(at(x1, y1), at(x2, y2), text, annotation.t === 'meas' ? MEASUREMENT_INK : ink);
      break;
    }
    case 'poly':
    case 'draw': {
      const points = (annotation.pts ?? []).map(([left, top]) => at(left, top));
      out.polyline(points, annotation.closed ?? false, ink);
      break;
    }
    case 'cloud':
      out.cloud(rect, annotation.revText || 'REV', markupInk(ACI.RED));
      break;
    case 'text': {
      const size = annotation.size || TEXT_SIZE;
      out.text(text, at(x, y + size), size / FONT_SIZE, markupInk(ACI.YELLOW));
      break;
    }
    case 'pin':
      out.pin(at(x + (w || PIN_BOX.width) / 2, y + (h || PIN_BOX.height)), annotation.pinNum, text);
      break;
    case 'stamp': {
      const baseline = at(x + STAMP_TEXT.left, y + STAMP_BASELINE * h);
      out.rectangle(rect, markupInk(ACI.GREEN));
      out.text(text || 'APPROVED', baseline, (annotation.fs || STAMP_TEXT.size) / FONT_SIZE, markupInk(ACI.GREEN));
      break;
    }
  }
}
