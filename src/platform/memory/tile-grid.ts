import { BoundedLruCache } from './lru-cache';

const MAX_TILES = 32;
const MAX_TILE_BYTES = 64 * 1024 * 1024;

/** A canvas gives its pixels back at once when it is sized to nothing, and otherwise only when collected. */
export function releaseCanvas(canvas: { width: number; height: number }): void {
  canvas.width = 0;
  canvas.height = 0;
}

/** Sharp renderings of parts of the viewport, under keys that say what each one shows. */
export const qvTileManager = new BoundedLruCache<HTMLCanvasElement>({
  maxEntries: MAX_TILES,
  maxBytes: MAX_TILE_BYTES,
  sizeOf: (tile) => tile.width * tile.height * 4,
  onEvict: releaseCanvas,
});
