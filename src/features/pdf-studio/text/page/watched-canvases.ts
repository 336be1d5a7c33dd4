/** Follows all that the renderer paints of a page, also on the canvases that it takes for groups and blend modes. */
import type { Point } from '#core/geometry';
import { followCanvases } from '#platform/canvas-factory';

const PAINTERS = ['fill', 'stroke', 'fillText', 'strokeText'] as const;
type Painter = (typeof PAINTERS)[number];

/** Where a canvas is laid on the drawing, in pixels. */
export interface Layer extends Point {
  readonly opacity: number;
}

interface Laid extends Layer {
  readonly on: HTMLCanvasElement;
}

export const DRAWING: Layer = { x: 0, y: 0, opacity: 1 };

interface WatchedCanvases {
  /** To be called whenever the renderer goes on. */
  goOn(): void;
  /** Known once the canvas has been laid on the drawing; masks and patterns never are. */
  layerOf(canvas: HTMLCanvasElement): Layer | undefined;
}

/** Lets `take` do the painting of each mark, and calls `pictured` for each picture. */
export function watchCanvases(
  drawing: CanvasRenderingContext2D,
  take: (context: CanvasRenderingContext2D, painter: Painter, values: readonly unknown[], paint: () => void) => void,
  pictured: () => void,
): WatchedCanvases {
  const laid = new Map<CanvasImageSource, Laid>();

  function watch(context: CanvasRenderingContext2D): void {
    for (const painter of PAINTERS) {
      const paint = context[painter];
      const watched = (...values: unknown[]): void =>
        take(context, painter, values, () => Reflect.apply(paint, context, values));
      Object.assign(context, { [painter]: watched });
    }
    const { canvas: on, drawImage } = context;
    const lay = (image: CanvasImageSource, ...place: number[]): void => {
      const { e: x, f: y } = context.getTransform();
      // The renderer lays a canvas down whole and unscaled.
      if (image !== on && place.join() === '0,0') laid.set(image, { on, x, y, opacity: context.globalAlpha });
      else pictured();
      Reflect.apply(drawImage, context, [image, ...place]);
    };
    Object.assign(context, { drawImage: lay });
  }

  function layerOf(canvas: HTMLCanvasElement): Layer | undefined {
    if (canvas === drawing.canvas) return DRAWING;
    const own = laid.get(canvas);
    const below = own && layerOf(own.on);
    return below && { x: below.x + own.x, y: below.y + own.y, opacity: below.opacity * own.opacity };
  }

  const goOn = (): void => followCanvases(watch);
  watch(drawing);
  // A page with blend modes gets its canvas as soon as the ground is filled.
  const { fillRect } = drawing;
  drawing.fillRect = (...area) => {
    goOn();
    Reflect.apply(fillRect, drawing, area);
  };
  return { goOn, layerOf };
}
