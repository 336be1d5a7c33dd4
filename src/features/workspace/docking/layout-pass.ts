/** Makes the page show the layout. Panes are moved, never rebuilt. */
import { CORNER_MARGIN } from './geometry';
import { allPanels, isOnScreen, OrvaneDockManager } from './layout';
import { DOCK_ZONES, type DockPanel, type DockZone, HOME_ZONE } from './panels';
import { dockElements, isZoneInUse, paneElements, zoneElements } from './skeleton';
import { signalResize } from './window-space';

/**
 * Applies one panel's state to its pane. A drag or a resize calls it directly, without `settle`,
 * as neither changes which panel is in front.
 */
export function placePane(panel: DockPanel): void {
  const { id, zone, shaded, floatRect } = panel;
  const pane = paneElements()[id];
  const container = zoneElements()[zone];
  // Appending a pane to the container it is already in would still take it out and insert it
  // again, which can lose focus and scroll positions.
  if (pane.parentElement !== container) container.append(pane);
  pane.hidden = !isOnScreen(OrvaneDockManager, panel);
  pane.classList.toggle('is-shaded', shaded);
  pane.classList.toggle('is-floating', zone === 'float');
  pane.classList.toggle('is-separated', zone !== HOME_ZONE);
  if (zone !== 'float') {
    // Removes the position and size that floating wrote inline, so that they do not override the
    // docked styles.
    pane.removeAttribute('style');
    return;
  }
  Object.assign(pane.style, {
    // The window may have shrunk since the pane was put down.
    left: `min(${floatRect.x}px, 100% - ${CORNER_MARGIN.right}px)`,
    top: `min(${floatRect.y}px, 100% - ${CORNER_MARGIN.bottom}px)`,
    width: `${floatRect.w}px`,
    height: shaded ? 'auto' : `${floatRect.h}px`,
    zIndex: panel.z,
  });
}

function divideColumn(upper: DockZone, lower: DockZone, divider: HTMLElement, ratio: number): void {
  const isShared = isZoneInUse(upper) && isZoneInUse(lower);
  divider.hidden = !isShared;
  // In percent: factors that add up to less than one would leave part of the column empty.
  zoneElements()[upper].style.flexGrow = String(ratio * 100);
  // A ratio of 0.52 gives 52 and 48. With the upper zone hidden, 48 is still more than one, so the
  // lower zone fills the column.
  zoneElements()[lower].style.flexGrow = String((1 - ratio) * 100);
}

export function applySplitRatios(): void {
  const { leftDivider, rightDivider } = dockElements();
  divideColumn('left-up', 'left-down', leftDivider, OrvaneDockManager.leftSplitRatio);
  divideColumn('right-up', 'right-down', rightDivider, OrvaneDockManager.rightSplitRatio);
}

/**
 * Sizes are written to hidden docks too, so a dock has its size ready when it opens.
 */
export function applyDockSizes(): void {
  dockElements().leftColumn.style.width = `${OrvaneDockManager.leftDockWidth}px`;
  zoneElements().bottom.style.height = `${OrvaneDockManager.bottomDockHeight}px`;
  applySplitRatios();
}

/**
 * Expects a settled layout, since `isOnScreen` relies on `zoneActivePanel` naming a panel that is
 * in the zone. It sets everything from the layout, not from what changed, so running it again
 * gives the same page.
 */
export function showLayout(): void {
  const { leftColumn, rightColumn, sidebarTabs, bottomEdge } = dockElements();
  for (const zone of DOCK_ZONES) zoneElements()[zone].hidden = !isZoneInUse(zone);
  for (const panel of allPanels(OrvaneDockManager)) placePane(panel);
  sidebarTabs.hidden = !isZoneInUse(HOME_ZONE);
  leftColumn.hidden = !isZoneInUse('left-up') && !isZoneInUse('left-down');
  rightColumn.classList.toggle('odock-empty-dock', !isZoneInUse('right-up') && !isZoneInUse('right-down'));
  bottomEdge.hidden = !isZoneInUse('bottom');
  applyDockSizes();
  // Comes after the sizes are set, so that whatever measures the page in answer finds the new
  // ones.
  signalResize();
}
