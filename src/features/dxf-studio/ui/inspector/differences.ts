import { boxCentre } from '#core/geometry';
import type { Slot } from '#core/slots';
import { type DXFEntity, type DXFEntityDiff, describeDXFEntity } from '#engines/dxf';
import { drawingIn } from '#features/dxf-workbench';
import { setActiveSlot } from '../../document/active-drawing';
import { refreshAllUI } from '../../document/events';
import { select } from '../../document/selection';
import { StudioState } from '../../document/state';
import { canvasPointOf, paneOf } from '../../view/viewport';

export interface Difference {
  kind: 'changed' | 'added' | 'removed';
  slot: Slot;
  entity: DXFEntity;
  description: string;
}

/** The two entities of a modified pair are also among the added and the removed. */
export const countDifferences = ({ modifiedPairs, added, removed }: DXFEntityDiff): number =>
  modifiedPairs.length + added.length + removed.length;

/** Only those that are asked for are described. */
export function firstDifferences({ modifiedPairs, added, removed }: DXFEntityDiff, limit: number): Difference[] {
  const listed = modifiedPairs
    .slice(0, limit)
    .map(({ after, summary }): Difference => ({ kind: 'changed', slot: 'B', entity: after, description: summary }));
  const list = (entities: readonly DXFEntity[], kind: Difference['kind'], slot: Slot): void => {
    for (const entity of entities.slice(0, limit - listed.length)) {
      listed.push({ kind, slot, entity, description: entity._summary || describeDXFEntity(entity) });
    }
  };
  list(added, 'added', 'B');
  list(removed, 'removed', 'A');
  return listed;
}

/** Selects the entity and centres it at the present zoom. Its drawing becomes the active one in every view. */
export function jumpTo({ slot, entity: { _id } }: Difference): void {
  const drawing = drawingIn(slot);
  const entity = drawing?.entities.find((candidate) => candidate._id === _id);
  if (!drawing || !entity) return;
  setActiveSlot(slot);
  select([entity]);
  const shown = canvasPointOf(boxCentre(drawing.getEntityBBox(entity)));
  const middle = boxCentre(paneOf(slot));
  if (Number.isFinite(shown.x + shown.y)) {
    StudioState.panX = Math.round(StudioState.panX + middle.x - shown.x);
    StudioState.panY = Math.round(StudioState.panY - middle.y + shown.y);
  }
  refreshAllUI();
}
