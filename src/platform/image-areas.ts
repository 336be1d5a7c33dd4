/** Follows images on their way to a sheet, over the canvases on which they are decoded, scaled and blended. */
import { boxEncloses, boxIntersection, boxToRect, padBox, type Rect, rectToBox, type Size } from '#core/geometry';
import { type Matrix, scaling, sequence, transformBox, translation } from '#core/matrix';

interface Followed {
  canvas: Size;
  areas: Rect[];
}

/** In pixels. */
const ROUNDING = 0.01;

const followed = new WeakMap<object, Followed>();

const wholeOf = ({ width, height }: Size): Rect => ({ x: 0, y: 0, w: width, h: height });

const imageOf = (size: Size): Followed => ({ canvas: size, areas: [wholeOf(size)] });

/** Where a canvas shows scans and photographs, in its pixels. Only these carry noise. */
export const imageAreasOn = (canvas: HTMLCanvasElement): readonly Rect[] =>
  followed.get(canvas)?.areas ?? [wholeOf(canvas)];

/** The browser decodes some images itself, and these come without a canvas. */
function decodedImage(image: CanvasImageSource): Followed | undefined {
  if ('displayWidth' in image) return imageOf({ width: image.displayWidth, height: image.displayHeight });
  return image instanceof ImageBitmap ? imageOf(image) : undefined;
}

/** Takes what a call of `drawImage` says after the image, and answers where the image's pixels go. */
function placement({ canvas }: Followed, place: readonly number[]): { source: Rect; toDestination: Matrix } {
  const whole = wholeOf(canvas);
  const [sx, sy, sw, sh] = place.length === 8 ? place : [0, 0, whole.w, whole.h];
  const [dx, dy, dw = whole.w, dh = whole.h] = place.slice(-4);
  const toDestination = sequence(translation(-sx, -sy), scaling(dw / sw, dh / sh), translation(dx, dy));
  return { source: { x: sx, y: sy, w: sw, h: sh }, toDestination };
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
    const drawn = from.areas.map((area) => transformBox(toCanvas, boxIntersection(rectToBox(area), rectToBox(source))));
    // Soft masks have canvases drawn on each other, or on themselves, over and over.
    for (const box of drawn) {
      const core = padBox(box, -ROUNDING);
      if (!own.areas.some((known) => boxEncloses(rectToBox(known), core))) own.areas.push(boxToRect(box));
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
