import type { Matrix } from '#core/matrix';
import { hexToTrueColor } from '../model/colors';

const FALLBACK_COLOR = 0x0f172a;
/** Beyond this a number would be written with an exponent, which PDF does not have. */
const LARGEST_NUMBER = 1e15;

export const isWritable = (...numbers: readonly number[]): boolean =>
  numbers.every((value) => Math.abs(value) < LARGEST_NUMBER);

/** A hundredth of a point is finer than any printer. */
export const coordinate = (value: number): number => Math.round(value * 100) / 100;

export const factor = (value: number): number => Math.round(value * 1e5) / 1e5;

export const matrixOperands = (matrix: Matrix): string => matrix.map(factor).join(' ');

export function colorOperands(hex: string): string {
  const rgb = hexToTrueColor(hex) ?? FALLBACK_COLOR;
  return [16, 8, 0].map((shift) => factor(((rgb >> shift) & 0xff) / 0xff)).join(' ');
}
