/*
 * Turns presses, hovering and the wheel over the viewport into actions on the sheet. A left press
 * is converted from window to sheet to raster coordinates and becomes a `SheetDrag`, which adjusts
 * a zone, draws one or pans. A pan that ends without movement counts as a click and may select a
 * region.
 */
import { boxContains, type Point, padBox, rectToBox } from '#core/geometry';
import { placesOf } from '#engines/raster';
import { selectRegion } from '../differences/navigation';
import { adjustZone, drawZone } from '../ignore/editing';
import { cursorFor } from '../ignore/zone-geometry';
import { zoneAt, zoneEditing } from '../ignore/zones';
import { CMP, shownPage } from '../state';
import { activePointerTool } from '../tool-session';
import { followDrag, type SheetDrag } from './drag';
import { sheetElements } from './elements';
import { sheetToRaster } from './halves';
import { MARKER_MARGIN_PX } from './markers';
import { qvAfterPan } from './sharp-layer';
import { applyView, sheetPointOf, viewportPointOf, zoomBy } from './viewport';

const LEFT_BUTTON = 0;
const MIDDLE_BUTTON = 1;

/** One notch of a wheel, 100 pixels, zooms by about a fifth. */
const ZOOM_PER_WHEEL_PIXEL = 0.0018;
const PIXELS_PER_WHEEL_LINE = 33;

/** False for the floating bar, the launchpad and the other controls that lie over the viewport. */
export function isOnSheet({ target }: Event): boolean {
  const { vp, stage } = sheetElements();
  return shownPage() !== null && target instanceof Node && (target === vp || stage.contains(target));
}

/** The smallest region whose marker holds a point of the page, so that one inside another can be picked; else -1. */
export function regionAt(point: Point): number {
  let found = -1;
  let leastArea = Infinity;
  for (const [index, region] of (CMP.cur?.regions ?? []).entries()) {
    for (const place of placesOf(region)) {
      const area = place.w * place.h;
      // The margin is divided by the zoom, so at k = 4 it spans a quarter as many sheet pixels and
      // looks equally wide on screen. Of places with equal area the first one wins.
      if (area >= leastArea || !boxContains(padBox(rectToBox(place), MARKER_MARGIN_PX / CMP.view.k), point)) continue;
      found = index;
      leastArea = area;
    }
  }
  return found;
}

/**
 * `by` is the whole shift since the press, in sheet pixels, so each move applies just the
 * difference from `last`. At k = 2, going from 3 to 5 adds 4 to the pan.
 */
function pan(onClick?: () => void): SheetDrag {
  const { vp } = sheetElements();
  const { k } = CMP.view;
  let last = { x: 0, y: 0 };
  return {
    move(by) {
      vp.classList.add('drag');
      CMP.view.x += (by.x - last.x) * k;
      CMP.view.y += (by.y - last.y) * k;
      last = by;
      applyView();
    },
    end(moved) {
      // Must go before `qvAfterPan`, because `kick` schedules nothing while the viewport has this
      // class.
      vp.classList.remove('drag');
      if (moved) qvAfterPan();
      else onClick?.();
    },
  };
}

const mayEditZones = (): boolean => CMP.ignMode || activePointerTool() === null;

/**
 * A zone under the pointer wins over drawing a new one, and drawing wins over panning. A press
 * that catches no zone also drops the zone selection.
 */
function leftDragAt(point: Point, dpi: number): SheetDrag {
  const caught = mayEditZones() ? zoneAt(point) : null;
  if (caught) return adjustZone(caught.zone, caught.grip, dpi);
  zoneEditing.selectedId = null;
  if (CMP.ignMode) return drawZone(point, dpi);
  return pan(() => {
    if (activePointerTool() === null) selectRegion(regionAt(point));
  });
}

function onPress(event: PointerEvent): void {
  const page = shownPage();
  if (!page || !isOnSheet(event)) return;
  if (event.button === MIDDLE_BUTTON) followDrag(event, pan());
  else if (event.button === LEFT_BUTTON) followDrag(event, leftDragAt(sheetToRaster(sheetPointOf(event)), page.dpi));
}

function onHover(event: PointerEvent): void {
  // While a button is held a drag may be under way, and the cursor stays as it was when the drag
  // began.
  if (event.buttons !== 0) return;
  const caught = CMP.ignore.length > 0 && mayEditZones() ? zoneAt(sheetToRaster(sheetPointOf(event))) : null;
  const { style } = sheetElements().vp;
  if (caught) style.setProperty('--zone-cursor', cursorFor(caught.grip));
  else style.removeProperty('--zone-cursor');
}

function onWheel(event: WheelEvent): void {
  if (!shownPage()) return;
  event.preventDefault();
  // Three lines count as 99 pixels, about one notch.
  const pixels = event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : PIXELS_PER_WHEEL_LINE);
  // The exponential makes opposite turns cancel out: 100 pixels one way give a factor of 1.197,
  // the other way 0.835, and their product is 1.
  zoomBy(Math.exp(-pixels * ZOOM_PER_WHEEL_PIXEL), viewportPointOf(event));
}

/** A tool that wants a press listens in the capture phase and stops it there. */
export function listenToPointer(): void {
  const { vp } = sheetElements();
  vp.addEventListener('pointerdown', onPress);
  vp.addEventListener('pointermove', onHover);
  // In a passive listener `preventDefault` has no effect, and the browser would scroll or zoom the
  // page as well.
  vp.addEventListener('wheel', onWheel, { passive: false });
}
