/*
 * Carries pixels from a canvas into image objects of a PDF. Callers draw inside withCanvas and
 * take the result out with readPixels before the canvas is released; embedPixels then splits
 * colour from transparency and deflates each as its own image. Pixel data runs row by row from the
 * top, four bytes each: red, green, blue, alpha.
 */
import type { PDFContext, PDFRef } from '@cantoo/pdf-lib';
import type { Rect } from '#core/geometry';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';

export interface Pixels {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

/** Cuts an area of whole pixels into pieces no larger than `edge` each way. */
export function tilesOf({ x, y, w, h }: Rect, edge: number): Rect[] {
  const tiles: Rect[] = [];
  for (let top = 0; top < h; top += edge) {
    for (let left = 0; left < w; left += edge) {
      // The last column and row take what is left: a width of 12 with an edge of 5 gives 5, 5 and
      // 2.
      tiles.push({ x: x + left, y: y + top, w: Math.min(edge, w - left), h: Math.min(edge, h - top) });
    }
  }
  return tiles;
}

/** Lends a transparent canvas to `use`, and frees its pixels afterwards. */
export async function withCanvas<T>(
  { w, h }: Pick<Rect, 'w' | 'h'>,
  use: (context: CanvasRenderingContext2D) => T | Promise<T>,
): Promise<T> {
  const canvas = createCanvas(w, h);
  try {
    // Without the await, the canvas would be released while an asynchronous `use` is still
    // drawing.
    return await use(contextOf(canvas, { willReadFrequently: true }));
  } finally {
    releaseCanvas(canvas);
  }
}

export const readPixels = (context: CanvasRenderingContext2D): Pixels =>
  context.getImageData(0, 0, context.canvas.width, context.canvas.height);

/** The part that is not wholly transparent, or nothing. */
export function inkedPart({ data, width, height }: Pixels): Rect | undefined {
  // The limits start inside out, so the first inked pixel sets them all, and `right` stays -1 if
  // there is none.
  let [left, right, top, bottom] = [width, -1, height, -1];
  for (let y = 0, alpha = 3; y < height; y++) {
    for (let x = 0; x < width; x++, alpha += 4) {
      if (data[alpha] === 0) continue;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y < top) top = y;
      bottom = y;
    }
  }
  return right < 0 ? undefined : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 };
}

async function deflate(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const stream = new CompressionStream('deflate');
  const writer = stream.writable.getWriter();
  // Reading runs alongside writing, as the stream holds writes back until its output is taken;
  // awaiting them first could stall.
  const [packed] = await Promise.all([
    new Response(stream.readable).arrayBuffer(),
    writer.write(bytes),
    writer.close(),
  ]);
  return new Uint8Array(packed);
}

/** Makes an image object straight from the pixels; going through PNG would compress them twice and inflate them once. */
export async function embedPixels(context: PDFContext, { data, width, height }: Pixels): Promise<PDFRef> {
  const colours = new Uint8Array(width * height * 3);
  const alphas = new Uint8Array(width * height);
  let leastAlpha = 255;
  for (let pixel = 0, from = 0, to = 0; pixel < alphas.length; pixel++) {
    colours[to++] = data[from++];
    colours[to++] = data[from++];
    colours[to++] = data[from++];
    alphas[pixel] = data[from++];
    // An AND, not a true minimum: it stays 255 only while every alpha is 255, which is all that is
    // asked of it below.
    leastAlpha &= alphas[pixel];
  }
  const image = async (samples: Uint8Array<ArrayBuffer>, ColorSpace: string, SMask?: PDFRef): Promise<PDFRef> =>
    context.register(
      context.stream(await deflate(samples), {
        Type: 'XObject',
        Subtype: 'Image',
        Width: width,
        Height: height,
        BitsPerComponent: 8,
        Filter: 'FlateDecode',
        ColorSpace,
        SMask,
      }),
    );
  // The mask is registered first, because the colour image refers to it; a wholly opaque picture
  // gets none.
  return image(colours, 'DeviceRGB', leastAlpha < 255 ? await image(alphas, 'DeviceGray') : undefined);
}
