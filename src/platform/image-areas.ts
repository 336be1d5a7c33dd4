/** Follows images on their way to a sheet, over the canvases on which they are decoded, scaled and blended. */
import {
  type Box,
  boxArea,
  boxEncloses,
  boxIntersection,
  boxToRect,
  padBox,
  type Rect,
  rectToBox,
  type Size,
} from '#core/geometry';
import { type Matrix, scaling, sequence, transformBox, translation } from '#core/matrix';

interface Followed {
  canvas: Size;
  areas: Box[];
}

/** In pixels. */
const ROUNDING = 0.01;

const followed = new WeakMap<object, Followed>();

const wholeOf = ({ width, height }: Size): Box => ({ minX: 0, minY: 0, maxX: width, maxY: height });

const imageOf = (size: Size): Followed => ({ canvas: size, areas: [wholeOf(size)] });

/** Where a canvas shows scans and photographs, in its pixels. Only these carry noise. */
export const imageAreasOn = (canvas: HTMLCanvasElement): readonly Rect[] =>
  (followed.get(canvas)?.areas ?? [wholeOf(canvas)]).map(boxToRect);

/** The browser decodes some images itself, and these come without a canvas. */
function decodedImage(image: CanvasImageSource): Followed | undefined {
  if ('displayWidth' in image) return imageOf({ width: image.displayWidth, height: image.displayHeight });
  return image instanceof ImageBitmap ? imageOf(image) : undefined;
}

/** Takes what a call of `drawImage` says after the image, and answers where the image's pixels go. */
function placement({ canvas }: Followed, place: readonly number[]): { source: Box; toDestination: Matrix } {
  const { width, height } = canvas;
  const [sx, sy, sw, sh] = place.length === 8 ? place : [0, 0, width, height];
  const [dx, dy, dw = width, dh = height] = place.slice(-4);
  const toDestination = sequence(translation(-sx, -sy), scaling(dw / sw, dh / sh), translation(dx, dy));
  return { source: rectToBox({ x: sx, y: sy, w: sw, h: sh }), toDestination };
}

export function followImages(context: CanvasRenderingContext2D): void {
  const { canvas } = context;
  const own: Followed = { canvas, areas: [] };
  followed.set(canvas, own);
  const { drawImage, putImageData, createPattern, reset } = context;
  const showsOnlyImages = (): void => {
    own.areas = [wholeOf(canvas)];
  };

  context.drawImage = (image: CanvasImageSource, ...place: number[]) => {
    Reflect.apply(drawImage, context, [image, ...place]);
    const from = followed.get(image) ?? decodedImage(image);
    if (!from) showsOnlyImages();
    if (!from || from.areas.length === 0) return;
    const { a, b, c, d, e, f } = context.getTransform();
    const { source, toDestination } = placement(from, place);
    const toCanvas = sequence(toDestination, [a, b, c, d, e, f]);
    // A soft mask has canvases drawn on each other, or on themselves, over and over.
    for (const area of [...from.areas]) {
      const part = boxIntersection(area, source);
      if (boxArea(part) === 0) continue;
      const drawn = transformBox(toCanvas, part);
      const core = padBox(drawn, -ROUNDING);
      if (!own.areas.some((known) => boxEncloses(known, core))) own.areas.push(drawn);
    }
  };
  context.putImageData = (...request: unknown[]) => {
    Reflect.apply(putImageData, context, request);
    showsOnlyImages();
  };
  context.createPattern = (image, repetition) => {
    if (followed.get(image)?.areas.length !== 0) showsOnlyImages();
    return createPattern.call(context, image, repetition);
  };
  context.reset = () => {
    reset.call(context);
    own.areas = [];
  };
}
