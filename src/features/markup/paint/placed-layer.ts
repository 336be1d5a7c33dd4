/*
 * Keeps one offscreen picture of a costly drawing and copies it for as long as its inputs stay the
 * same. The inputs of the last painting are held beside the canvas and must change together with
 * it.
 */
import { lazy } from '#core/lazy';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';

const layer = lazy(() => createCanvas(0, 0));
let paintedFrom: readonly unknown[] = [];

const isCurrent = (inputs: readonly unknown[]): boolean =>
  inputs.length === paintedFrom.length && inputs.every((input, index) => input === paintedFrom[index]);

/** Puts what `paint` draws onto `context`, painting again only when the view or one of `sources` has changed. */
export function paintThroughLayer(
  context: CanvasRenderingContext2D,
  sources: readonly unknown[],
  paint: (context: CanvasRenderingContext2D) => void,
): void {
  const { width, height } = context.canvas;
  const transform = context.getTransform();
  const inputs = [width, height, transform.toString(), ...sources];
  if (!isCurrent(inputs)) {
    // Setting a canvas size wipes its pixels and its state, so the transform has to follow it.
    const own = contextOf(Object.assign(layer(), { width, height }));
    own.setTransform(transform);
    paint(own);
    // Noted only after painting, so a painting that throws is tried again.
    paintedFrom = inputs;
  }
  context.save();
  // The layer already holds transformed pixels, so it is copied one to one.
  context.resetTransform();
  context.drawImage(layer(), 0, 0);
  context.restore();
}

export function releaseLayer(): void {
  // With no inputs noted, nothing was painted and the lazy canvas need not be made.
  if (paintedFrom.length > 0) releaseCanvas(layer());
  paintedFrom = [];
}
