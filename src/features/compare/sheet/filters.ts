import { createEvent } from '#core/events';
import { safeSet } from '#platform/storage';
import { showToast } from '#ui/toast';
import { compareChanged } from '../events';

const FILTERS = {
  off: { name: 'Normal (Unfiltered)', css: 'none' },
  enh: { name: 'High Contrast Boost', css: 'contrast(1.45) brightness(0.9) saturate(1.15)' },
  dark: { name: 'Extra Dark Line Density', css: 'contrast(1.7) brightness(0.78) saturate(1.2)' },
  blue: { name: 'Blueprint CAD Mode', css: 'invert(1) hue-rotate(180deg) contrast(1.3) brightness(0.95)' },
};

export type ScreenFilter = keyof typeof FILTERS;

const isScreenFilter = (mode: string): mode is ScreenFilter => Object.hasOwn(FILTERS, mode);

let current: ScreenFilter = 'off';

export const screenFilterChanged = createEvent();

export const screenFilter = (): ScreenFilter => current;

/** For the `filter` of a 2D context that copies from the sheet. */
export const screenFilterCss = (): string => FILTERS[current].css;

/** Changes how the sheet looks on screen; the comparison and the exports are not touched. */
export function setEnhanced(mode: string, silent = false): void {
  current = isScreenFilter(mode) ? mode : 'off';
  safeSet('enh', current);
  document.documentElement.style.setProperty('--qv-filter', screenFilterCss());
  if (!silent) showToast(`Signal & Line Enhancement: ${FILTERS[current].name}`);
  screenFilterChanged.emit();
  compareChanged.emit();
}
