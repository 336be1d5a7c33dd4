/*
 * Holds the colour palettes and is where tints and opacities are checked before they enter CMP. A
 * palette is not stored as such: currentPalette works it out from the tints in CMP, so colours set
 * by any route are recognised.
 */
import { clamp } from '#core/geometry';
import type { InkColors } from '#engines/raster';
import { colorsChanged, compareChanged } from '../events';
import { CMP } from '../state';
import { requestPaint } from './paint';

const HEX_COLOR = /^#[0-9a-f]{6}$/i;

type Tints = Pick<InkColors, 'tintA' | 'tintB' | 'tintC'>;

/**
 * The third tint is the same in each palette, so the first two are enough to tell palettes apart.
 */
const tints = (tintA: string, tintB: string): Tints => ({ tintA, tintB, tintC: '#94a3b8' });

/**
 * The first entry is the fallback for tints or values that match none, so its place matters.
 */
export const PALETTES: readonly { value: string; label: string; tints: Tints }[] = [
  { value: 'std', label: 'Red / Green (Std)', tints: tints('#e11414', '#00a53c') },
  { value: 'cb', label: 'Cyan / Magenta (Color-Blind)', tints: tints('#00bcd4', '#e91e63') },
  { value: 'ba', label: 'Blue / Amber (High-Contrast)', tints: tints('#2563eb', '#f59e0b') },
  { value: 'cam', label: 'Gold / Emerald (PCB CAM)', tints: tints('#facc15', '#10b981') },
  { value: 'po', label: 'Purple / Orange', tints: tints('#9333ea', '#f97316') },
  { value: 'pk', label: 'Pink / Teal', tints: tints('#ec4899', '#14b8a6') },
];

/** The palette whose two main tints are in use; the first when the tints were picked by hand. */
export const currentPalette = (): string =>
  (PALETTES.find(({ tints }) => tints.tintA === CMP.tintA && tints.tintB === CMP.tintB) ?? PALETTES[0]).value;

/** Takes the colours and opacities that are given and valid, and repaints. */
export function applyColors(patch: Partial<InkColors>): void {
  for (const key of ['tintA', 'tintB', 'tintC'] as const) {
    const tint = patch[key];
    if (tint && HEX_COLOR.test(tint)) CMP[key] = tint;
  }
  for (const key of ['opA', 'opB', 'opC'] as const) {
    // Without the NaN, a null would turn into 0 and make the layer fully transparent; as it is,
    // null and undefined leave the opacity alone.
    const opacity = Number(patch[key] ?? Number.NaN);
    if (Number.isFinite(opacity)) CMP[key] = clamp(opacity, 0, 100);
  }
  requestPaint();
  compareChanged.emit();
  colorsChanged.emit();
}
