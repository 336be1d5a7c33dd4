import { releaseCanvas } from '../canvas';
import { BoundedLruCache } from './lru-cache';

const MAX_TILES = 32;
const MAX_TILE_BYTES = 64 * 1024 * 1024;

/** Sharp renderings of parts of the viewport, under keys that say what each one shows. */
export const qvTileManager = new BoundedLruCache<HTMLCanvasElement>({
  maxEntries: MAX_TILES,
  maxBytes: MAX_TILE_BYTES,
  sizeOf: (tile) => tile.width * tile.height * 4,
  onEvict: releaseCanvas,
});
