import { contextOf, createCanvas } from './canvas';
import { CanvasFactory } from './canvas-factory';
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

export class RepeatableCanvasFactory extends CanvasFactory {
  protected override makeContext(width: number, height: number): CanvasRenderingContext2D {
    return repeatableContext(width, height, true);
  }
}
