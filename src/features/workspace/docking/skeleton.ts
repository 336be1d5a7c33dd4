/** The elements of the docks. No template owns them, so that panes can move between them with their contents intact. */

import { lazy } from '#core/lazy';
import { compareLayout, compareSidePanel } from '#features/compare';
import { element } from '#ui/mount';
import { OrvaneDockManager, panelsShownIn } from './layout';
import type { DockZone, PanelId, Zone } from './panels';

/**
 * The id is derived from the zone's code, so bottom becomes odock-zone-bottom. Renaming a code in
 * DOCK_ZONES changes the id too.
 */
const zone = (code: DockZone): HTMLElement => element('div', { id: `odock-zone-${code}`, className: 'odock-zone' });

/**
 * The Record type makes the compiler demand an element for every Zone, so a new zone cannot be
 * added without one. The float layer has its own id and class because it is not a dock.
 */
export const zoneElements = lazy(
  (): Record<Zone, HTMLElement> => ({
    'left-up': zone('left-up'),
    'left-down': zone('left-down'),
    'right-up': zone('right-up'),
    'right-down': zone('right-down'),
    bottom: zone('bottom'),
    float: element('div', { id: 'odock-float-layer', className: 'odock-layer' }),
  }),
);

const pane = (id: PanelId): HTMLElement => element('section', { id: `odock-pane-${id}`, className: 'odock-pane' });

/**
 * One section for each panel, wherever that panel stands. Moving a pane means appending this same
 * element to another zone, which keeps its child nodes and their listeners.
 */
export const paneElements = lazy(
  (): Record<PanelId, HTMLElement> => ({
    diffs: pane('diffs'),
    cam: pane('cam'),
    vis: pane('vis'),
    text: pane('text'),
    markups: pane('markups'),
  }),
);

/**
 * Makes the bare handle only; wireSplitters gives it dragging and double-click.
 */
const splitter = (name: string, title: string): HTMLElement =>
  element('div', { id: `odock-split-${name}`, className: 'odock-splitter', role: 'separator', title });

/**
 * The right column is not created here: it is the compare side panel's own element, while the
 * others are new and stay outside the document until buildDockSkeleton places them.
 */
export const dockElements = lazy(() => ({
  leftColumn: element('div', { id: 'odock-dock-left' }),
  rightColumn: compareSidePanel().element,
  sidebarTabs: element('div', { className: 'odock-sidebar-tabs' }),
  leftEdge: splitter('left', 'Drag to resize Left Dock width (Double-click to reset)'),
  leftDivider: splitter('left-ud', 'Drag to resize Left-Up / Left-Down split (Double-click to 50/50)'),
  rightDivider: splitter('right-ud', 'Drag to resize Right-Up / Right-Down panel split (Double-click to reset 50/50)'),
  bottomEdge: splitter('bottom', 'Drag to resize Bottom Console height (Double-click to reset)'),
}));

/**
 * Asks the current layout at every call, so the answer changes as panels are moved or hidden.
 */
export const isZoneInUse = (code: DockZone): boolean => panelsShownIn(OrvaneDockManager, code).length > 0;

/**
 * Attaches the docks around the compare view. The order of the arguments is the order in the
 * document: each divider has to stand between the two zones it splits, and the bottom edge before
 * the bottom zone.
 */
export function buildDockSkeleton(): void {
  const { main, centre } = compareLayout();
  const zones = zoneElements();
  const { leftColumn, sidebarTabs, leftEdge, leftDivider, rightDivider, bottomEdge } = dockElements();
  main.classList.add('odock-main-workspace');
  leftColumn.append(zones['left-up'], leftDivider, zones['left-down'], leftEdge);
  // The left column becomes a sibling in front of the centre, so the centre must already have a
  // parent; without one, before() does nothing.
  centre.before(leftColumn);
  centre.append(bottomEdge, zones.bottom);
  compareSidePanel().content.append(sidebarTabs, zones['right-up'], rightDivider, zones['right-down']);
  // The float layer hangs from the body, outside the columns, because floating windows are placed
  // in pixels of the window.
  document.body.append(zones.float);
}
