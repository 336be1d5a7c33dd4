/*
 * Turns drawing entities into snap features in raster coordinates, mapping each point through one
 * matrix before it reaches the snap manager. The manager's own feature count serves as the limit,
 * so a full manager ends the work early and later entities go without snaps.
 */
import { type Matrix, transformPoint } from '#core/matrix';
import type { DXFEntity } from '#engines/dxf';
import type { OSNAPManager } from '#engines/measure';

/** Features of every origin count towards this. */
const MAX_SNAP_FEATURES = 15_000;

/** Adds the end points, midpoints and centres of top-level entities. `toRaster` keeps shapes. */
export function addSnapFeatures(snaps: OSNAPManager, entities: readonly DXFEntity[], toRaster: Matrix): void {
  const isFull = (): boolean => snaps.features.length >= MAX_SNAP_FEATURES;
  const at = (x: number, y: number): [number, number] => {
    const point = transformPoint(toRaster, { x, y });
    return [point.x, point.y];
  };

  for (const entity of entities) {
    if (isFull()) return;
    switch (entity.type) {
      case 'LINE':
        snaps.addLine(...at(entity.x1, entity.y1), ...at(entity.x2, entity.y2));
        break;
      case 'CIRCLE':
      case 'ARC':
        // `at` maps points only, so the radius is scaled by the length of the matrix's first
        // column. A quarter turn at double size starts with 0 and 2, which makes a radius of 3
        // into 6.
        snaps.addCircle(...at(entity.cx, entity.cy), entity.r * Math.hypot(toRaster[0], toRaster[1]));
        break;
      case 'ELLIPSE':
        snaps.addPoint(...at(entity.cx, entity.cy), 'center');
        break;
      case 'POINT':
      case 'INSERT':
        snaps.addPoint(...at(entity.x, entity.y));
        break;
      case 'LWPOLYLINE':
      case 'SPLINE':
        for (const [index, [x, y]] of entity.points.entries()) {
          // Checked again at each vertex, because a single long polyline could run far past the
          // limit.
          if (isFull()) return;
          const next = entity.points.at(index + 1);
          snaps.addPoint(...at(x, y));
          if (next) snaps.addLine(...at(x, y), ...at(next[0], next[1]));
        }
    }
  }
}
