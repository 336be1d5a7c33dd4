import type { DXFEntity } from '#engines/dxf';
import { getActiveParser } from './active-drawing';
import { isLayerLocked } from './layer-states';
import { StudioState } from './state';

export const isSelected = ({ _id }: DXFEntity): boolean => _id !== undefined && StudioState.selectedIds.has(_id);

/** In drawing order. */
export function selectedEntities(): DXFEntity[] {
  const drawing = getActiveParser();
  return drawing && StudioState.selectedIds.size > 0 ? drawing.entities.filter(isSelected) : [];
}

/** The selected entities that no layer lock protects. */
export function editableSelection(): DXFEntity[] {
  const drawing = getActiveParser();
  return drawing ? selectedEntities().filter(({ layer }) => !isLayerLocked(drawing, layer)) : [];
}

/** Makes these entities of the active drawing the selection. */
export function select(entities: Iterable<DXFEntity>): void {
  StudioState.selectedIds.clear();
  for (const { _id } of entities) if (_id !== undefined) StudioState.selectedIds.add(_id);
}
