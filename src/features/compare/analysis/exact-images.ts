/**
 * The PDF renderer moves the corners of an upright image to whole pixels, and enlarges it in blocks. Two copies of a
 * scan that lie a fraction of a raster pixel apart then differ along every edge, whatever the nudge.
 */
import { type Matrix, multiply } from '#core/matrix';

/** Too slight to move any pixel, but the renderer no longer takes an image for upright. */
const VANISHING_TURN: Matrix = [1, 1e-12, -1e-12, 1, 0, 0];

/** Until `end`, a page that is drawn with the answered transform has its images smoothed and in their exact places. */
export function drawImagesExactly(context: CanvasRenderingContext2D, transform: Matrix) {
  // The renderer's switching goes to this stand-in, and the context stays as it began.
  Object.defineProperty(context, 'imageSmoothingEnabled', { value: true, writable: true, configurable: true });
  return {
    transform: multiply(VANISHING_TURN, transform),
    end: () => Reflect.deleteProperty(context, 'imageSmoothingEnabled'),
  };
}
