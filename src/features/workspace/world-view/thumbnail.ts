/** The drawing at map size. A sheet can have 45 million pixels, so it is shrunk once per repaint, not once per pan. */
import { contextOf, createCanvas } from '#platform/canvas';
import type { Projection } from './projection';
import type { MapSource } from './sources';

let thumbnail: HTMLCanvasElement | undefined;

export function discardThumbnail(): void {
  thumbnail = undefined;
}

export function thumbnailOf(source: MapSource, { w, h }: Projection): HTMLCanvasElement {
  if (thumbnail) return thumbnail;
  thumbnail = createCanvas(Math.ceil(w), Math.ceil(h));
  const context = contextOf(thumbnail);
  context.imageSmoothingQuality = 'high';
  context.drawImage(source.smallerCopy?.() ?? source.canvas(), 0, 0, thumbnail.width, thumbnail.height);
  return thumbnail;
}
