import { distance } from '#core/geometry';
import { determinant, type Matrix, scaling, sequence, transformPoint } from '#core/matrix';
import type { HatchEntity } from '#engines/dxf';
import { exactBoundary, hatchLoops } from '#engines/dxf/geometry/hatch-loops';
import { copyVertices } from '#engines/dxf/geometry/vertices';
import type { GroupPair } from '#engines/dxf/model/entities';
import type { HatchBoundary, HatchEdge } from '#engines/dxf/model/hatch-boundary';
import { type Motion, motionOf, transformVector, transformVertex, transformVertices } from './motion';
import { heading, ORIGIN, pointOf, polarPoint } from './points';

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

/** What `matrix` does as seen in the hatch's own coordinates, before and after. */
const inOwnAxes = (matrix: Matrix, wasMirrored = false, isMirrored = false): Matrix =>
  sequence(ownAxes(wasMirrored), matrix, ownAxes(isMirrored));

/** A mirror flips the hatch's own x axis, so within its own coordinates the boundary only turns. */
function movedBoundary(boundary: HatchBoundary, motion: Motion): HatchBoundary | undefined {
  const mirrored = boundary.mirrored !== motion.mirrored;
  const own = motionOf(inOwnAxes(motion.matrix, boundary.mirrored, mirrored));
  if (!own) return undefined;
  const paths = boundary.paths.map((path) =>
    'edges' in path
      ? { ...path, edges: path.edges.map((edge) => movedEdge(edge, own)) }
      : { ...path, vertices: transformVertices(own.matrix, path.vertices) },
  );
  return { paths, mirrored };
}

const Pattern = { angle: 52, scale: 41, lineAngle: 53, baseX: 43, offsetX: 45, dash: 49 } as const;

/** Each line of a pattern is given as it is drawn: angle, base point, the step to its next repeat, and dashes. */
function movedPattern(groups: readonly GroupPair[], matrix: Matrix): GroupPair[] {
  const values = groups.map(([, value]) => Number(value));
  let stretch = 1;
  for (const [i, [code]] of groups.entries()) {
    if (code === Pattern.angle || code === Pattern.lineAngle) {
      const direction = transformVector(matrix, polarPoint(ORIGIN, 1, values[i]));
      values[i] = heading(ORIGIN, direction);
      stretch = distance(ORIGIN, direction);
    } else if (code === Pattern.scale) {
      values[i] *= Math.sqrt(Math.abs(determinant(matrix)));
    } else if (code === Pattern.dash) {
      values[i] *= stretch;
    } else if ((code === Pattern.baseX || code === Pattern.offsetX) && groups[i + 1]?.[0] === code + 1) {
      const move = code === Pattern.baseX ? transformPoint : transformVector;
      const { x, y } = move(matrix, { x: values[i], y: values[i + 1] });
      values.splice(i, 2, x, y);
    }
  }
  return groups.map(([code], i) => [code, String(values[i])]);
}

/** True arcs and splines survive whatever keeps their shape; otherwise only the drawn loops are left. */
export function transformHatch(hatch: HatchEntity, matrix: Matrix): void {
  const motion = motionOf(matrix);
  const boundary = exactBoundary(hatch);
  hatch.boundary = boundary && motion && movedBoundary(boundary, motion);
  hatch.patternGroups &&= movedPattern(
    hatch.patternGroups,
    inOwnAxes(matrix, boundary?.mirrored, hatch.boundary?.mirrored),
  );
  if (hatch.boundary) {
    hatch.loops = hatchLoops(hatch.boundary);
    hatch.points = copyVertices(hatch.loops[0] ?? []);
  } else {
    hatch.loops = hatch.loops.map((loop) => transformVertices(matrix, loop));
    hatch.points = transformVertices(matrix, hatch.points);
  }
}
