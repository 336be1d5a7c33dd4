/** Changes that the ribbon and the inspector make to the whole selection. Entities on locked layers are left alone. */
import type { DXFEntity, EntityStyle } from '#engines/dxf';
import { edit } from '../document/edit';
import { editableSelection } from '../document/selection';
import { customColor } from '../tools/new-entity';
import { previewColor } from './color-pick';

export const CHANGE_COLOR = 'Change Entity Color';

/** With nothing to change there is no undo step either. */
export function changeSelection(
  label: string,
  change: (entity: DXFEntity) => unknown,
  log?: (count: number) => string,
): void {
  const entities = editableSelection();
  if (entities.length > 0) edit({ label, change: () => entities.forEach(change), log: log?.(entities.length) });
}

export const restyleSelection = (label: string, style: Partial<EntityStyle>): void =>
  changeSelection(label, (entity) => Object.assign(entity, style));

export const setSelectionLinetype = (linetype: string): void =>
  restyleSelection('Change Entity Linetype', { linetype });

export function previewSelectionColor(hex: string): void {
  const entities = editableSelection();
  if (entities.length === 0) return;
  const color = customColor(hex);
  previewColor(CHANGE_COLOR, () => {
    for (const entity of entities) Object.assign(entity, color);
  });
}
