import { contextOf, createCanvas, releaseCanvas } from './canvas';

type Follower = (context: CanvasRenderingContext2D) => void;

let follower: Follower | undefined;

/**
 * Tells of each canvas that the PDF renderer takes until it pauses. Pages that are drawn at the same time take turns, so
 * this must be called anew in every turn of the one that is followed.
 */
export function followCanvases(follow: Follower): void {
  if (follower === follow) return;
  follower = follow;
  queueMicrotask(() => {
    follower = undefined;
  });
}

interface LentCanvas {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
}

function checkSize(width: number, height: number): void {
  if (width <= 0 || height <= 0) throw new Error('Invalid canvas size');
}

/** Supplies the canvases on which the PDF renderer draws groups, masks and patterns. */
export class CanvasFactory {
  protected makeContext(width: number, height: number): CanvasRenderingContext2D {
    return contextOf(createCanvas(width, height), { willReadFrequently: true });
  }

  create(width: number, height: number): LentCanvas {
    checkSize(width, height);
    const context = this.makeContext(width, height);
    follower?.(context);
    return { canvas: context.canvas, context };
  }

  /** Of the canvas that a whole page is drawn on. */
  getNoAlphaContext(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
    return contextOf(canvas, { alpha: false, willReadFrequently: true });
  }

  reset({ canvas }: LentCanvas, width: number, height: number): void {
    checkSize(width, height);
    Object.assign(canvas, { width, height });
  }

  destroy({ canvas }: LentCanvas): void {
    releaseCanvas(canvas);
  }
}
