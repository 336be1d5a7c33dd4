/*
 * Page sizes in points, and the helpers that turn a sheet sideways or convert metric lengths.
 */
import { MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';

export type PaperSize = readonly [width: number, height: number];

/** Upright, in points. */
export const PAPER_SIZES = {
  a4: [595.28, 841.89],
  a3: [841.89, 1190.55],
  letter: [612, 792],
  legal: [612, 1008],
  tabloid: [792, 1224],
  ansic: [1224, 1584],
  ansid: [1584, 2448],
} as const satisfies Record<string, PaperSize>;

export const landscape = ([width, height]: PaperSize): PaperSize => [height, width];

/**
 * The conversion goes through inches: 210 mm × 72 / 25.4 gives 595.28, the A4 width.
 */
export const mmToPoints = (millimetres: number): number => (millimetres * POINTS_PER_INCH) / MM_PER_INCH;
