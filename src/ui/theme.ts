/*
 * Holds the current theme and dark palette, and mirrors them onto the root element's data
 * attributes. Every change goes through `setTheme`, which updates the page and storage before it
 * emits `themeChanged`, so listeners already see the new state.
 */
import { createEvent } from '#core/events';
import { safeGet, safeSet } from '#platform/storage';
import { registerCommands } from './commands';

export type Theme = 'dark' | 'light';
export type Palette = 'orvane' | 'sapphire' | 'obsidian' | 'graphite' | 'light';

let theme: Theme = 'dark';
let darkPalette: Exclude<Palette, 'light'> = 'orvane';

export const themeChanged = createEvent();

export const currentTheme = (): Theme => theme;

export const currentPalette = (): Palette => (theme === 'light' ? 'light' : darkPalette);

export function setTheme(next: Theme): void {
  theme = next;
  const { dataset } = document.documentElement;
  dataset.theme = theme;
  if (theme === 'dark') dataset.cadPalette = darkPalette;
  else delete dataset.cadPalette;
  safeSet('theme', theme);
  themeChanged.emit();
}

export function setPalette(palette: Palette): void {
  // Choosing light leaves `darkPalette` alone: after "graphite", then "light", a toggle brings
  // graphite back.
  if (palette !== 'light') darkPalette = palette;
  setTheme(palette === 'light' ? 'light' : 'dark');
}

export function initTheme(): void {
  // Anything stored but "light", or nothing at all, gives dark.
  setTheme(safeGet('theme') === 'light' ? 'light' : 'dark');
  registerCommands({ showTheme: setTheme, toggleTheme: () => setTheme(theme === 'dark' ? 'light' : 'dark') });
}
