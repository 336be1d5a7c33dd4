import type { Point, Rect } from '#core/geometry';
import { calc3PointCircle } from '#engines/measure';
import { ACI } from '../model/palettes';
import { FONT_SIZE } from '../text/lettering';
import type { ExportedAnnotation, StudioMarkKind } from './review-records';
import { type Ink, LABEL_GAP, LABEL_HEIGHT, MEASUREMENT_INK, markupInk, type SheetWriter } from './sheet-writer';

/** Points. */
const TEXT_SIZE = 12;
const PIN_BOX = { width: 24, height: 30 };
const STAMP_TEXT = { size: 14, left: 6 };
/** As a share of the stamp's height, from its top. */
const STAMP_BASELINE = 0.65;

const MARKUP = markupInk(ACI.MAGENTA);
const STAMP = markupInk(ACI.GREEN);

export const annotationRect = ({ x = 0, y = 0, w = 0, h = 0 }: ExportedAnnotation, pageHeight: number): Rect => ({
  x,
  y: pageHeight - (y + h),
  w,
  h,
});

/** A mark on its sheet, which has y up. */
interface PlacedMark {
  readonly mark: ExportedAnnotation;
  readonly rect: Rect;
  readonly points: Point[];
  at(left: number, top: number): Point;
}

type MarkWriter = (out: SheetWriter, placed: PlacedMark) => void;

const writeBox: MarkWriter = (out, { rect }) => out.rectangle(rect, MARKUP);

const writePath: MarkWriter = (out, { mark, points }) => out.polyline(points, mark.closed ?? false, MARKUP);

const lineWriter =
  (ink: Ink): MarkWriter =>
  (out, { mark, at }) => {
    const { x = 0, y = 0, x1 = x, y1 = y, x2 = x1, y2 = y1, text } = mark;
    out.callout(at(x1, y1), at(x2, y2), text, ink);
  };

function writeValue(out: SheetWriter, text: string | undefined, { x, y }: Point): void {
  out.text(text, { x, y: y + LABEL_GAP }, LABEL_HEIGHT, MEASUREMENT_INK);
}

const measuredPathWriter =
  (closed: boolean): MarkWriter =>
  (out, { mark, points }) => {
    if (points.length < 2) return;
    out.polyline(points, closed, MEASUREMENT_INK);
    writeValue(out, mark.text, points[closed ? 0 : 1]);
  };

const WRITERS: Readonly<Record<StudioMarkKind, MarkWriter>> = {
  rect: writeBox,
  highlight: writeBox,
  whiteout: writeBox,
  redact: writeBox,
  checkmk: writeBox,
  crossmk: writeBox,
  image: writeBox,
  circle: (out, { rect: { x, y, w, h } }) => out.circle({ x: x + w / 2, y: y + h / 2 }, Math.max(w, h) / 2, MARKUP),
  cloud: (out, { mark, rect }) => out.cloud(rect, mark.revText || 'REV', markupInk(ACI.RED)),
  line: lineWriter(MARKUP),
  arrow: lineWriter(MARKUP),
  leader: lineWriter(MARKUP),
  poly: writePath,
  draw: writePath,
  text(out, { mark: { x = 0, y = 0, text, size }, at }) {
    const height = size || TEXT_SIZE;
    out.text(text, at(x, y + height), height / FONT_SIZE, markupInk(ACI.YELLOW));
  },
  pin(out, { mark: { x = 0, y = 0, w, h, pinNum, text }, at }) {
    out.pin(at(x + (w || PIN_BOX.width) / 2, y + (h || PIN_BOX.height)), pinNum, text);
  },
  fai(out, { mark, rect: { x, y, w, h } }) {
    const label = `#${mark.charNo ?? 1} ${mark.reqText ?? ''}`.trim();
    out.badge({ x: x + w / 2, y: y + h / 2 }, w / 2, label, markupInk(ACI.RED));
  },
  stamp(out, { mark: { x = 0, y = 0, h = 0, text, fs }, rect, at }) {
    out.rectangle(rect, STAMP);
    const baseline = at(x + STAMP_TEXT.left, y + STAMP_BASELINE * h);
    out.text(text || 'APPROVED', baseline, (fs || STAMP_TEXT.size) / FONT_SIZE, STAMP);
  },
  meas: lineWriter(MEASUREMENT_INK),
  area: measuredPathWriter(true),
  angle: measuredPathWriter(false),
  rad3(out, { mark, points }) {
    const { cx: x, cy: y, r, valid } = calc3PointCircle(...points);
    if (!valid) return;
    out.circle({ x, y }, r, MEASUREMENT_INK);
    writeValue(out, mark.text, { x, y });
  },
};

export function writeAnnotation(out: SheetWriter, mark: ExportedAnnotation, pageHeight: number): void {
  const at = (left: number, top: number): Point => ({ x: left, y: pageHeight - top });
  const points = (mark.pts ?? []).map(([left, top]) => at(left, top));
  WRITERS[mark.t](out, { mark, rect: annotationRect(mark, pageHeight), points, at });
}
