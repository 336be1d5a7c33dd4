import { boxesOverlap } from '#core/geometry';
import { parseWhole } from '#core/numbers';
import {
  type DXFEntity,
  type DXFParser,
  type EntityDraft,
  type EntityStyle,
  hexToNearestACI,
  hexToTrueColor,
  syncEntityRenderGeometry,
  type TextEntity,
} from '#engines/dxf';
import { findStyle, STANDARD_STYLE } from '#engines/dxf/model/tables';
import { getActiveParser } from '../document/active-drawing';
import { activeOrBlankDrawing } from '../document/blank';
import { edit } from '../document/edit';
import { select } from '../document/selection';
import { StudioState } from '../document/state';
import { heightsOf, type NewEntityProps, newEntityId } from '../geometry/copy';

type EntityColor = Pick<EntityStyle, 'color' | 'trueColor' | 'customHex'>;

export const LAYER_COLOR: EntityColor = { color: null, trueColor: null, customHex: null };

export const customColor = (hex: string): EntityColor => ({
  color: hexToNearestACI(hex),
  trueColor: hexToTrueColor(hex),
  customHex: hex,
});

export function activeColorFields(): EntityColor {
  const { activeColor, activeCustomHex } = StudioState;
  return activeColor === 'CUSTOM'
    ? customColor(activeCustomHex)
    : { ...LAYER_COLOR, color: parseWhole(activeColor) ?? null };
}

/** A new id with the current layer and style. */
function currentStyleProps(): NewEntityProps {
  activeOrBlankDrawing();
  const { currentLayer, activeLinetype: linetype, activeLineweight: lineweight } = StudioState;
  return { _id: newEntityId(), layer: currentLayer || '0', ...activeColorFields(), linetype, lineweight };
}

/**
 * The common fields of what a drawing tool makes, which stays uncommitted until Done. What was taken out of the drawing
 * before can no longer be rewound.
 */
export function createBaseEntityProps<const Type extends string>(type: Type): NewEntityProps & { type: Type } {
  const props = currentStyleProps();
  const drawing = getActiveParser();
  StudioState.uncommittedEntityIds.add(props._id);
  StudioState.rewindBuffer = StudioState.rewindBuffer.filter((entry) => entry.drawing !== drawing);
  return { ...props, type };
}

/** A new text has the standard style, and with it that style's width factor if the drawing states one. */
export function newTextProps(): NewEntityProps & Pick<TextEntity, 'type' | 'widthFactor'> {
  const drawing = activeOrBlankDrawing();
  const style = drawing && findStyle(drawing.styles, STANDARD_STYLE);
  return { ...createBaseEntityProps('TEXT'), widthFactor: style?.rawWidthFactor || undefined };
}

/** For what takes the place of existing geometry. It is committed at once: Cancel must not cut into the drawing. */
export function successorProps(source: DXFEntity): NewEntityProps {
  const { layer, color = null, customHex = null } = source;
  return { ...currentStyleProps(), ...heightsOf(source), layer, color, customHex };
}

/** On top of the others, but for a hatch: it would cover what it surrounds, and lies behind that. */
export function placeInDrawing(drawing: DXFParser, entities: readonly DXFEntity[]): void {
  for (const entity of entities) {
    const box = drawing.getEntityBBox(entity);
    const isCovered = (other: DXFEntity): boolean =>
      other.type !== 'HATCH' && boxesOverlap(box, drawing.getEntityBBox(other));
    const place = entity.type === 'HATCH' ? drawing.entities.findIndex(isCovered) : -1;
    drawing.entities.splice(place < 0 ? drawing.entities.length : place, 0, entity);
  }
}

/** Adds new entities as one undo step. They become the selection. */
export function addEntities(label: string, ...drafts: EntityDraft[]): void {
  edit({
    label,
    change(drawing) {
      const entities = drafts.map((draft) => syncEntityRenderGeometry(draft));
      placeInDrawing(drawing, entities);
      select(entities);
    },
  });
}
