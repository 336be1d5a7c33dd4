/** Applying one motion to many entities, inside an edit. */
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { copyEntity } from '../geometry/copy';
import { dropSupersededBlocks } from '../geometry/dimension';
import type { Motion } from '../geometry/motion';
import { transformEntity } from '../geometry/transform';

export function moveAll(entities: readonly DXFEntity[], motion: Motion, drawing: DXFParser): void {
  for (const entity of entities) transformEntity(entity, motion, drawing);
  dropSupersededBlocks(drawing);
}

/** Appends a copy of every source for each motion, and answers the copies. */
export function appendCopies(
  sources: readonly DXFEntity[],
  motions: readonly Motion[],
  drawing: DXFParser,
): DXFEntity[] {
  return motions.flatMap((motion) =>
    sources.map((source) => {
      const copy = copyEntity(source);
      transformEntity(copy, motion, drawing);
      drawing.entities.push(copy);
      return copy;
    }),
  );
}
