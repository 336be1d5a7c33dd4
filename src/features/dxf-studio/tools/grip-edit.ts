import { cloneEntity, type DimensionEntity, type DXFBlock, type DXFParser } from '#engines/dxf';
import { getActiveParser } from '../document/active-drawing';
import { StudioState } from '../document/state';
import { dropSupersededBlocks } from '../geometry/dimension';
import { dragGrip, type EntityGrip } from '../query/grips';
import { isLocked } from './picking';

const grabbedDimensions = new WeakMap<EntityGrip, { record: DimensionEntity; block: DXFBlock | null }>();

/** Each step of a drag starts from the dimension as it was grabbed, or its rounded value and its picture would drift. */
function returnToGrabbed(dimension: DimensionEntity, grip: EntityGrip, drawing: DXFParser): void {
  const grabbed = grabbedDimensions.get(grip);
  if (!grabbed) {
    grabbedDimensions.set(grip, { record: cloneEntity(dimension), block: drawing._getBlock(dimension.blockName) });
    return;
  }
  Object.assign(dimension, cloneEntity(grabbed.record));
  if (grabbed.block) drawing.addBlock(grabbed.block);
}

/** Moves a grip of the active drawing. The undo step and the post-edit sync are the caller's. */
export function applyGripDrag(grip: EntityGrip, x: number, y: number): void {
  const drawing = getActiveParser();
  const entity = drawing?.entities.find(({ _id }) => _id === grip.entId);
  if (!drawing || !entity || isLocked(entity)) return;
  if (entity.type === 'DIMENSION' && grip === StudioState.activeGrip) returnToGrabbed(entity, grip, drawing);
  dragGrip(entity, grip, { x, y }, drawing);
  if (entity.type === 'DIMENSION') dropSupersededBlocks(drawing);
}
