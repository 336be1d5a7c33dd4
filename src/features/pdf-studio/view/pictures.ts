import type { Size } from '#core/geometry';
import { contextOf, createCanvas } from '#platform/canvas';

const PAPER = '#ffffff';

export function whiteCanvas({ width, height }: Size): HTMLCanvasElement {
  const canvas = createCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  const context = contextOf(canvas);
  context.fillStyle = PAPER;
  context.fillRect(0, 0, canvas.width, canvas.height);
  return canvas;
}

/** A plain smoothing filter: nothing is sharpened or darkened, so colours sampled from the result are the page's own. */
export function downsamplePreservingTrueColor(source: HTMLCanvasElement, destination: HTMLCanvasElement): void {
  const context = contextOf(destination);
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, destination.width, destination.height);
}

/** Exchanges the canvas's content in one go, so the old picture stays until the new one is complete. */
export function showPicture(picture: HTMLCanvasElement, canvas: HTMLCanvasElement): void {
  canvas.width = picture.width;
  canvas.height = picture.height;
  contextOf(canvas).drawImage(picture, 0, 0);
}
