import type { Box, Point } from '#core/geometry';
import type { DXFBlock, DXFEntity, DXFParser } from '#engines/dxf';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { entityBox } from '#engines/dxf/geometry/entity-box';

interface Indexed {
  revision: number;
  entities: readonly DXFEntity[];
  count: number;
  index: BoxIndex<DXFEntity>;
}

const indexes = new WeakMap<DXFParser | DXFBlock, Indexed>();

/** The square of all points within `reach` of `point` on both axes. */
export const windowAround = ({ x, y }: Point, reach: number): Box => ({
  minX: x - reach,
  minY: y - reach,
  maxX: x + reach,
  maxY: y + reach,
});

/** The records of a drawing, or of one of its blocks, whose boxes meet the window, in drawing order. */
export function entitiesWithin(drawing: DXFParser, window: Box, block?: DXFBlock): DXFEntity[] {
  const owner = block ?? drawing;
  const { entities } = owner;
  // The contents of a block are only ever replaced as a whole, so its index outlives edits of the drawing.
  const revision = block ? 0 : drawing._mutationRev;
  let indexed = indexes.get(owner);
  if (indexed?.revision !== revision || indexed.entities !== entities || indexed.count !== entities.length) {
    const index = new BoxIndex(entities, (entity) =>
      block ? entityBox(entity, drawing) : drawing.getEntityBBox(entity),
    );
    indexed = { revision, entities, count: entities.length, index };
    indexes.set(owner, indexed);
  }
  return indexed.index.within(window);
}
