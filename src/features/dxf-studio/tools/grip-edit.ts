import { getActiveParser } from '../document/active-drawing';
import { dropSupersededBlocks } from '../geometry/dimension';
import { dragGrip, type EntityGrip } from '../query/grips';
import { isLocked } from './picking';

/** Moves a grip of the active drawing. The undo step and the post-edit sync are the caller's. */
export function applyGripDrag(grip: EntityGrip, x: number, y: number): void {
  const drawing = getActiveParser();
  const entity = drawing?.entities.find(({ _id }) => _id === grip.entId);
  if (!drawing || !entity || isLocked(entity)) return;
  dragGrip(entity, grip, { x, y }, drawing);
  if (entity.type === 'DIMENSION') dropSupersededBlocks(drawing);
}
