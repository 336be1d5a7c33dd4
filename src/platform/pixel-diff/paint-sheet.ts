import {
  type ComparedPixels,
  createOverlayComposer,
  type InkStyle,
  type OverlayMode,
  type RasterImage,
  type ViewMode,
} from '#engines/raster';
import { globalMemoryBudget, SLAB_BYTES } from '../memory';

export const toImageData = ({ data, width, height }: RasterImage): ImageData => new ImageData(data, width, height);

/** Goes band by band through one pooled slab, which spares a third image the size of the sheet. */
function paintOverlay(context: CanvasImageData, pair: ComparedPixels, mode: OverlayMode, style: InkStyle): void {
  const { width, height } = pair.A;
  const compose = createOverlayComposer(pair, mode, style);
  const bandRows = Math.floor(SLAB_BYTES / (width * 4));
  const slab = globalMemoryBudget.acquireSlab();
  for (let row = 0; row < height; row += bandRows) {
    const rows = Math.min(bandRows, height - row);
    const band = new ImageData(slab.subarray(0, rows * width * 4), width, rows);
    compose(band, row);
    context.putImageData(band, 0, row);
  }
  globalMemoryBudget.releaseSlab(slab);
}

/** Paints a page pair in a view mode on a canvas of `shownWidth`. Blink shows Rev A in phase 0 and Rev B in phase 1. */
export function paintSheet(
  context: CanvasImageData,
  pair: ComparedPixels,
  mode: ViewMode,
  style: InkStyle,
  phase = 0,
): void {
  const put = (image: RasterImage, x = 0): void => context.putImageData(toImageData(image), x, 0);
  switch (mode) {
    case 'A':
    case 'B':
      put(pair[mode]);
      break;
    case 'blink':
      put(phase === 0 ? pair.A : pair.B);
      break;
    case 'side':
      put(pair.A);
      put(pair.B, pair.A.width);
      break;
    default:
      paintOverlay(context, pair, mode, style);
  }
}
