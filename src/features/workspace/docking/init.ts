/*
 * Builds the docking at start-up and connects it to the rest of the program. The zones come first,
 * then the tabs, the panes, the splitters and the compass, and last the event listeners. From then
 * on an operation changes the layout and emits `layoutChanged`, and `showLayout` brings the page
 * into line with it.
 */
import { paneWanted } from '#features/compare';
import { registerCommands } from '#ui/commands';
import { currentView, setView, viewLeaving } from '#ui/views';
import { buildDockCompass, hideCompass } from './compass';
import { allPanels, layoutChanged, OrvaneDockManager } from './layout';
import { showLayout } from './layout-pass';
import { activatePanel, applyPreset, panelActivated, syncLayout } from './operations';
import { buildPane, flashPane } from './pane';
import { closeLayoutPopover, toggleLayoutPopover } from './popover';
import { buildDockSkeleton } from './skeleton';
import { wireSplitters } from './splitters';
import { mountDockTabs } from './tabs';
import './docking.css';

declare module '#ui/commands' {
  interface Commands {
    applyDockPreset(presetId: string): void;
    toggleLayoutPopover(): void;
  }
}

/** The popover shows only over the view whose panels it arranges. */
function togglePopoverOverCompare(): void {
  if (currentView() !== 'compare') setView('compare');
  toggleLayoutPopover();
}

/** Every pane's content must have been added by now. */
export function initDocking(): void {
  registerCommands({ applyDockPreset: applyPreset, toggleLayoutPopover: togglePopoverOverCompare });
  buildDockSkeleton();
  mountDockTabs();
  for (const panel of allPanels(OrvaneDockManager)) buildPane(panel);
  wireSplitters();
  buildDockCompass();

  layoutChanged.on(showLayout);
  paneWanted.on(activatePanel);
  panelActivated.on(flashPane);
  viewLeaving.on(closeLayoutPopover);
  viewLeaving.on(hideCompass);
  // Stays last: this first pass reaches the page through `layoutChanged`, so `showLayout` must
  // already be listening.
  syncLayout();
}
