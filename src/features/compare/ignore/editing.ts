/*
 * Switches the ignore tool on and off and carries out the edits of ignore zones. Drags work in
 * pixels of a raster, while `CMP.ignore` holds points, so the dpi goes along with each drag. Edits
 * record their undo step before they touch the zones, and a new comparison is requested once the
 * edit is complete.
 */
import { type Point, type Rect, rectBetween } from '#core/geometry';
import { type IgnoreZone, zoneToRaster } from '#engines/raster';
import { showToast } from '#ui/toast';
import { requestRefresh } from '../analysis/show';
import { compareChanged, ignoreZoneDrawn } from '../events';
import { CompareHistory } from '../history/history';
import { compareParams } from '../params';
import type { SheetDrag } from '../sheet/drag';
import { sheetElements } from '../sheet/elements';
import { markers } from '../sheet/markers';
import { CMP } from '../state';
import { setCompareStatus } from '../status';
import { type PointerTool, turnOffPointerTools } from '../tool-session';
import { draggedRect, type Grip } from './zone-geometry';
import { zoneEditing, zoneInPoints, zonesOnPresentFit } from './zones';

const LEAST_SIDE_PX = 4;

const PROMPT = 'Active: Ignore Zone (Drag rectangle on drawing to exclude, Right-click to delete, Esc to exit)';
const HINT = 'Drag a rectangle over the area to ignore. Right-click an area to delete it, drag its handles to resize.';

export function setIgnoreMode(on: boolean): void {
  if (on === CMP.ignMode) return;
  // Comes before the flag is set: `ignoreTool.turnOff` finds the mode still off and returns at
  // once, where later it would end the mode just begun.
  if (on) turnOffPointerTools();
  CMP.ignMode = on;
  sheetElements().vp.classList.toggle('ign', on);
  setCompareStatus(on ? HINT : 'Ignore mode off');
  compareChanged.emit();
  markers();
}

export function toggleIgnoreModeWithNotice(): void {
  setIgnoreMode(!CMP.ignMode);
  showToast(
    CMP.ignMode
      ? 'Ignore Area Active: Drag rectangle over title block or date stamp to exclude.'
      : 'Ignore Area tool exited.',
  );
}

export const ignoreTool: PointerTool = {
  active: () => (CMP.ignMode ? { name: 'IGNORE ZONE', prompt: PROMPT, hidesDone: true } : null),
  turnOff: () => setIgnoreMode(false),
};

/** Replaces the zones of all pages and compares again. Takes no undo step. */
export function setIgnoreZones(zones: IgnoreZone[]): void {
  CMP.ignore = zonesOnPresentFit(zones);
  markers();
  requestRefresh();
  compareChanged.emit();
}

/**
 * Goes by id alone, so a zone that was split into one per page disappears from all of them.
 */
export function deleteIgnoreZone(id: IgnoreZone['id']): void {
  CompareHistory.push('Delete ignore area');
  setIgnoreZones(CMP.ignore.filter((zone) => zone.id !== id));
  setCompareStatus('Ignore area deleted');
}

export function clearIgnoreZones(): void {
  // With no zones there is nothing to bring back, so no undo step is used up.
  if (CMP.ignore.length > 0) CompareHistory.push('Clear ignore areas');
  zoneEditing.selectedId = null;
  setIgnoreZones([]);
  setCompareStatus('All ignore areas cleared');
}

/**
 * Both sides must exceed the limit: 5 by 5 passes, 4 by 50 does not. This keeps a mere click from
 * leaving a tiny zone.
 */
const isLargeEnough = ({ w, h }: Rect): boolean => w > LEAST_SIDE_PX && h > LEAST_SIDE_PX;

/** Excludes a rectangle, in pixels of a raster of that dpi. */
function addIgnoreZone(rect: Rect, dpi: number, page: number | null): void {
  CompareHistory.push('Add ignore area');
  const zone = { id: crypto.randomUUID(), ...zoneInPoints(rect, dpi), page };
  zoneEditing.selectedId = zone.id;
  setIgnoreZones([...CMP.ignore, zone]);
  ignoreZoneDrawn.emit(zone);
}

export function drawZone(from: Point, dpi: number): SheetDrag {
  return {
    move(by) {
      // `by` is the whole way from the start, not the step since the last move, so the draft is
      // built afresh from `from`.
      zoneEditing.draft = rectBetween(from, { x: from.x + by.x, y: from.y + by.y });
      markers();
    },
    end() {
      const { draft } = zoneEditing;
      // Cleared before the zone is added, because adding redraws the markers and would show draft
      // and zone together.
      zoneEditing.draft = null;
      if (draft && isLargeEnough(draft)) addIgnoreZone(draft, dpi, compareParams.ignAll ? null : CMP.n);
      markers();
    },
  };
}

export function adjustZone(zone: IgnoreZone, grip: Grip, dpi: number): SheetDrag {
  let changed = false;
  zoneEditing.selectedId = zone.id;
  markers();
  return {
    move(by) {
      // Measured from the zone as it was when caught, since `by` covers the whole drag; starting
      // from the moved zone would add the way up twice.
      const rect = draggedRect(zoneToRaster(zone, dpi), grip, by);
      if (!isLargeEnough(rect)) return;
      // Waits for the first usable move, so a click that only selects leaves no undo step and a
      // whole drag leaves one.
      if (!changed) CompareHistory.push('Adjust ignore area');
      changed = true;
      // Compares the page too, because zones on several pages can share an id after a turn.
      CMP.ignore = CMP.ignore.map((other) =>
        other.id === zone.id && other.page === zone.page ? { ...zone, ...zoneInPoints(rect, dpi) } : other,
      );
      markers();
    },
    end() {
      // While dragging only the markers follow; the comparison is requested once, on release.
      if (changed) requestRefresh();
    },
  };
}
