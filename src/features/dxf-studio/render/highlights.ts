/** The selected and the hovered entities, painted over the scene. */

import type { Context2D } from '#core/context-2d';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { isLayerCompared } from '#features/dxf-workbench';
import { isSelected } from '../document/selection';
import { StudioState } from '../document/state';
import { shownViewMode } from '../view/viewport';
import type { Ink } from './entity-painter';
import { SKY } from './marks';
import { changesOf, paintChange, paintSlot } from './scene';

const SELECTION_INK: Ink = { color: SKY, extraWidth: 1.8 };
const HOVER_INK: Ink = { color: '#fbbf24', extraWidth: 1 };

/** Of a changed entity only the change lights up. */
function paintHighlighted(ctx: Context2D, entities: readonly DXFEntity[], ink: Ink): number {
  const { activeSlot, activeGrip } = StudioState;
  const isComparing = shownViewMode() !== 'single';
  // During a drag the comparison's marks describe what the entity was before it.
  const changes = new Set(isComparing && !activeGrip ? changesOf(activeSlot) : []);
  return paintSlot(ctx, activeSlot, (painter) => {
    for (const entity of entities) {
      if (isComparing && !isLayerCompared(entity.layer)) continue;
      if (changes.has(entity) && entity._diffSubIndices?.size !== 0) paintChange(painter, entity, ink);
      else painter.paint(entity, ink);
    }
  });
}

export const paintSelection = (ctx: Context2D, selection: readonly DXFEntity[]): number =>
  paintHighlighted(ctx, selection, SELECTION_INK);

export function paintHover(ctx: Context2D, drawing: DXFParser): number {
  const hovered = drawing.entities.find(({ _id }) => _id === StudioState.hoveredId);
  return hovered && !isSelected(hovered) ? paintHighlighted(ctx, [hovered], HOVER_INK) : 0;
}
