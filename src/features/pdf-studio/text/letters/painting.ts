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
  type Size,
  scaleRect,
  wholePixels,
} from '#core/geometry';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { loadPdfRenderer } from '#platform/pdf-renderer';
import type { Patch } from './pixels';
import { DRAWING, type Layer, watchCanvases } from './watched-canvases';

export interface Mark {
  /** Its place among all that the page paints. */
  readonly number: number;
  /** Unknown for patterns. */
  readonly colour?: string;
  /** Where it paints, roughly, in points of the page. */
  readonly box: Box;
  /** What it is painted on, unless that is the drawing itself. */
  readonly layer?: Layer;
}

/** A letter set in a font, or a part of it: where it stands on its baseline, and its direction in degrees. */
export interface SetLetter extends Omit<Mark, 'box'> {
  readonly at: Point;
  readonly angle: number;
}

export interface Drawing {
  readonly patch: Patch;
  readonly letters: readonly SetLetter[];
  /** Lines and fills. A plotter draws its letters with them too. */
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

/** Black on a canvas that was still clear changes the opacity alone. */
export const isChangedAt = (pixel: number, before: ArrayLike<number>, after: ArrayLike<number>): boolean =>
  [0, 1, 2, 3].reduce((sum, channel) => sum + Math.abs(after[4 * pixel + channel] - before[4 * pixel + channel]), 0) >=
  LEAST_CHANGE;

/** What a transparent ink looks like on paper. */
const onWhite = (colour: string, opacity: number): string =>
  colour.replace(/[0-9a-f]{2}/gi, (channel) => {
    const value = Math.round(255 - opacity * (255 - Number.parseInt(channel, 16)));
    return value.toString(16).padStart(2, '0');
  });

/** Paints, answers which pixels of the drawing within the box that changes, and takes it back. */
function paintAndTakeOff(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: Rect,
  paint: () => void,
  pixelAt: (x: number, y: number) => number,
): number[] {
  const before = context.getImageData(x, y, w, h);
  paint();
  const { data } = context.getImageData(x, y, w, h);
  context.putImageData(before, x, y);
  const changed: number[] = [];
  for (let pixel = 0; pixel < w * h; pixel++) {
    if (isChangedAt(pixel, before.data, data)) changed.push(pixelAt(x + (pixel % w), y + Math.floor(pixel / w)));
  }
  return changed;
}

/** Where a mark paints on its own canvas, in pixels. */
function pixelsOf({ box, layer = DRAWING }: Mark, corner: Point, scale: number, { width, height }: Size): Rect {
  const { x, y, w, h } = scaleRect(boxToRect(box), scale);
  const painted = { x: x - corner.x - layer.x, y: y - corner.y - layer.y, w, h };
  const reach = boxIntersection(rectToBox(painted), { minX: 0, minY: 0, maxX: width, maxY: height });
  return wholePixels(padBox(reach, 1));
}

interface Painted {
  readonly number: number;
  readonly canvas: HTMLCanvasElement;
  readonly style: string | CanvasGradient | CanvasPattern;
  readonly opacity: number;
}

/** Without its comments, which can be deleted: the yellow of a highlight is not the colour of the paper. */
export async function drawPart(
  page: PDFPageProxy,
  area: Rect,
  scale: number,
  toTakeOff: readonly Mark[] = [],
): Promise<Drawing> {
  const [{ AnnotationMode }, comments] = await Promise.all([loadPdfRenderer(), page.getAnnotations()]);
  // In another mode the renderer reads the page anew, so that is for pages that need it.
  const annotationMode = comments.length > 0 ? AnnotationMode.DISABLE : AnnotationMode.ENABLE;
  const { x, y, w, h } = wholePixels(rectToBox(scaleRect(area, scale)));
  const canvas = createCanvas(w, h);
  const visible = rectToBox({ x: x / scale, y: y / scale, w: w / scale, h: h / scale });
  const letters: (Painted & { at: Point; angle: number })[] = [];
  const others: (Painted & { operation: number })[] = [];
  const unwanted = new Map(toTakeOff.map((mark) => [mark.number, mark]));
  const takenOff = new Map<number, number[]>();
  let [count, operation] = [0, 0];
  try {
    const drawing = contextOf(canvas, { alpha: false, willReadFrequently: true });
    const take: Parameters<typeof watchCanvases>[1] = (context, painter, paint, pen) => {
      const number = count++;
      const mark = unwanted.get(number);
      if (mark) {
        const { layer = DRAWING } = mark;
        const rect = pixelsOf(mark, { x, y }, scale, context.canvas);
        const pixelAt = (column: number, row: number): number => (row + layer.y) * w + column + layer.x;
        takenOff.set(number, rect.w > 0 && rect.h > 0 ? paintAndTakeOff(context, rect, paint, pixelAt) : []);
        return;
      }
      paint();
      const style = painter.startsWith('fill') ? context.fillStyle : context.strokeStyle;
      const painted = { number, canvas: context.canvas, style, opacity: context.globalAlpha };
      if (pen) letters.push({ ...painted, ...pen });
      else others.push({ ...painted, operation });
    };
    const { goOn, layerOf } = watchCanvases(drawing, take);
    // The renderer records the boxes of a page only once, unless it is made to forget them.
    page.recordedBBoxes = null;
    await page.render({
      canvas,
      viewport: page.getViewport({ scale, offsetX: -x, offsetY: -y }),
      background: '#ffffff',
      annotationMode,
      recordOperations: true,
      operationsFilter(index) {
        operation = index;
        goOn();
        return true;
      },
    }).promise;
    const recorded: OperationBoxes | null = page.recordedBBoxes;
    const boxOf = (index: number): Box | undefined =>
      recorded && !recorded.isEmpty(index)
        ? {
            minX: (x + w * recorded.minX(index)) / scale,
            minY: (y + h * recorded.minY(index)) / scale,
            maxX: (x + w * (recorded.maxX(index) - BOX_STEP)) / scale,
            maxY: (y + h * (recorded.maxY(index) - BOX_STEP)) / scale,
          }
        : undefined;
    const markOf = ({ number, canvas: on, style, opacity }: Painted) => {
      const layer = layerOf(on);
      const colour = layer && typeof style === 'string' ? onWhite(style, opacity * layer.opacity) : undefined;
      return layer && { number, colour, layer };
    };
    const set = letters.flatMap(({ at, angle, ...painted }): SetLetter[] => {
      const mark = markOf(painted);
      if (!mark) return [];
      const point = { x: (at.x + x + mark.layer.x) / scale, y: (at.y + y + mark.layer.y) / scale };
      return boxContains(visible, point) ? [{ ...mark, at: point, angle }] : [];
    });
    const marks = others.flatMap(({ operation: index, ...painted }): Mark[] => {
      const mark = markOf(painted);
      const box = boxOf(index);
      return mark && box ? [{ ...mark, box }] : [];
    });
    const { data } = drawing.getImageData(0, 0, w, h);
    const patch = { data, width: w, height: h, x: x / scale, y: y / scale, scale };
    return { patch, letters: set, marks, takenOff };
  } finally {
    page.recordedBBoxes = null;
    releaseCanvas(canvas);
  }
}
