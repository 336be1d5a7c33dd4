/** Whether the World View is wanted: off, forced on, or (at start) shown whenever there is a drawing. */
import { createEvent } from '#core/events';

interface WorldViewChoice {
  isHidden: boolean;
  /** What the last toggle asked for. The settings page leaves it alone, so a forced map returns forced. */
  toggledOn?: boolean;
}

export const worldViewChoice: WorldViewChoice = { isHidden: false };

export const worldViewChanged = createEvent();

/** True unless it was switched off, also while there is nothing to show. */
export const isWorldViewActive = (): boolean => !worldViewChoice.isHidden;

export const showsWorldView = (isUseful: boolean): boolean =>
  isWorldViewActive() && (isUseful || worldViewChoice.toggledOn === true);

/** The check box of the settings page. */
export function allowWorldView(allowed: boolean): void {
  worldViewChoice.isHidden = !allowed;
  worldViewChanged.emit();
}

export function forceWorldView(on: boolean): void {
  worldViewChoice.toggledOn = on;
  allowWorldView(on);
}
