/** Edits of one entity that the canvas and the inspector share. */
import { type DXFEntity, type DXFParser, type EntityOf, syncEntityRenderGeometry } from '#engines/dxf';
import { resolvePercentCodes } from '#engines/dxf/text/clean';
import { edit } from '../document/edit';
import { dropSupersededBlocks, setDimensionText } from '../geometry/dimension';

export function editEntity(entity: DXFEntity, label: string, change: (drawing: DXFParser) => void): void {
  edit({
    label,
    change(drawing) {
      change(drawing);
      syncEntityRenderGeometry(entity);
      dropSupersededBlocks(drawing);
    },
  });
}

export function setText(entity: EntityOf<'TEXT' | 'DIMENSION'>, typed: string): void {
  const text = resolvePercentCodes(typed);
  // Otherwise a dimension that was lettered in pieces would lose them to a dialog that was only looked at.
  if (text === entity.text) return;
  editEntity(entity, `Edit ${entity.type} Text`, (drawing) => {
    if (entity.type === 'DIMENSION') setDimensionText(entity, text, drawing);
    else entity.text = text;
  });
}
