/*
 * Collects a signature drawn with the pointer and answers it as an image cut to the drawn part.
 * Each segment is painted at once and its end point is added to one shared box; blankness and the
 * crop are both read from that box, not from the pixels.
 */
import { clamp, emptyBox, includePoint, isEmptyBox, type Point } from '#core/geometry';
import { contextOf, createCanvas } from '#platform/canvas';

const WIDTH = 400;
const HEIGHT = 150;
const MARGIN = 6;

export interface SignaturePad {
  canvas: HTMLCanvasElement;
  /** A PNG data URL of the drawn area, or nothing when nothing was drawn. */
  answer(): string | undefined;
  isBlank(): boolean;
  clear(): void;
}

export function makePad(): SignaturePad {
  const canvas = Object.assign(createCanvas(WIDTH, HEIGHT), { className: 'signature-pad' });
  const context = Object.assign(contextOf(canvas), { lineWidth: 3, lineCap: 'round', lineJoin: 'round' });
  let inked = emptyBox();
  let last: Point | undefined;

  const drawTo = (event: PointerEvent): void => {
    // Offsets come in displayed pixels and are scaled to canvas units: on a canvas shown 200
    // pixels wide, 50 becomes 100. Captured moves may lie outside, hence the clamp.
    const point = {
      x: clamp((event.offsetX * WIDTH) / canvas.clientWidth, 0, WIDTH),
      y: clamp((event.offsetY * HEIGHT) / canvas.clientHeight, 0, HEIGHT),
    };
    context.beginPath();
    // A press has no earlier point, so its line has no length and the round caps make it a dot.
    context.moveTo((last ?? point).x, (last ?? point).y);
    context.lineTo(point.x, point.y);
    context.stroke();
    includePoint(inked, point.x, point.y);
    last = point;
  };
  canvas.addEventListener('pointerdown', (event) => {
    canvas.setPointerCapture(event.pointerId);
    last = undefined;
    drawTo(event);
  });
  canvas.addEventListener('pointermove', (event) => canvas.hasPointerCapture(event.pointerId) && drawTo(event));

  return {
    canvas,
    isBlank: () => isEmptyBox(inked),
    clear() {
      context.clearRect(0, 0, WIDTH, HEIGHT);
      inked = emptyBox();
    },
    answer() {
      if (isEmptyBox(inked)) return undefined;
      // The box follows the middle of the line, so the margin must exceed half the line width. A
      // dot at (3, 100) gives 0 to 9 across and 94 to 106 down.
      const left = Math.max(0, Math.floor(inked.minX - MARGIN));
      const top = Math.max(0, Math.floor(inked.minY - MARGIN));
      const right = Math.min(WIDTH, Math.ceil(inked.maxX + MARGIN));
      const bottom = Math.min(HEIGHT, Math.ceil(inked.maxY + MARGIN));
      const cropped = createCanvas(right - left, bottom - top);
      contextOf(cropped).drawImage(canvas, -left, -top);
      return cropped.toDataURL('image/png');
    },
  };
}
