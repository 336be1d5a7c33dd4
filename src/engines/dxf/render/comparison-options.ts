import type { Box } from '#core/geometry';
import type { DXFCompareOptions } from '../compare/options';

/** The options of the comparison hold here too: for the comparison, when it has to be run, and for what is drawn. */
export interface ComparisonDrawingOptions extends DXFCompareOptions {
  mode?: 'paper' | 'over' | 'diff' | 'side' | 'blink' | 'A' | 'B';
  background?: string;
  sharedBounds?: Box | null;
  padding?: number;
  showGrid?: boolean;
  /** Removed, added and common geometry in the overlay modes. */
  showLayerA?: boolean;
  showLayerB?: boolean;
  showCommon?: boolean;
  /** The colours of removed, added and common geometry. */
  tintA?: string;
  tintB?: string;
  tintC?: string;
  /** The opacity of common geometry, in percent. */
  opC?: number;
  /** 0 shows Rev A, 1 shows Rev B. */
  blinkPhase?: number;
  lineWidth?: number;
  boxSizeMils?: number;
  showDiffBoxes?: boolean;
}

export interface Tints {
  removed: string;
  added: string;
  common: string;
}

const LIGHT_TINTS: Tints = { removed: '#dc2626', added: '#16a34a', common: '#64748b' };
const DARK_TINTS: Tints = { removed: '#ef4444', added: '#22c55e', common: '#94a3b8' };

export const backgroundOf = ({ background, mode }: ComparisonDrawingOptions): string =>
  background || (mode === 'paper' ? '#ffffff' : '#090d14');

export function tintsOf({ tintA, tintB, tintC }: ComparisonDrawingOptions, isLightBackground: boolean): Tints {
  const { removed, added, common } = isLightBackground ? LIGHT_TINTS : DARK_TINTS;
  return { removed: tintA || removed, added: tintB || added, common: tintC || common };
}
