/** The drawings themselves: one alone, the two laid over each other, or side by side. */

import type { Context2D } from '#core/context-2d';
import { type Box, boxesOverlap } from '#core/geometry';
import { transformBox } from '#core/matrix';
import type { Slot } from '#core/slots';
import { computeSteppedDiffBoxes, type DXFEntity, type DXFParser, isChangedPart, UNITS } from '#engines/dxf';
import { currentEntityDiff, DXFState, drawingIn, isLayerCompared, isLayerVisible } from '#features/dxf-workbench';
import { StudioState, type ViewMode } from '../document/state';
import { canvasSize } from '../view/canvas';
import { project } from '../view/projection';
import { paneOf, pixelsPerUnit, shownViewMode, slotProjection } from '../view/viewport';
import { EntityPainter, type Ink, type PainterOptions } from './entity-painter';
import { drawShape } from './marks';
import { getCommonCompareColor, revisionColor } from './style';

const DIFF_BOX_WIDTH = 1.15;

/** An entity whose grip is being dragged changes with every move, so it is left to the highlights. */
const isDragged = (entity: DXFEntity, slot: Slot): boolean =>
  StudioState.activeGrip !== null && slot === StudioState.activeSlot && entity._id === StudioState.activeGrip.entId;

/** Answers what the picture has cost. */
export function paintSlot(
  ctx: Context2D,
  slot: Slot,
  paint: (painter: EntityPainter, drawing: DXFParser) => void,
  options?: PainterOptions,
): number {
  const drawing = drawingIn(slot);
  if (!drawing) return 0;
  const painter = new EntityPainter(ctx, drawing, slot, options);
  paint(painter, drawing);
  return painter.finish();
}

/** What only that revision has. */
export function changesOf(slot: Slot): readonly DXFEntity[] {
  const diff = currentEntityDiff();
  return (slot === 'A' ? diff?.removed : diff?.added) ?? [];
}

/** A changed entity: what differs in `ink`, what the other revision has too in `common`, or not at all. */
export function paintChange(painter: EntityPainter, entity: DXFEntity, ink: Ink, common?: Ink): void {
  const { _diffSubSegments: changed = [], _commonSubSegments: shared = [] } = entity;
  if (shownViewMode() !== 'overlay' || changed.length === 0 || shared.length === 0) {
    painter.paintParts(entity, (part) => (isChangedPart(entity, part) ? ink : common));
    return;
  }
  if (common) for (const segment of shared) painter.paint(segment, common);
  for (const segment of changed) painter.paint(segment, ink);
}

const takesPart = (entity: DXFEntity, slot: Slot): boolean => isLayerCompared(entity.layer) && !isDragged(entity, slot);

/** The changes come last, so that nothing covers them. */
function paintRevision(ctx: Context2D, slot: Slot, withUnchanged = true): number {
  const changes = new Set(changesOf(slot));
  const [ink, common] = [{ color: revisionColor(slot) }, { color: getCommonCompareColor() }];
  return paintSlot(ctx, slot, (painter, drawing) => {
    for (const entity of withUnchanged ? drawing.entities : []) {
      if (!changes.has(entity) && takesPart(entity, slot)) painter.paint(entity, common);
    }
    for (const entity of changes) if (takesPart(entity, slot)) paintChange(painter, entity, ink, common);
  });
}

function paintDiffBoxes(ctx: Context2D, slot: Slot): number {
  const drawing = drawingIn(slot);
  if (!drawing || !StudioState.showDiffBoxes) return 0;
  const projection = slotProjection(slot);
  const pane = paneOf(slot);
  const options = {
    boxSizeMils: DXFState.highlightBoxMils,
    toMils: UNITS[drawing.unitName].toMils,
    scale: pixelsPerUnit(slot),
    canvasW: canvasSize().width,
    canvasH: canvasSize().height,
    skipOffCanvas: true,
    useLocalCoords: true,
  };
  let count = 0;
  for (const entity of changesOf(slot)) {
    if (!takesPart(entity, slot) || !isLayerVisible(entity.layer)) continue;
    if (!boxesOverlap(pane, transformBox(projection.ground, drawing.getEntityBBox(entity)))) continue;
    const boxes = computeSteppedDiffBoxes(entity, (x, y) => project(projection, { x, y }), options);
    drawShape(ctx, { stroke: revisionColor(slot), width: DIFF_BOX_WIDTH }, () => {
      for (const { x, y, w, h } of boxes) ctx.rect(x, y, w, h);
    });
    count += boxes.length;
  }
  return count;
}

/** In its own colours; with an `area`, only what lies near those canvas pixels, of all entities or of `some`. */
export function paintActiveDrawing(ctx: Context2D, area?: Box, some?: readonly DXFEntity[]): number {
  const { activeSlot } = StudioState;
  const paintAll = (painter: EntityPainter, { entities }: DXFParser): void => {
    for (const entity of some ?? entities) if (!isDragged(entity, activeSlot)) painter.paint(entity);
  };
  return paintSlot(ctx, activeSlot, paintAll, { area });
}

const SCENES: Record<ViewMode, (ctx: Context2D) => number> = {
  single: paintActiveDrawing,
  // Rev A stands for what both have.
  overlay: (ctx) =>
    paintRevision(ctx, 'A') + paintDiffBoxes(ctx, 'A') + paintRevision(ctx, 'B', false) + paintDiffBoxes(ctx, 'B'),
  side: (ctx) => paintRevision(ctx, 'A') + paintRevision(ctx, 'B'),
};

/** Answers what the picture has cost. */
export const paintScene = (ctx: Context2D): number => SCENES[shownViewMode()](ctx);
