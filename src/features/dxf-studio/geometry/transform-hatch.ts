import { type Matrix, scaling, sequence } from '#core/matrix';
import type { HatchEntity } from '#engines/dxf';
import { exactBoundary, hatchLoops } from '#engines/dxf/geometry/hatch-loops';
import { copyVertices } from '#engines/dxf/geometry/vertices';
import type { HatchBoundary, HatchEdge } from '#engines/dxf/model/hatch-boundary';
import { type Motion, motionOf, transformVector, transformVertex, transformVertices } from './motion';
import { pointOf } from './points';

function movedEdge(edge: HatchEdge, { matrix, turn, scale }: Motion): HatchEdge {
  switch (edge.kind) {
    case 'line':
      return { ...edge, start: transformVertex(matrix, edge.start), end: transformVertex(matrix, edge.end) };
    case 'spline':
      return { ...edge, controlPoints: transformVertices(matrix, edge.controlPoints) };
    case 'ellipse': {
      const axis = transformVector(matrix, pointOf(edge.majorAxis));
      return { ...edge, centre: transformVertex(matrix, edge.centre), majorAxis: [axis.x, axis.y] };
    }
    case 'arc': {
      const ownTurn = edge.anticlockwise ? turn : -turn;
      return {
        ...edge,
        centre: transformVertex(matrix, edge.centre),
        radius: edge.radius * scale,
        startAngle: edge.startAngle + ownTurn,
        endAngle: edge.endAngle + ownTurn,
      };
    }
  }
}

const ownAxes = (mirrored: boolean): Matrix => scaling(mirrored ? -1 : 1, 1);

/** A mirror flips the hatch's own x axis, so within its own coordinates the boundary only turns. */
function movedBoundary(boundary: HatchBoundary, motion: Motion): HatchBoundary | undefined {
  const mirrored = boundary.mirrored !== motion.mirrored;
  const own = motionOf(sequence(ownAxes(boundary.mirrored), motion.matrix, ownAxes(mirrored)));
  if (!own) return undefined;
  const paths = boundary.paths.map((path) =>
    'edges' in path
      ? { ...path, edges: path.edges.map((edge) => movedEdge(edge, own)) }
      : { ...path, vertices: transformVertices(own.matrix, path.vertices) },
  );
  return { paths, mirrored };
}

/** True arcs and splines survive whatever keeps their shape; otherwise only the drawn loops are left. */
export function transformHatch(hatch: HatchEntity, matrix: Matrix): void {
  const motion = motionOf(matrix);
  const boundary = exactBoundary(hatch);
  hatch.boundary = boundary && motion && movedBoundary(boundary, motion);
  if (hatch.boundary) {
    hatch.loops = hatchLoops(hatch.boundary);
    hatch.points = copyVertices(hatch.loops[0] ?? []);
  } else {
    hatch.loops = hatch.loops.map((loop) => transformVertices(matrix, loop));
    hatch.points = transformVertices(matrix, hatch.points);
  }
}
