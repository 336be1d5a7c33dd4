import type { DiffOptions, PixelDiff, RasterImage } from '#engines/raster';

export interface DiffRequest {
  type: 'compare';
  id: number;
  A: RasterImage;
  B: RasterImage;
  options: DiffOptions;
  /** For the classes. */
  memory: ArrayBuffer;
}

export type WorkerRequest = DiffRequest | { type: 'wipe'; buffers: ArrayBuffer[] };

/** Only `compare` is answered. */
export type WorkerReply =
  { type: 'ready' } | { type: 'done'; id: number; diff: PixelDiff } | { type: 'failed'; id: number; message: string };

/** Each buffer once: a list of transfers may not name one twice. */
export const buffersOf = (...images: RasterImage[]): ArrayBuffer[] => [
  ...new Set(images.map((image) => image.data.buffer)),
];
