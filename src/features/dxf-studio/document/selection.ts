import type { DXFEntity, DXFParser } from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import { getActiveParser } from './active-drawing';
import { StudioState } from './state';

export const isSelected = ({ _id }: DXFEntity): boolean => _id !== undefined && StudioState.selectedIds.has(_id);

/** Something is selected, and no tool is in the middle of its points. */
export const isSelectionInHand = (): boolean =>
  StudioState.selectedIds.size > 0 && StudioState.tempPoints.length === 0 && StudioState.matchSourceEnt === null;

/** In drawing order. */
export function selectedEntities(): DXFEntity[] {
  const drawing = getActiveParser();
  return drawing && StudioState.selectedIds.size > 0 ? drawing.entities.filter(isSelected) : [];
}

let known: { drawing: DXFParser; revision: number; ids: Set<string>; entities: DXFEntity[] } | undefined;

function isCurrentSelection(ids: ReadonlySet<string>): boolean {
  if (ids.size !== StudioState.selectedIds.size) return false;
  for (const id of ids) if (!StudioState.selectedIds.has(id)) return false;
  return true;
}

/** The very same list until the selection or the drawing changes, so canvas and inspector need not search for it. */
export function shownSelection(drawing: DXFParser): readonly DXFEntity[] {
  const revision = drawing._mutationRev;
  if (known?.drawing !== drawing || known.revision !== revision || !isCurrentSelection(known.ids)) {
    const ids = new Set(StudioState.selectedIds);
    known = { drawing, revision, ids, entities: selectedEntities() };
  }
  return known.entities;
}

/** The selected entities that no layer lock protects. */
export function editableSelection(): DXFEntity[] {
  const drawing = getActiveParser();
  return drawing ? selectedEntities().filter(({ layer }) => !isLayerLocked(layer)) : [];
}

/** Makes these entities of the active drawing the selection. */
export function select(entities: Iterable<DXFEntity>): void {
  StudioState.selectedIds.clear();
  for (const { _id } of entities) if (_id !== undefined) StudioState.selectedIds.add(_id);
}
