import { distance } from '#core/geometry';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { endOf, startOf } from './points';
import { drawnVertices } from './spans';

export interface PurgeResult {
  removedDegenerate: number;
  purgedLayers: number;
}

const MIN_SIZE = 1e-5;
/** A bulge has no unit, so the tolerance for lengths does not apply to it. */
const BULGE_STEP = 1e-4;
const PROTECTED_LAYERS: ReadonlySet<string> = new Set(['0', 'DEFPOINTS']);

/** The same text for records that draw the same; nothing for a type that is not compared. */
function shapeSignature(entity: DXFEntity, tolerance: number): string | undefined {
  const steps = (...values: number[]): string => values.map((value) => Math.round((value || 0) / tolerance)).join();
  switch (entity.type) {
    case 'LINE':
      return [steps(entity.x1, entity.y1), steps(entity.x2, entity.y2)].sort().join('/');
    case 'CIRCLE':
      return steps(entity.cx, entity.cy, entity.r);
    case 'LWPOLYLINE': {
      if (entity.points.length === 0) return undefined;
      const vertices = drawnVertices(entity);
      const bends = (entity.closed ? vertices : vertices.slice(0, -1)).map(([, , bulge = 0]) =>
        Math.round(bulge / BULGE_STEP),
      );
      return [entity.closed === true, vertices.map(([x, y]) => steps(x, y)).join(';'), bends].join(':');
    }
    default:
      return undefined;
  }
}

/** Every record that repeats an earlier one on its layer. */
export function findDuplicates(entities: readonly DXFEntity[], tolerance: number): DXFEntity[] {
  const seen = new Set<string>();
  return entities.filter((entity) => {
    const shape = shapeSignature(entity, tolerance);
    if (shape === undefined) return false;
    const signature = `${entity.type}:${entity.layer}:${entity.invisible === true}:${shape}`;
    const isRepeat = seen.has(signature);
    seen.add(signature);
    return isRepeat;
  });
}

function isDegenerate(entity: DXFEntity): boolean {
  switch (entity.type) {
    case 'LINE':
      return !(distance(startOf(entity), endOf(entity)) > MIN_SIZE);
    case 'CIRCLE':
    case 'ARC':
      return !(entity.r > MIN_SIZE);
    case 'LWPOLYLINE':
    case 'SPLINE':
      return entity.points.length < 2;
    default:
      return false;
  }
}

/** Removes records of no size, then the unlocked layers that neither the drawing nor its blocks use. */
export function purgeDrawing(drawing?: DXFParser | null, protectedLayers = PROTECTED_LAYERS): PurgeResult {
  if (!drawing?.entities) return { removedDegenerate: 0, purgedLayers: 0 };
  const countBefore = drawing.entities.length;
  drawing.entities = drawing.entities.filter((entity) => entity && !isDegenerate(entity));
  const used = new Set<string>();
  for (const { entities } of [drawing, ...drawing.blockDefinitions()]) {
    for (const { layer } of entities) used.add(layer || '0');
  }
  const unused = [...drawing.layers].filter(
    ([name, { locked }]) => !locked && !used.has(name) && !protectedLayers.has(name.toUpperCase()),
  );
  for (const [name] of unused) drawing.layers.delete(name);
  return { removedDegenerate: countBefore - drawing.entities.length, purgedLayers: unused.length };
}
