/** A part of the page as a picture, and the connected pieces in it. */
import { type Box, boxOfPoints, clamp, type Point } from '#core/geometry';
import { intoRun, type Run } from '#engines/pdf/text-runs';
import { type Band, boundsOfRun } from '../page/runs';

/** Part of the page in pixels. */
export interface Patch {
  /** Red, green, blue and opacity of each pixel. */
  readonly data: ArrayLike<number>;
  readonly width: number;
  readonly height: number;
  /** Its top left corner, in points of the page. */
  readonly x: number;
  readonly y: number;
  /** Pixels per point. */
  readonly scale: number;
}

export interface Piece {
  /** In the run's own plane. */
  readonly extent: Box;
}

/** What each pixel of a patch is. */
export const PAPER = 0;
export const OTHER = 1;
export const LETTER = 2;
/** In the sum of the three channels. */
export const LEAST_CONTRAST = 36;
const MAX_COLOUR_SAMPLES = 40_000;

/** Joins the pixels of one kind that touch. */
export function piecesOf({ width, height }: Patch, isPart: Uint8Array): number[][] {
  const left = isPart.slice();
  const pieces: number[][] = [];
  for (let start = left.indexOf(1); start >= 0; start = left.indexOf(1, start + 1)) {
    left[start] = 0;
    const pixels = [start];
    for (const pixel of pixels) {
      const x = pixel % width;
      const y = (pixel - x) / width;
      for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny++) {
        for (let nx = Math.max(0, x - 1); nx <= Math.min(width - 1, x + 1); nx++) {
          const next = ny * width + nx;
          if (left[next] === 0) continue;
          left[next] = 0;
          pixels.push(next);
        }
      }
    }
    pieces.push(pixels);
  }
  return pieces;
}

/** A text drawn in one go is one mark, of which these are the letters. */
export function partsOf(patch: Patch, pixels: readonly number[]): number[][] {
  const isPart = new Uint8Array(patch.width * patch.height);
  for (const pixel of pixels) isPart[pixel] = 1;
  return piecesOf(patch, isPart);
}

export const contrast = ({ data }: Patch, pixel: number, colour: readonly number[]): number =>
  Math.abs(data[4 * pixel] - colour[0]) +
  Math.abs(data[4 * pixel + 1] - colour[1]) +
  Math.abs(data[4 * pixel + 2] - colour[2]);

export const pointAt = ({ x, y, width, scale }: Patch, pixel: number): Point => ({
  x: x + ((pixel % width) + 0.5) / scale,
  y: y + (Math.floor(pixel / width) + 0.5) / scale,
});

/** The pixels around a band of the run. */
export function pixelsAround({ x, y, width, height, scale }: Patch, run: Run, band: Band): number[] {
  const area = boundsOfRun(run, band);
  const [left, right] = [area.x - x, area.x + area.w - x].map((at) => clamp(Math.round(at * scale), 0, width));
  const [top, bottom] = [area.y - y, area.y + area.h - y].map((at) => clamp(Math.round(at * scale), 0, height));
  const pixels: number[] = [];
  for (let row = top; row < bottom; row++) for (let at = left; at < right; at++) pixels.push(row * width + at);
  return pixels;
}

export function colourSamples({ data }: Patch, pixels: readonly number[]): number[][] {
  const stride = Math.ceil(pixels.length / MAX_COLOUR_SAMPLES);
  return pixels
    .filter((_, i) => i % stride === 0)
    .map((pixel) => [0, 1, 2].map((channel) => data[4 * pixel + channel]));
}

export function commonestOf(samples: readonly number[][]): number[] {
  const alike = new Map<string, number[][]>();
  for (const colour of samples) {
    const key = colour.map((channel) => channel >> 3).join();
    const group = alike.get(key) ?? [];
    alike.set(key, group);
    group.push(colour);
  }
  const commonest = [...alike.values()].reduce((most, group) => (group.length > most.length ? group : most), []);
  return [0, 1, 2].map((i) => commonest.reduce((sum, colour) => sum + colour[i], 0) / (commonest.length || 1));
}

export interface PixelPiece extends Piece {
  readonly pixels: readonly number[];
}

export const pieceOf = (patch: Patch, run: Run, pixels: readonly number[]): PixelPiece => ({
  pixels,
  extent: boxOfPoints(pixels.map((pixel) => intoRun(run, pointAt(patch, pixel)))),
});
