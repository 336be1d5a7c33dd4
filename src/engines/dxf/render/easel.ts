import type { Matrix } from '#core/matrix';
import type { Surface } from './surface';

interface Range {
  min: number;
  max: number;
}

export interface ArrowRule extends Range {
  /** Radians. */
  halfAngle: number;
}

/** The sizes of what is not drawn to scale, in the surface's unit. */
export interface PaintRules {
  minCircleRadius: number;
  pointRadius: number;
  solidOpacity: number;
  /** Of the arrow heads in a dimension's block. */
  dimensionSolidOpacity: number;
  leaderArrow: ArrowRule;
  dimensionArrow: ArrowRule & { shareOfLine: number; shortestLine: number };
  dimensionText: Range & { lift: number };
  /** Lower text is drawn this high. */
  minTextHeight: number;
}

/** A surface with a drawing fitted onto it. */
export interface Easel {
  surface: Surface;
  rules: PaintRules;
  /** From the drawing to the surface. It keeps shapes: only turns, mirrors and one scale. */
  matrix: Matrix;
  /** The width of the fitted box on the surface. Marks without a size of their own are sized by it. */
  sheetWidth: number;
}

export const CANVAS_RULES: PaintRules = {
  minCircleRadius: 0.4,
  pointRadius: 0.9,
  solidOpacity: 0.65,
  dimensionSolidOpacity: 0.92,
  leaderArrow: { min: 4, max: 10, halfAngle: 0.32 },
  dimensionArrow: { min: 3.5, max: 7, halfAngle: 0.3, shareOfLine: 0.08, shortestLine: 10 },
  dimensionText: { min: 2.5, max: 2048, lift: 2 },
  minTextHeight: 0.9,
};

export const PDF_RULES: PaintRules = {
  minCircleRadius: 0.2,
  pointRadius: 0.45,
  solidOpacity: 1,
  dimensionSolidOpacity: 1,
  leaderArrow: { min: 2.2, max: 5.5, halfAngle: 0.3 },
  dimensionArrow: { min: 2, max: 3.8, halfAngle: 0.28, shareOfLine: 0.07, shortestLine: 6 },
  dimensionText: { min: 1.8, max: 11, lift: 1.4 },
  minTextHeight: 0.5,
};
