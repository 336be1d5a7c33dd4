import { releaseCanvas } from '#platform/canvas';
import { repeatableContext } from '#platform/repeatable-canvas';
import { debounce } from '#platform/scheduling';

/** One for each side. */
const MOST_KEPT = 2;
const KEPT_FOR_MS = 3000;

/** Getting a sheet's worth of fresh memory can take longer than drawing the sheet, so a scan uses the same again. */
let kept: CanvasRenderingContext2D[] = [];

function releaseKept(): void {
  for (const { canvas } of kept) releaseCanvas(canvas);
  kept = [];
}

const releaseWhenIdle = debounce(releaseKept, KEPT_FOR_MS);

/** An opaque canvas whose pixels are to be compared. */
export const readableContext = (width: number, height: number): CanvasRenderingContext2D =>
  repeatableContext(width, height, false);

function take(width: number, height: number): CanvasRenderingContext2D {
  if (kept.some(({ canvas }) => canvas.width !== width || canvas.height !== height)) releaseKept();
  const context = kept.pop();
  context?.reset();
  return context ?? readableContext(width, height);
}

/** Lends a blank, readable canvas. After a failure it is not lent again: the drawing may still be going on. */
export async function withScratchCanvas<T>(
  width: number,
  height: number,
  use: (context: CanvasRenderingContext2D) => Promise<T>,
): Promise<T> {
  const context = take(width, height);
  try {
    const result = await use(context);
    if (kept.length < MOST_KEPT) kept.push(context);
    releaseWhenIdle();
    return result;
  } finally {
    if (!kept.includes(context)) releaseCanvas(context.canvas);
  }
}
