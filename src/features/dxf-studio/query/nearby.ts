import type { Box, Point } from '#core/geometry';
import { squareAround } from '#core/geometry';
import type { DXFBlock, DXFEntity, DXFParser } from '#engines/dxf';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { entityBox } from '#engines/dxf/geometry/entity-box';

interface Indexed {
  revision: number;
  entities: readonly DXFEntity[];
  count: number;
  index: Pick<BoxIndex<DXFEntity>, 'within'>;
}

const NUMBERS_PER_BOX = 4;

const indexes = new WeakMap<DXFParser | DXFBlock, Indexed>();

/** The square of all points within `reach` of `point` on both axes. */
export const windowAround = ({ x, y }: Point, reach: number): Box => squareAround(x, y, reach);

/**
 * Every edit voids the drawing's index, and sorting a new tree would stall the next pointer move. Boxes packed in a row
 * are laid out in one pass, and running through a hundred thousand of them takes a fraction of a millisecond.
 */
function packedBoxes(drawing: DXFParser): Indexed['index'] {
  const { entities } = drawing;
  const boxes = new Float64Array(NUMBERS_PER_BOX * entities.length);
  let next = 0;
  for (const entity of entities) {
    const box = drawing.getEntityBBox(entity);
    boxes[next++] = box.minX;
    boxes[next++] = box.minY;
    boxes[next++] = box.maxX;
    boxes[next++] = box.maxY;
  }
  return {
    within({ minX, minY, maxX, maxY }) {
      const found: DXFEntity[] = [];
      for (let at = 0; at < boxes.length; at += NUMBERS_PER_BOX) {
        const meets = boxes[at] <= maxX && boxes[at + 1] <= maxY && boxes[at + 2] >= minX && boxes[at + 3] >= minY;
        if (meets) found.push(entities[at / NUMBERS_PER_BOX]);
      }
      return found;
    },
  };
}

/** The records of a drawing, or of one of its blocks, whose boxes meet the window, in drawing order. */
export function entitiesWithin(drawing: DXFParser, window: Box, block?: DXFBlock): DXFEntity[] {
  const owner = block ?? drawing;
  const { entities } = owner;
  // The contents of a block are only ever replaced as a whole, so its index outlives edits of the drawing.
  const revision = block ? 0 : drawing._mutationRev;
  let indexed = indexes.get(owner);
  if (indexed?.revision !== revision || indexed.entities !== entities || indexed.count !== entities.length) {
    const index = block ? new BoxIndex(entities, (entity) => entityBox(entity, drawing)) : packedBoxes(drawing);
    indexed = { revision, entities, count: entities.length, index };
    indexes.set(owner, indexed);
  }
  return indexed.index.within(window);
}
