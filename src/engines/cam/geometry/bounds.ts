import { type Box, includePoint, isEmptyBox } from '#core/geometry';

/** Anything measured in a file's own unit. */
export interface InFileUnits {
  toInches(value: number): number;
}

/** A parsed file with its extent. */
export interface Bounded extends InFileUnits {
  bounds: Box;
}

const unitSquare = (): Box => ({ minX: 0, minY: 0, maxX: 1, maxY: 1 });

export const orUnitSquare = (box: Box): Box => (isEmptyBox(box) ? unitSquare() : box);

/** Grows `box` to hold the square of half-width `margin` round a point. */
export function includeSquare(box: Box, x: number, y: number, margin: number): void {
  if (!Number.isFinite(x + y + margin)) return;
  includePoint(box, x - margin, y - margin);
  includePoint(box, x + margin, y + margin);
}

export const shiftBox = (box: Box, dx: number, dy: number): Box => ({
  minX: box.minX + dx,
  minY: box.minY + dy,
  maxX: box.maxX + dx,
  maxY: box.maxY + dy,
});

export const boxInInches = (box: Box, file: InFileUnits): Box => ({
  minX: file.toInches(box.minX),
  minY: file.toInches(box.minY),
  maxX: file.toInches(box.maxX),
  maxY: file.toInches(box.maxY),
});

export const boundsInInches = (file: Bounded): Box => boxInInches(file.bounds, file);
