/** Pieces of the lines that the tools report with. */
import type { Point } from '#core/geometry';
import { fixed } from '#core/numbers';

export const shownLength = (value: number): string => fixed(value, 2);

export const shownAngle = (degrees: number): string => `${fixed(degrees, 1)}°`;

/**
 * Gives for example "(60.00, 40.00)".
 */
export const shownPoint = ({ x, y }: Point): string => `(${shownLength(x)}, ${shownLength(y)})`;

/**
 * Absolute differences let the corners come in either order: from 30,40 to 20,20 is still 10 wide
 * and 20 high.
 */
export const shownSize = (a: Point, b: Point, decimals = 2): string =>
  `${fixed(Math.abs(b.x - a.x), decimals)} × ${fixed(Math.abs(b.y - a.y), decimals)}`;

export const lockedNotice = (layer: string): string => `Layer "${layer}" is LOCKED.`;
