import { scaleAndOffsetEnt } from '../compare/normalize';
import { insertPlacements } from '../geometry/insert';
import type { DXFEntity, InsertEntity } from '../model/entities';

/** Each copy is a record of its own, so a damaged count must not make millions of them. */
const MAX_LETTERED_CELLS = 1024;

/**
 * An insert's attributes become texts of their own, and take along what they owe to it: they are on its layer where
 * they name none, are invisible with it, and stand in every cell of its array.
 */
export function attachedTo(insert: InsertEntity, attributes: DXFEntity[]): DXFEntity[] {
  for (const attribute of attributes) {
    if (attribute.layer === '0') attribute.layer = insert.layer;
    if (insert.invisible) attribute.invisible = true;
  }
  if (!insert.array) return attributes;
  const cells = insertPlacements({ ...insert, x: 0, y: 0 }, { baseX: 0, baseY: 0 }).slice(0, MAX_LETTERED_CELLS);
  return cells.flatMap(([, , , , dx, dy]) =>
    attributes.map((attribute) => scaleAndOffsetEnt(attribute, { ratio: 1, dx, dy })),
  );
}
