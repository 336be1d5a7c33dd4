import { FIRST_PREFS } from '#platform/preferences';

export const DPI_CHOICES: readonly number[] = [150, 200, 300, 400, 600];

/** How far Rev B is shifted, in pixels of a raster of `nudgeDpi`. */
export interface Nudge {
  dx: number;
  dy: number;
  nudgeDpi: number;
}

/** How coarsely the revisions are compared. */
export interface Thresholds {
  /** How far a colour channel may differ. */
  tol: number;
  /** The fewest differing pixels that make an 8-pixel cell count. */
  minpx: number;
  /** Ink with a match within this many pixels does not differ. */
  edge: number;
}

/** The settings that decide what counts as a difference. */
export interface AnalysisSettings extends Nudge, Thresholds {
  dpi: number;
}

/** Whether ink only in A, ink only in B, common ink and the markers show. */
export interface LayerVisibility {
  lA: boolean;
  lB: boolean;
  lC: boolean;
  lM: boolean;
}

export interface CompareParams extends AnalysisSettings, LayerVisibility {
  /** A new ignore zone applies to every page. */
  ignAll: boolean;
}

const { dpi, tol, minpx, edge } = FIRST_PREFS;

/** Where the preferences do not say otherwise. */
export const INITIAL_PARAMS: Readonly<CompareParams> = {
  dpi,
  tol,
  minpx,
  edge,
  dx: 0,
  dy: 0,
  nudgeDpi: 300,
  lA: true,
  lB: true,
  lC: true,
  lM: true,
  ignAll: true,
};

/** The live settings. Every control that shows one renders from here. */
export const compareParams: CompareParams = { ...INITIAL_PARAMS };
