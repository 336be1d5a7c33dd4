/*
 * Holds the open ribbon tab for the whole studio, starting with home, and announces each choice.
 */
import { createEvent } from '#core/events';
import { studioChanged } from '../../document/events';

export type RibbonTabKey = 'home' | 'typo' | 'draw' | 'stamps' | 'review' | 'pages' | 'doc';

let active: RibbonTabKey = 'home';

export const ribbonTabChosen = createEvent<RibbonTabKey>();

export const activeRibbonTab = (): RibbonTabKey => active;

/**
 * The key is stored before the events go out, so a listener that calls activeRibbonTab already
 * gets the new tab.
 */
export function showRibbonTab(key: RibbonTabKey): void {
  active = key;
  ribbonTabChosen.emit(key);
  studioChanged.emit();
}
