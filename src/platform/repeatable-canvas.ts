import { contextOf, createCanvas, releaseCanvas } from './canvas';
import { followImages } from './image-areas';

/**
 * A canvas in main memory, on which the same drawing always gives the same pixels.
 *
 * The browser multiplies transforms in single precision while it records, and starts again from its double-precision
 * product whenever it plays the recording back, which it does at moments of its own choosing. An edge that lies on a
 * sample boundary then falls to either side. Setting each product outright leaves only one value.
 */
export function repeatableContext(width: number, height: number, alpha: boolean): CanvasRenderingContext2D {
  const context = contextOf(createCanvas(width, height), { alpha, willReadFrequently: true });
  const multiplyBy = context.transform.bind(context);
  context.transform = (...matrix) => {
    multiplyBy(...matrix);
    const { a, b, c, d, e, f } = context.getTransform();
    context.setTransform(a, b, c, d, e, f);
  };
  followImages(context);
  return context;
}

interface LentCanvas {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
}

function checkSize(width: number, height: number): void {
  if (width <= 0 || height <= 0) throw new Error('Invalid canvas size');
}

/** Supplies the canvases on which the PDF renderer draws groups, masks and patterns. */
export class RepeatableCanvasFactory {
  create(width: number, height: number): LentCanvas {
    checkSize(width, height);
    const context = repeatableContext(width, height, true);
    return { canvas: context.canvas, context };
  }

  reset({ canvas }: LentCanvas, width: number, height: number): void {
    checkSize(width, height);
    Object.assign(canvas, { width, height });
  }

  destroy({ canvas }: LentCanvas): void {
    releaseCanvas(canvas);
  }
}
