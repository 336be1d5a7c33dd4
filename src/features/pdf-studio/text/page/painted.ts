/** Draws a part of a page and notes what paints there, mark by mark, so that some marks can be taken off the next time. */
import type { PDFPageProxy } from 'pdfjs-dist';
import {
  type Box,
  boxContains,
  boxIntersection,
  boxToRect,
  type Point,
  padBox,
  type Rect,
  rectToBox,
  scaleRect,
  toDegrees,
  wholePixels,
} from '#core/geometry';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';

/** Part of the page in pixels. */
export interface Patch {
  /** Red, green, blue and opacity of each pixel. */
  readonly data: ArrayLike<number>;
  readonly width: number;
  readonly height: number;
  /** Its top left corner, in points of the page. */
  readonly x: number;
  readonly y: number;
  /** Pixels per point. */
  readonly scale: number;
}

export interface Mark {
  /** Its place among all that the page paints. */
  readonly number: number;
  /** Unknown for patterns. */
  readonly colour?: string;
  /** Where it paints, roughly, in points of the page. */
  readonly box: Box;
}

/** A letter set in a font: where it stands on its baseline, and its direction in degrees. */
export interface SetLetter extends Omit<Mark, 'box'> {
  readonly at: Point;
  readonly angle: number;
}

export interface Drawing {
  readonly patch: Patch;
  readonly letters: readonly SetLetter[];
  /** Lines and fills. Letters may be drawn with them too. */
  readonly marks: readonly Mark[];
  /** What the marks taken off would have painted, as pixels of the patch. */
  readonly takenOff: ReadonlyMap<number, readonly number[]>;
}

/** The renderer's boxes of its operations, as shares of the canvas and rounded outwards to a step. */
interface OperationBoxes {
  isEmpty(operation: number): boolean;
  minX(operation: number): number;
  minY(operation: number): number;
  maxX(operation: number): number;
  maxY(operation: number): number;
}
const BOX_STEP = 1 / 256;

/** In the sum of the three channels. */
const LEAST_CHANGE = 18;

const PAINTERS = ['fill', 'stroke', 'fillText', 'strokeText'] as const;

/** What a transparent ink looks like on paper. */
const onWhite = (colour: string, opacity: number): string =>
  colour.replace(/[0-9a-f]{2}/gi, (channel) => {
    const value = Math.round(255 - opacity * (255 - Number.parseInt(channel, 16)));
    return value.toString(16).padStart(2, '0');
  });

/** Lets `take` do the painting of each mark. */
function watch(
  context: CanvasRenderingContext2D,
  take: (painter: (typeof PAINTERS)[number], values: readonly unknown[], paint: () => void) => void,
): void {
  for (const painter of PAINTERS) {
    const paint = context[painter];
    const watched = (...values: unknown[]): void => take(painter, values, () => Reflect.apply(paint, context, values));
    Object.assign(context, { [painter]: watched });
  }
}

/** Paints, answers which pixels within the box that changes, and takes it back. */
function paintAndTakeOff(context: CanvasRenderingContext2D, { x, y, w, h }: Rect, paint: () => void): number[] {
  const before = context.getImageData(x, y, w, h);
  paint();
  const { data } = context.getImageData(x, y, w, h);
  context.putImageData(before, x, y);
  const changed: number[] = [];
  for (let pixel = 0; pixel < w * h; pixel++) {
    const change = [0, 1, 2].reduce(
      (sum, channel) => sum + Math.abs(data[4 * pixel + channel] - before.data[4 * pixel + channel]),
      0,
    );
    if (change >= LEAST_CHANGE) changed.push((y + Math.floor(pixel / w)) * context.canvas.width + x + (pixel % w));
  }
  return changed;
}

export async function drawPart(
  page: PDFPageProxy,
  area: Rect,
  scale: number,
  toTakeOff: readonly Mark[] = [],
): Promise<Drawing> {
  const { x, y, w, h } = wholePixels(rectToBox(scaleRect(area, scale)));
  const canvas = createCanvas(w, h);
  const whole = { minX: 0, minY: 0, maxX: w, maxY: h };
  const visible = rectToBox({ x: x / scale, y: y / scale, w: w / scale, h: h / scale });
  const letters: SetLetter[] = [];
  const others: (Omit<Mark, 'box'> & { operation: number })[] = [];
  const boxes = new Map(toTakeOff.map(({ number, box }) => [number, box]));
  const takenOff = new Map<number, number[]>();
  let [count, operation] = [0, 0];
  try {
    const context = contextOf(canvas, { alpha: false, willReadFrequently: true });
    watch(context, (painter, [, left, base], paint) => {
      const number = count++;
      const box = boxes.get(number);
      if (box) {
        const { minX, minY, maxX, maxY } = rectToBox(scaleRect(boxToRect(box), scale));
        const reach = boxIntersection({ minX: minX - x, minY: minY - y, maxX: maxX - x, maxY: maxY - y }, whole);
        const rect = wholePixels(padBox(reach, 1));
        takenOff.set(number, rect.w > 0 && rect.h > 0 ? paintAndTakeOff(context, rect, paint) : []);
        return;
      }
      paint();
      const style = painter.startsWith('fill') ? context.fillStyle : context.strokeStyle;
      const colour = typeof style === 'string' ? onWhite(style, context.globalAlpha) : undefined;
      if (typeof left === 'number' && typeof base === 'number') {
        const transform = context.getTransform();
        const at = transform.transformPoint({ x: left, y: base });
        const point = { x: (at.x + x) / scale, y: (at.y + y) / scale };
        const angle = toDegrees(Math.atan2(transform.b, transform.a));
        if (boxContains(visible, point)) letters.push({ number, colour, at: point, angle });
      } else {
        others.push({ number, colour, operation });
      }
    });
    // The renderer records the boxes of a page only once, unless it is made to forget them.
    page.recordedBBoxes = null;
    await page.render({
      canvas,
      viewport: page.getViewport({ scale, offsetX: -x, offsetY: -y }),
      background: '#ffffff',
      recordOperations: true,
      operationsFilter(index) {
        operation = index;
        return true;
      },
    }).promise;
    const recorded: OperationBoxes | null = page.recordedBBoxes;
    const marks = others.flatMap(({ operation: index, ...mark }): Mark[] => {
      if (!recorded || recorded.isEmpty(index)) return [];
      const box = {
        minX: (x + w * recorded.minX(index)) / scale,
        minY: (y + h * recorded.minY(index)) / scale,
        maxX: (x + w * (recorded.maxX(index) - BOX_STEP)) / scale,
        maxY: (y + h * (recorded.maxY(index) - BOX_STEP)) / scale,
      };
      return [{ ...mark, box }];
    });
    const { data } = context.getImageData(0, 0, w, h);
    return { patch: { data, width: w, height: h, x: x / scale, y: y / scale, scale }, letters, marks, takenOff };
  } finally {
    page.recordedBBoxes = null;
    releaseCanvas(canvas);
  }
}
