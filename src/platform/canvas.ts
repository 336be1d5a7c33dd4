import { bytesOf } from './blob';

export function createCanvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height });
}

export function contextOf(
  canvas: HTMLCanvasElement,
  settings?: CanvasRenderingContext2DSettings,
): CanvasRenderingContext2D {
  const context = canvas.getContext('2d', settings);
  if (!context) throw new Error(`A canvas of ${canvas.width} × ${canvas.height} pixels could not be made.`);
  return context;
}

/** Gives the pixels back now; the collector would hold on to them for long. */
export function releaseCanvas(canvas: HTMLCanvasElement): void {
  canvas.width = 0;
  canvas.height = 0;
}

function swapRedAndBlue(pixels: Uint32Array): void {
  for (let i = 0; i < pixels.length; i++) {
    const pixel = pixels[i];
    pixels[i] = (pixel & 0xff00ff00) | ((pixel & 0xff) << 16) | ((pixel >>> 16) & 0xff);
  }
}

/** Reads the whole of a canvas into memory, as RGBA. `getImageData` needs fresh memory, and most of its time to get that. */
export async function readCanvas(canvas: HTMLCanvasElement, memory: ArrayBuffer): Promise<void> {
  const frame = new VideoFrame(canvas, { timestamp: 0 });
  // The browser would do this in yet more memory.
  const isReversed = frame.format?.startsWith('BGR');
  await frame.copyTo(memory, isReversed ? {} : { format: 'RGBA' }).finally(() => frame.close());
  if (isReversed) swapRedAndBlue(new Uint32Array(memory));
}

export async function encodeCanvas(
  canvas: HTMLCanvasElement,
  type: 'image/png' | 'image/jpeg' = 'image/png',
  quality?: number,
): Promise<Uint8Array> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  if (!blob) throw new Error('The image could not be encoded.');
  return bytesOf(blob);
}
