/*
 * Puts the chosen palette, Compare's backdrop and the interface scale in force. The scale is
 * stored first and then applied from the store, which lets applyUiScale serve at startup as well.
 * The palette and backdrop are confirmed with a toast.
 */
import { sheetElements } from '#features/compare';
import { safeSet } from '#platform/storage';
import { type Palette, setPalette } from '#ui/theme';
import { showToast } from '#ui/toast';
import { stored, type UiScale } from './stored-settings';
import './ui-scale.css';

export const PALETTE_LABELS: Readonly<Record<Palette, string>> = {
  orvane: 'Orvane Brand (Obsidian & Red)',
  sapphire: 'Sapphire CAD (Cyan & Slate)',
  obsidian: 'Carbon OLED (CAM Dark)',
  graphite: 'Graphite Studio (Soft)',
  light: 'Daylight Paper (White)',
};

export function choosePalette(palette: Palette): void {
  setPalette(palette);
  showToast(`Switched Color Palette: ${PALETTE_LABELS[palette]}`);
}

/** What lies behind the sheet in Compare, whatever the palette. */
export const BACKDROPS = {
  obsidian: { label: 'Canvas: Obsidian', name: 'Obsidian Dark', color: '#070a0f' },
  pcb: { label: 'Canvas: PCB Green', name: 'PCB Soldermask Green', color: '#061f12' },
  blueprint: { label: 'Canvas: Blueprint', name: 'Blueprint Navy', color: '#081b33' },
  paper: { label: 'Canvas: Paper White', name: 'Daylight Paper White', color: '#e2e8f0' },
};

export type Backdrop = keyof typeof BACKDROPS;

/**
 * The type does not demand completeness: a backdrop added to BACKDROPS is offered only once it is
 * listed here too.
 */
export const BACKDROP_ORDER: readonly Backdrop[] = ['obsidian', 'pcb', 'blueprint', 'paper'];

let backdrop: Backdrop = 'obsidian';

export const currentBackdrop = (): Backdrop => backdrop;

export function chooseBackdrop(chosen: Backdrop): void {
  backdrop = chosen;
  safeSet('qv_canvas_bg', chosen);
  // An inline style outranks ordinary stylesheet rules, so a change of palette leaves the backdrop
  // as chosen.
  sheetElements().vp.style.background = BACKDROPS[chosen].color;
  showToast(`Canvas Backdrop: ${BACKDROPS[chosen].label}`);
}

export function applyUiScale(): void {
  const { style } = document.documentElement;
  // The percentage is text and becomes a factor: '125' would give 1.25. At '100' the property is
  // removed, which leaves the stylesheets' own value in force.
  const percent = stored.uiScale.get();
  if (percent === '100') style.removeProperty('--ui-scale');
  else style.setProperty('--ui-scale', String(Number(percent) / 100));
}

export function setUiScale(percent: UiScale): void {
  stored.uiScale.set(percent);
  applyUiScale();
}
