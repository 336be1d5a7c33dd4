/** Edits of the selection that need no tool. */
import { boxCentre, type Point } from '#core/geometry';
import { type DXFEntity, type DXFParser, syncEntityRenderGeometry } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { getActiveParser } from '../document/active-drawing';
import { edit } from '../document/edit';
import { refreshAllUI } from '../document/events';
import { editableSelection, select, selectedEntities } from '../document/selection';
import { cautiousUnit } from '../geometry/cautious-unit';
import { dropSupersededBlocks } from '../geometry/dimension';
import { explodeEntity } from '../geometry/explode';
import { joinChains } from '../geometry/join';
import { type Motion, reflection, shift, turnAbout } from '../geometry/motion';
import { ORIGIN } from '../geometry/points';
import { appendCopies, moveAll } from './motions';
import { successorProps } from './new-entity';
import { isInSight, isLocked } from './picking';

/**
 * Matches by object identity, so the list must hold the drawing's own entities and not copies. The
 * filter puts a new array in place of the old one, and dropSupersededBlocks comes after it so that
 * it works on the shortened list.
 */
export function removeEntities(drawing: DXFParser, entities: readonly DXFEntity[]): void {
  const gone = new Set(entities);
  drawing.entities = drawing.entities.filter((entity) => !gone.has(entity));
  dropSupersededBlocks(drawing);
}

/** Tells why a command does nothing, and is that command's count. */
function refuse(notice: string): 0 {
  showToast(notice);
  return 0;
}

export function selectAll(): void {
  const drawing = getActiveParser();
  select(drawing?.entities.filter((entity) => isInSight(entity) && !isLocked(entity)) ?? []);
  refreshAllUI();
}

/**
 * The counts are taken before the edit, while the selection still stands. With 12 selected and 11
 * of them locked, kept is 11 and the report reads "Deleted 1 entity(s) (11 on locked layer
 * protected)". Both refusals return 0 before any edit begins.
 */
export function deleteSelectedEntities(): number {
  const selected = selectedEntities().length;
  const doomed = editableSelection();
  const kept = selected - doomed.length;
  if (selected === 0) return refuse('Select one or more entities first to delete.');
  if (doomed.length === 0) return refuse(`Cannot delete: ${kept} selected entity(s) are on a LOCKED layer.`);
  const report = `Deleted ${doomed.length} entity(s)${kept > 0 ? ` (${kept} on locked layer protected)` : ''}`;
  edit({
    label: `Delete ${doomed.length} Entity(s)`,
    change(drawing) {
      removeEntities(drawing, doomed);
      select([]);
    },
    log: report,
    toast: report,
  });
  return doomed.length;
}

/**
 * The copies become the selection, so a second call copies the copies: with the default offset
 * they land 20 along from the first originals. The count returned is that of the sources.
 */
export function duplicateSelectedEntities(dx = 10, dy = 10): number {
  const sources = selectedEntities();
  if (sources.length === 0) return refuse('Select one or more entities first to duplicate.');
  edit({
    label: `Duplicate ${sources.length} Entity(s)`,
    change: (drawing) => select(appendCopies(sources, [shift(dx, dy)], drawing)),
    log: `Duplicated ${sources.length} entity(s) with offset (+${dx}, +${dy}).`,
    toast: `Duplicated ${sources.length} entity(s).`,
  });
  return sources.length;
}

function explodeAll(entities: readonly DXFEntity[], drawing: DXFParser): { compounds: number; pieces: number } {
  const exploded = entities.map((entity) => [entity, explodeEntity(entity, drawing)] as const);
  // An entity that yields no pieces stays out of the map, and the `?? entity` below then keeps it
  // in the drawing as it was.
  const piecesOf = new Map(exploded.filter(([, pieces]) => pieces.length > 0));
  const pieces = [...piecesOf.values()].flat();
  if (pieces.length > 0) {
    // Pieces take the place of their compound in the list, so the order relative to the other
    // entities is kept.
    drawing.entities = drawing.entities.flatMap((entity) => piecesOf.get(entity) ?? entity);
    select(pieces);
  }
  dropSupersededBlocks(drawing);
  return { compounds: piecesOf.size, pieces: pieces.length };
}

export function explodeSelectedEntities(): number {
  if (selectedEntities().length === 0) return refuse('Select a Polyline, Rectangle, or Block Insert first to EXPLODE.');
  const result = edit({
    label: 'Explode Entities',
    change: (drawing) => explodeAll(editableSelection(), drawing),
    succeeded: ({ pieces }) => pieces > 0,
    log: ({ compounds, pieces }) => `Exploded ${compounds} compound entity(s) into ${pieces} primitive segments.`,
    toast: ({ pieces }) => `Exploded into ${pieces} primitives.`,
  });
  // Both an undefined result and a count of 0 fall through to refuse, which shows the notice and
  // gives 0. A selection wholly on locked layers ends here too, since the first check asks only
  // whether something is selected.
  return (
    result?.pieces || refuse('Selected entity cannot be exploded (select an LWPOLYLINE, Rectangle, or Block INSERT).')
  );
}

export function joinSelectedEntities(): number {
  const drawing = getActiveParser();
  // The chain is worked out before the edit, so a refused join starts none. Without a drawing
  // `joined` is null and takes the same refusal.
  const joined = drawing && joinChains(editableSelection(), cautiousUnit(drawing));
  if (!joined || joined.used.length < 2) {
    return refuse('Select 2 or more contiguous LINE, ARC or LWPOLYLINE entities to JOIN.');
  }
  const { points, closed, used } = joined;
  edit({
    label: 'Join Entities',
    change(drawing) {
      // The polyline inherits from the first entity used. Type, closed and points follow the
      // spread so that they override whatever it brings.
      const polyline = syncEntityRenderGeometry({ ...successorProps(used[0]), type: 'LWPOLYLINE', closed, points });
      removeEntities(drawing, used);
      drawing.entities.push(polyline);
      select([polyline]);
    },
    log: `JOIN: Merged ${used.length} segments into a ${closed ? 'closed' : 'continuous'} LWPOLYLINE (${points.length} vertices).`,
  });
  return used.length;
}

/** Moves the selection about the middle of its first entity. */
function moveAboutLead(label: string, motionAbout: (pivot: Point) => Motion): void {
  // The lead gives the pivot even when its own layer is locked; what moves is the editable
  // selection.
  const [lead] = selectedEntities();
  if (!lead) return;
  edit({
    label,
    change(drawing) {
      const centre = boxCentre(drawing.getEntityBBox(lead));
      // One sum tests both coordinates: a NaN or an infinity in either makes it non-finite, and
      // the pivot is then ORIGIN.
      moveAll(editableSelection(), motionAbout(Number.isFinite(centre.x + centre.y) ? centre : ORIGIN), drawing);
    },
  });
}

export const rotateSelection90 = (): void => moveAboutLead('Rotate 90°', (pivot) => turnAbout(pivot, 90));

/**
 * The axis is the vertical through the pivot, given by two of its points. With the pivot at x =
 * 30, a point at x = 10 goes to x = 50 and keeps its y.
 */
export const mirrorSelectionHorizontally = (): void =>
  moveAboutLead('Mirror Horizontal', ({ x }) => reflection({ x, y: 0 }, { x, y: 1 }));
