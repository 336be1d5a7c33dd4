import { studioChanged } from '../document/events';

/** The night display shows the page inverted, with its hues kept. */
export const isNightOn = (): boolean => document.body.classList.contains('night');

export function toggleNight(): void {
  document.body.classList.toggle('night');
  studioChanged.emit();
}
