/*
 * Reports records that repeat an earlier one, and purges a drawing of records without size and of
 * unused layers. Each record is turned into a text of rounded numbers, so one pass with a set of
 * texts already seen finds the repeats; that search changes nothing. The purge does change the
 * drawing, records first, because a layer may fall out of use with its last record.
 */
import { distance } from '#core/geometry';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { fromMillimetres } from '#engines/dxf';
import { endHeightsOf } from '#engines/dxf/geometry/heights';
import { cautiousUnit } from './cautious-unit';
import { endOf, startOf } from './points';
import { drawnVertices } from './spans';

export interface PurgeResult {
  removedDegenerate: number;
  purgedLayers: number;
}

const MIN_SIZE_MM = 1e-5;
/** A bulge has no unit, so the tolerance for lengths does not apply to it. */
const BULGE_STEP = 1e-4;
/**
 * Names are put in upper case before the lookup, so a set passed instead of this one must hold
 * upper case too.
 */
const PROTECTED_LAYERS: ReadonlySet<string> = new Set(['0', 'DEFPOINTS']);

/** Lengths as whole numbers of the tolerance. */
type Steps = (...lengths: (number | undefined)[]) => string;

/** The same text for records that draw the same; nothing for a type that is not compared. */
function shapeSignature(entity: DXFEntity, steps: Steps): string | undefined {
  switch (entity.type) {
    case 'LINE':
      // The two ends are sorted as texts, so a line drawn backwards gives the same signature.
      return [steps(entity.x1, entity.y1, entity.z1), steps(entity.x2, entity.y2, entity.z2)].sort().join('/');
    case 'CIRCLE':
      return steps(entity.cx, entity.cy, entity.z, entity.r);
    case 'LWPOLYLINE': {
      if (entity.points.length === 0) return undefined;
      const vertices = drawnVertices(entity);
      // The last vertex of an open polyline starts no segment, so a bulge left there is not
      // compared.
      const bends = (entity.closed ? vertices : vertices.slice(0, -1)).map(([, , bulge = 0]) =>
        Math.round(bulge / BULGE_STEP),
      );
      const places = vertices.map(([x, y], i) => steps(x, y, entity.points3D?.[i]?.[2]));
      const widths = (entity.widths ?? []).map((width) => steps(width));
      return [entity.closed === true, places.join(';'), bends, widths].join(':');
    }
    default:
      return undefined;
  }
}

/** Every record that repeats an earlier one on its layer. */
export function findDuplicates(entities: readonly DXFEntity[], tolerance: number): DXFEntity[] {
  // With a tolerance of 0.005, both 5 and 5.001 become 1000. A missing length counts as 0, and a
  // tiny negative one also prints as 0. The tolerance must be above zero, or positive lengths
  // would all become Infinity and match.
  const steps: Steps = (...lengths) => lengths.map((length) => Math.round((length || 0) / tolerance)).join();
  const seen = new Set<string>();
  return entities.filter((entity) => {
    const shape = shapeSignature(entity, steps);
    if (shape === undefined) return false;
    // Records of the same shape still differ when their layer, visibility, elevation or thickness
    // does.
    const { type, layer, invisible = false, elevation, thickness } = entity;
    const signature = [type, layer, invisible, steps(elevation, thickness), shape].join(':');
    const isRepeat = seen.has(signature);
    seen.add(signature);
    return isRepeat;
  });
}

/**
 * The sizes are tested as "not larger", so NaN counts as no size. A line that stands upright has
 * equal x and y at both ends and is kept for its difference in height. Polylines and splines are
 * judged by their number of points alone.
 */
function isDegenerate(entity: DXFEntity, minSize: number): boolean {
  switch (entity.type) {
    case 'LINE': {
      const [from, to] = endHeightsOf(entity);
      return !(Math.hypot(distance(startOf(entity), endOf(entity)), to - from) > minSize);
    }
    case 'CIRCLE':
    case 'ARC':
      return !(entity.r > minSize);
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
  const minSize = fromMillimetres(MIN_SIZE_MM, cautiousUnit(drawing));
  // Empty entries go too and are counted as removed. The list is replaced by a new one, so a
  // reference to the old list no longer follows the drawing.
  drawing.entities = drawing.entities.filter((entity) => entity && !isDegenerate(entity, minSize));
  const used = new Set<string>();
  // Runs after the filter, so a layer whose only records had no size is already unused here. A
  // record without a layer counts for layer 0.
  for (const { entities } of [drawing, ...drawing.blockDefinitions()]) {
    for (const { layer } of entities) used.add(layer || '0');
  }
  const unused = [...drawing.layers].filter(
    ([name, { locked }]) => !locked && !used.has(name) && !protectedLayers.has(name.toUpperCase()),
  );
  for (const [name] of unused) drawing.layers.delete(name);
  return { removedDegenerate: countBefore - drawing.entities.length, purgedLayers: unused.length };
}
