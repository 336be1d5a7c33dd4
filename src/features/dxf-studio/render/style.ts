/** What colour, dashes and width an entity is shown with. */

import { clamp } from '#core/geometry';
import { positiveOr } from '#core/numbers';
import type { Slot } from '#core/slots';
import { type DXFLayer, type DXFParser, type EntityStyle, hexToTrueColor, isLightBackground } from '#engines/dxf';
import { CMP } from '#features/compare';
import { StudioState } from '../document/state';

/** By a part of the linetype's name; the first match wins. Pixels, at every zoom. */
const DASH_PATTERNS: [namePart: string, pattern: number[]][] = [
  ['DASH', [8, 4]],
  ['HIDDEN', [4, 3]],
  ['CENTER', [12, 3, 3, 3]],
  ['PHANTOM', [14, 3, 3, 3, 3, 3]],
  ['DOT', [2, 3]],
];

/** Hundredths of a millimetre to a pixel. */
const LINEWEIGHT_PER_PIXEL = 18;
const STROKE_WIDTH = { min: 1, max: 3.6, uniform: 1.15 };
const MIN_COMMON_OPACITY = 0.08;
const COMMON_GREY = 0x94a3b8;
const REVISION_COLORS: Record<Slot, string> = { A: '#ef4444', B: '#10b981' };

export const isDarkBackground = (): boolean => !isLightBackground(StudioState.background);

/** One rule for the canvas, the inspector and the SVG export. */
export function getEntityStrokeColor(style: EntityStyle, drawing: DXFParser, isDark = isDarkBackground()): string {
  return drawing._resolveColor(style, !isDark);
}

/** Nothing for a solid line. */
export function dashPatternOf(style: EntityStyle, layer: DXFLayer | undefined): number[] | undefined {
  const own = style.linetype?.toUpperCase();
  const linetype = own && own !== 'BYLAYER' ? own : layer?.linetype.toUpperCase();
  return DASH_PATTERNS.find(([namePart]) => linetype?.includes(namePart))?.[1];
}

export function strokeWidthOf(style: EntityStyle, layer: DXFLayer | undefined): number {
  if (!StudioState.showLineweights) return STROKE_WIDTH.uniform;
  const lineweight = positiveOr(style.lineweight ?? undefined, positiveOr(layer?.lineweight, LINEWEIGHT_PER_PIXEL));
  return clamp(lineweight / LINEWEIGHT_PER_PIXEL, STROKE_WIDTH.min, STROKE_WIDTH.max);
}

/** Of what only that revision has. */
export const revisionColor = (slot: Slot): string => CMP[`tint${slot}`] || REVISION_COLORS[slot];

/** Of what both revisions have. */
export function getCommonCompareColor(): string {
  const rgb = hexToTrueColor(CMP.tintC) ?? COMMON_GREY;
  return `rgba(${rgb >> 16},${(rgb >> 8) & 0xff},${rgb & 0xff},${clamp(CMP.opC / 100, MIN_COMMON_OPACITY, 1)})`;
}
