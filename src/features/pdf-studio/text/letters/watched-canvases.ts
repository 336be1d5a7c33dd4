/** Follows all that the renderer paints of a page, also on the canvases that it takes for groups and blend modes. */
import { type Point, toDegrees } from '#core/geometry';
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

/** Where a letter is set on its baseline, in pixels of its canvas, and its direction in degrees. */
interface Pen {
  readonly at: Point;
  readonly angle: number;
}

function penAt(context: CanvasRenderingContext2D, at: Point = { x: 0, y: 0 }): Pen {
  const transform = context.getTransform();
  return { at: transform.transformPoint(at), angle: toDegrees(Math.atan2(transform.b, transform.a)) };
}

interface WatchedCanvases {
  /** To be called before each of the renderer's operations. */
  goOn(): void;
  /** Known once the canvas has been laid on the drawing; masks and patterns never are. */
  layerOf(canvas: HTMLCanvasElement): Layer | undefined;
}

/** Lets `take` do the painting of each mark. Only letters come with a pen. */
export function watchCanvases(
  drawing: CanvasRenderingContext2D,
  take: (context: CanvasRenderingContext2D, painter: Painter, paint: () => void, pen?: Pen) => void,
): WatchedCanvases {
  const laid = new Map<CanvasImageSource, Laid>();
  let operation = 0;

  function watch(context: CanvasRenderingContext2D): void {
    const { canvas: on, drawImage, translate, scale } = context;
    /**
     * The letters of some fonts are drawings, with shapes and pictures like those of the page. But only to set a text does the
     * renderer move about on the canvas, and then it scales each letter.
     */
    let pen: (Pen & { readonly during: number }) | undefined;
    const penOfDrawing = (): Pen | undefined => (pen?.during === operation ? pen : undefined);
    const putPen = (): void => {
      pen = { ...penAt(context), during: operation };
    };
    context.translate = (x, y) => {
      Reflect.apply(translate, context, [x, y]);
      putPen();
    };
    context.scale = (x, y) => {
      Reflect.apply(scale, context, [x, y]);
      if (penOfDrawing()) putPen();
    };
    for (const painter of PAINTERS) {
      const paint = context[painter];
      const watched = (...values: unknown[]): void => {
        const [, x, y] = values;
        const isText = typeof x === 'number' && typeof y === 'number';
        const letter = isText ? penAt(context, { x, y }) : penOfDrawing();
        take(context, painter, () => Reflect.apply(paint, context, values), letter);
      };
      Object.assign(context, { [painter]: watched });
    }
    const lay = (image: CanvasImageSource, ...place: number[]): void => {
      const paint = (): void => Reflect.apply(drawImage, context, [image, ...place]);
      const letter = penOfDrawing();
      // The renderer lays a canvas down whole and unscaled.
      if (image !== on && place.join() === '0,0') {
        const { e: x, f: y } = context.getTransform();
        laid.set(image, { on, x, y, opacity: context.globalAlpha });
        paint();
      } else if (letter) {
        take(context, 'fill', paint, letter);
      } else {
        paint();
      }
    };
    Object.assign(context, { drawImage: lay });
  }

  function layerOf(canvas: HTMLCanvasElement): Layer | undefined {
    if (canvas === drawing.canvas) return DRAWING;
    const own = laid.get(canvas);
    const below = own && layerOf(own.on);
    return below && { x: below.x + own.x, y: below.y + own.y, opacity: below.opacity * own.opacity };
  }

  const goOn = (): void => {
    operation++;
    followCanvases(watch);
  };
  watch(drawing);
  // A page with blend modes gets its canvas as soon as the ground is filled.
  const { fillRect } = drawing;
  drawing.fillRect = (...area) => {
    goOn();
    Reflect.apply(fillRect, drawing, area);
  };
  return { goOn, layerOf };
}
