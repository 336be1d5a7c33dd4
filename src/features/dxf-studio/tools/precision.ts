/** The editor's rules around the precision and clean-up operations: locks, one undo step, one line in the log. */

import type { DXFEntity, DXFParser } from '#engines/dxf';
import { fromMillimetres } from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import { getActiveParser } from '../document/active-drawing';
import { announce, logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { editableSelection, selectedEntities } from '../document/selection';
import { StudioState } from '../document/state';
import { type BreakResult, breakEntity, lengthenEntity } from '../geometry/break-lengthen';
import { cautiousUnit } from '../geometry/cautious-unit';
import { findDuplicates, type PurgeResult, purgeDrawing } from '../geometry/cleanup';
import { dropSupersededBlocks } from '../geometry/dimension';
import {
  computeSelectionMetrics,
  moveEntitiesToOrigin,
  type OriginShift,
  type SelectionMetrics,
} from '../geometry/metrics';
import { translateEntity } from '../geometry/transform';
import { zoomExtents } from '../view/zoom';
import { isLocked } from './picking';
import { removeEntities } from './selection-edits';

/**
 * Used when no length is given and the stored `lengthenDelta` is 0 or unset.
 */
const DEFAULT_LENGTHEN = 5;

/**
 * With nothing selected the whole drawing is meant, and without a drawing the answer is empty. The
 * fallback is the live `entities` array and not a copy, so callers must filter or copy it before
 * they change the drawing.
 */
const selectionOrAll = (drawing: DXFParser | null): DXFEntity[] =>
  StudioState.selectedIds.size > 0 ? selectedEntities() : (drawing?.entities ?? []);

/**
 * Splits an entity at a place given in the coordinates of its drawing. Each way of failing gives
 * `ok: false`; only a locked layer adds a reason. The caller may name the drawing; otherwise the
 * active one is used.
 */
export function breakEntityAtPoint(
  entity: DXFEntity | null | undefined,
  x: number,
  y: number,
  given?: DXFParser | null,
): BreakResult {
  const drawing = given ?? getActiveParser();
  if (!entity || !drawing) return { ok: false };
  if (isLayerLocked(entity.layer)) return { ok: false, reason: 'Layer is locked' };
  const result = edit({
    label: 'Break Entity',
    drawing,
    change: () => breakEntity(entity, x, y, drawing),
    // A break that finds no valid place returns a result with `ok: false`, which is an object and
    // so truthy. Success therefore has to be read from the field.
    succeeded: ({ ok }) => ok,
    log: () => `BREAK split ${entity.type} into 2 entities.`,
  });
  return result ?? { ok: false };
}

/**
 * Answers how many entities really changed, which can be fewer than are selected.
 */
export function lengthenSelectedEntities(wanted?: number | null): number {
  const drawing = getActiveParser();
  if (!drawing) return 0;
  // A given number counts even when it is 0 or negative; only null, undefined and NaN fall back. A
  // stored 0 falls through to the default, so `lengthenSelectedEntities()` then adds 5.
  const delta =
    typeof wanted === 'number' && !Number.isNaN(wanted) ? wanted : StudioState.lengthenDelta || DEFAULT_LENGTHEN;
  // Only a negative number prints its own sign, so the plus is added by hand: 5 reads "+5" and -2
  // reads "-2".
  const signed = delta >= 0 ? `+${delta}` : String(delta);
  const targets = editableSelection();
  if (targets.length === 0) {
    logCommand('LENGTHEN: Select one or more LINE or ARC entities first.');
    return 0;
  }
  const changed = edit({
    label: `Lengthen (${signed})`,
    // The filter is run for its effect: `lengthenEntity` changes the entity and answers whether it
    // could. The length of what remains is the count that the log and the caller get.
    change: () => targets.filter((entity) => lengthenEntity(entity, delta, cautiousUnit(drawing))).length,
    succeeded: (count) => count > 0,
    log: (count) => `LENGTHEN adjusted ${count} entity(s) by ${signed} ${drawing.unitName}.`,
  });
  return changed ?? 0;
}

/**
 * `useCenter` is handed on to `moveEntitiesToOrigin`. The shift that comes back is zero in all its
 * parts when nothing moved.
 */
export function moveSelectionToOrigin(useCenter = false): OriginShift {
  const unmoved = { moved: 0, dx: 0, dy: 0 };
  // Locked entities stay where they are, even when the whole drawing is meant, so they can end up
  // displaced against the rest.
  const targets = selectionOrAll(getActiveParser()).filter((entity) => !isLocked(entity));
  if (targets.length === 0) return unmoved;
  const result = edit({
    label: 'Move to Origin (0,0)',
    change(drawing) {
      const translate = (entity: DXFEntity, dx: number, dy: number) => translateEntity(entity, dx, dy, drawing);
      const shift = moveEntitiesToOrigin(targets, drawing, translate, useCenter);
      // Runs once, after the last entity has moved, and inside the same change, so that one undo
      // takes back the move and the dropped blocks together.
      dropSupersededBlocks(drawing);
      return shift;
    },
    succeeded: ({ moved }) => moved > 0,
    log: ({ moved, dx, dy }) => `Aligned ${moved} entity(s) to CAD Origin (0,0) [Δx=${dx}, Δy=${dy}].`,
  });
  // The geometry may have left the visible area, so the view follows it, but only after a real
  // move.
  if (result?.moved) zoomExtents();
  return result ?? unmoved;
}

export function purgeUnusedLayersAndZeroEntities(): PurgeResult {
  const result = edit({
    label: 'Purge Drawing',
    change: (drawing) => purgeDrawing(drawing),
    log: ({ removedDegenerate, purgedLayers }) =>
      `PURGE removed ${removedDegenerate} zero-length entity(s) and ${purgedLayers} unused layer(s).`,
  });
  return result ?? { removedDegenerate: 0, purgedLayers: 0 };
}

/**
 * The tolerance is in millimetres and is converted to the drawing's unit before comparing: 0.005
 * mm is about 0.0002 in a drawing in inches. Locked entities are neither removed nor used as the
 * twin of another.
 */
export function overkillDuplicateEntities(toleranceMM = 0.005): number {
  const drawing = getActiveParser();
  if (!drawing) return 0;
  const unlocked = drawing.entities.filter((entity) => !isLocked(entity));
  const duplicates = findDuplicates(unlocked, fromMillimetres(toleranceMM, cautiousUnit(drawing)));
  const count = duplicates.length;
  // Returning before `edit` keeps a search without result from leaving an undo step.
  if (count === 0) {
    announce('OVERKILL: No duplicate entities found.', 'No duplicate entities found.');
    return 0;
  }
  edit({
    label: `Overkill (${count} duplicates)`,
    change: () => removeEntities(drawing, duplicates),
    log: `OVERKILL: Removed ${count} duplicate overlapping entity(s).`,
    toast: `OVERKILL removed ${count} duplicate entity(s).`,
  });
  return count;
}

/**
 * Measures the selection, or the whole drawing when nothing is selected. Without a drawing the
 * metrics are still returned, but nothing is logged, as there is no unit to name.
 */
export function computeSelectionAreaAndLength(): SelectionMetrics {
  const drawing = getActiveParser();
  const metrics = computeSelectionMetrics(selectionOrAll(drawing), drawing);
  if (!drawing) return metrics;
  const { count, totalLength, totalArea, spanX, spanY } = metrics;
  const unit = drawing.unitName;
  logCommand(
    `AREA / MEASUREGEOM (${count} ent): Length = ${totalLength} ${unit} | Area = ${totalArea} ${unit}² | ` +
      `Span = ${spanX} × ${spanY} ${unit}`,
  );
  return metrics;
}
