/** Moving a panel by its header or its tab, and resizing one that floats. */
import { trackDrag } from '#ui/drag';
import { showToast } from '#ui/toast';
import { aimCompass, hideCompass, showCompass } from './compass';
import { detachedSize, draggedCorner, limitFloatHeight, limitFloatWidth } from './geometry';
import { OrvaneDockManager, raise } from './layout';
import { placePane } from './layout-pass';
import { dockPanel, syncLayout } from './operations';
import type { DockPanel, Zone } from './panels';
import { paneElements } from './skeleton';
import { drawnRect, pointerAt, windowSize } from './window-space';

const PRIMARY_BUTTON = 0;

/** Less travel than this is a click. */
const DRAG_THRESHOLD = 6;

/**
 * Makes the panel float at the first real movement. A docked pane is measured before `dockPanel`
 * moves it, because afterwards its size comes from `floatRect`. That call is silent, as `drop`
 * reports where the panel ends up.
 */
function lift(panel: DockPanel): void {
  if (panel.zone === 'float') raise(OrvaneDockManager, panel);
  else {
    Object.assign(panel.floatRect, detachedSize(drawnRect(paneElements()[panel.id])));
    dockPanel(panel.id, 'float', true);
  }
  showCompass();
}

function drop(panel: DockPanel, zone: Zone = 'float'): void {
  hideCompass();
  if (zone !== 'float') {
    dockPanel(panel.id, zone);
    return;
  }
  syncLayout();
  showToast(`Detached "${panel.title}" as a floating window (Drag header or click LU/LD/RU/RD/BTM to dock).`);
}

export function dragPanel(panel: DockPanel, press: PointerEvent): void {
  if (press.button !== PRIMARY_BUTTON) return;
  // Taken at the press, while the pane is still where it was, so that the same spot of it stays
  // under the pointer.
  const gripX = pointerAt(press).x - drawnRect(paneElements()[panel.id]).x;
  let isLifted = false;
  let target: Zone | undefined;
  trackDrag(press, {
    threshold: DRAG_THRESHOLD,
    move(_, event) {
      // Waiting for a move leaves the layout untouched by a plain click.
      if (!isLifted) lift(panel);
      isLifted = true;
      const pointer = pointerAt(event);
      Object.assign(panel.floatRect, draggedCorner(pointer, gripX, panel.floatRect.w, windowSize()));
      // Places this pane alone, which spares a whole layout pass for each movement.
      placePane(panel);
      target = aimCompass(pointer);
    },
    end(moved) {
      if (moved) drop(panel, target);
    },
  });
}

export type ResizeHandle = 'right' | 'bottom' | 'corner';

export function resizePanel(panel: DockPanel, handle: ResizeHandle, press: PointerEvent): void {
  press.preventDefault();
  // Keeps the press from the pane's own `pointerdown` listener, which would raise the pane.
  press.stopPropagation();
  // Travel counts from the press, so it is added to a copy of the first size. From 300, travels of
  // 10 and then 20 give 310 and 320, not 330.
  const start = { ...panel.floatRect };
  trackDrag(press, {
    move(travel) {
      if (handle !== 'bottom') panel.floatRect.w = limitFloatWidth(start.w + travel.x, windowSize());
      if (handle !== 'right') panel.floatRect.h = limitFloatHeight(start.h + travel.y, windowSize());
      placePane(panel);
    },
  });
}
