import type { Size } from '#core/geometry';
import { element } from '#ui/mount';
import './canvas.css';

interface CanvasElements {
  /** Fills whatever holds it; controls that float over the drawing go in here. */
  wrap: HTMLElement;
  canvas: HTMLCanvasElement;
}

const MIN_SIZE: Size = { width: 300, height: 240 };

let elements: CanvasElements | undefined;
let size: Size = { width: 900, height: 600 };

export function canvasElements(): CanvasElements {
  if (!elements) {
    const canvas = element('canvas', { id: 'dxf-canvas', ariaLabel: 'Drawing', ...size });
    const wrap = element('div', { id: 'dxf-canvas-wrap', className: 'dxf-canvas-wrap' });
    wrap.append(canvas);
    elements = { wrap, canvas };
  }
  return elements;
}

/** One canvas pixel is one CSS pixel. */
export const canvasSize = (): Size => size;

/** Takes the size of the wrapper. False while the canvas is not on screen: its last size then stands. */
export function measureCanvas(): boolean {
  if (!elements?.wrap.clientWidth) return false;
  const { clientWidth, clientHeight } = elements.wrap;
  size = { width: Math.max(MIN_SIZE.width, clientWidth), height: Math.max(MIN_SIZE.height, clientHeight) };
  const { canvas } = elements;
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size);
  return true;
}
