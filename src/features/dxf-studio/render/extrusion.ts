/** The walls that entities with a thickness raise in a 3D view. Nothing is sorted by depth. */
import { type Box, boxCentre, boxCorners, boxesOverlap, boxOfPoints, type Point, TAU, toRadians } from '#core/geometry';
import { IDENTITY, type Matrix, multiply, transformBox, transformPoint } from '#core/matrix';
import { arcSweep, ellipsePoints, type LeafEntity, outlineOf, type PlacedEntity, type Vertex } from '#engines/dxf';
import { arcPoints } from '#engines/dxf/geometry/arcs';
import { isFullEllipse } from '#engines/dxf/geometry/ellipse';
import { type Pen, type Surface, solidPen } from '#engines/dxf/render/surface';
import { StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import { type Projection, planeAt } from '../view/projection';

/** A face is tinted when shaded, and covers what lies behind it when hidden lines are removed. */
type FaceOpacity = Record<'3d_shaded' | '3d_hidden', number>;

/**
 * Opacities for the parts of one extrusion. Without a `cap` the top is never filled, whatever the
 * footprint's `hasCap` says.
 */
interface Finish {
  wall: FaceOpacity;
  cap?: FaceOpacity;
  edge: number;
}

/** The line that walls stand on. */
interface Footprint {
  points: readonly Vertex[];
  /** A last wall leads back to the first point. */
  closed: boolean;
  hasCap: boolean;
  /** Every so many points an upright edge is drawn. */
  edgeEvery: number;
  finish: Finish;
  /** Of points that do not lie at the entity's base height. */
  heights?: (number | undefined)[];
}

const face = (shaded: number, hidden: number): FaceOpacity => ({ '3d_shaded': shaded, '3d_hidden': hidden });

const FINISHES = {
  line: { wall: face(0.22, 0.92), edge: 0.85 },
  path: { wall: face(0.18, 0.92), cap: face(0.28, 0.95), edge: 0.88 },
  curve: { wall: face(0.16, 0.9), cap: face(0.24, 0.94), edge: 0.85 },
};

const CURVE_STEPS = 28;
/**
 * Has to divide `CURVE_STEPS` evenly, because the quotient is the step of an index into the
 * points: 28 / 4 = 7 gives edges at points 0, 7, 14 and so on.
 */
const EDGES_PER_CURVE = 4;
const EDGES_PER_PATH = 12;
/** Pixels. Walls on a smaller footprint merge into one upright stroke. */
const SPECK = 4;
const FLAT_TYPES: ReadonlySet<string> = new Set(['TEXT', 'POINT', 'DIMENSION']);
const MIN_THICKNESS = 0.001;
const DEFAULT_DEPTH = 12;
const CIRCLE_DEPTH_SHARE = 0.75;
const EDGE_WIDTH = { min: 0.95, share: 0.9 };

/**
 * An entity's own thickness wins, and may be negative. Without one, automatic extrusion applies
 * outside the 2d style to parts at a depth of at most 1. A depth setting of zero counts as unset,
 * so a circle then rises 12 * 0.75 = 9.
 */
function thicknessOf({ entity, depth }: PlacedEntity): number {
  if (entity.thickness) return entity.thickness;
  if (!StudioState.auto3DExtrude || StudioState.visualStyle === '2d' || depth > 1) return 0;
  return (StudioState.auto3DDepth || DEFAULT_DEPTH) * (entity.type === 'CIRCLE' ? CIRCLE_DEPTH_SHARE : 1);
}

/**
 * Left open even for a full circle, so no wall is added from the last point back to the first.
 * `hasCap` is therefore passed separately.
 */
const curve = (points: Vertex[], hasCap: boolean): Footprint => ({
  points,
  closed: false,
  hasCap,
  edgeEvery: CURVE_STEPS / EDGES_PER_CURVE,
  finish: FINISHES.curve,
});

/**
 * The step is kept at 1 or more, since a step of 0 would never let the edge loop end. With 30
 * points it is 2, which gives 15 upright edges; with fewer than 24 points each one gets an edge.
 */
const path = (points: readonly Vertex[], closed: boolean): Footprint => ({
  points,
  closed,
  hasCap: closed,
  edgeEvery: Math.max(1, Math.floor(points.length / EDGES_PER_PATH)),
  finish: FINISHES.path,
});

function footprintOf(entity: LeafEntity): Footprint | undefined {
  switch (entity.type) {
    case 'LINE': {
      // The finish and the heights come after the spread, so that they replace or extend what
      // `path` supplies. The two heights match the two points by index.
      const { x1, y1, x2, y2, z1, z2 } = entity;
      return {
        ...path(
          [
            [x1, y1],
            [x2, y2],
          ],
          false,
        ),
        finish: FINISHES.line,
        heights: [z1, z2],
      };
    }
    case 'CIRCLE':
      return curve(arcPoints({ ...entity, start: 0, sweep: TAU }, CURVE_STEPS), true);
    case 'ARC': {
      const sweep = toRadians(arcSweep(entity.startAngle, entity.endAngle));
      return curve(arcPoints({ ...entity, start: toRadians(entity.startAngle), sweep }, CURVE_STEPS), false);
    }
    case 'ELLIPSE':
      // Only a full ellipse gets a lid; a partial one raises bare walls, like an arc.
      return curve(ellipsePoints(entity, CURVE_STEPS), isFullEllipse(entity));
    case 'LWPOLYLINE':
    case 'SPLINE':
      return path(outlineOf(entity), entity.closed === true);
    case 'SOLID':
    case 'HATCH':
      return path(entity.points, true);
    default:
      return undefined;
  }
}

interface Walls {
  footprint: Footprint;
  /** On the canvas. */
  bottom: Point[];
  top: Point[];
}

/**
 * Styles other than these two get no faces, only edges. Hidden-line faces take the background
 * colour, so their high opacity masks what was drawn earlier. The cap is filled after the walls
 * and so lies over them.
 */
function fillFaces(surface: Surface, { footprint, bottom, top }: Walls, ink: string): void {
  const { visualStyle, background } = StudioState;
  if (visualStyle !== '3d_shaded' && visualStyle !== '3d_hidden') return;
  const { closed, hasCap, finish } = footprint;
  const pen = solidPen(visualStyle === '3d_hidden' ? background : ink, 1);
  const wallPen = { ...pen, opacity: finish.wall[visualStyle] };
  // An open line of n points has n - 1 walls and a closed one n; the remainder below matters only
  // for the closing wall, which ends at point 0.
  for (let from = 0; from < (closed ? top.length : top.length - 1); from++) {
    const to = (from + 1) % top.length;
    surface.fill([[bottom[from], bottom[to], top[to], top[from]]], wallPen);
  }
  if (hasCap && finish.cap) surface.fill([top], { ...pen, opacity: finish.cap[visualStyle] });
}

/**
 * Edges are a little thinner than the entity's line, down to a floor: a width of 2 gives 1.8, a
 * width of 1 gives 0.95.
 */
const edgePen = ({ color, width }: Pen, { edge }: Finish): Pen => ({
  ...solidPen(color, Math.max(EDGE_WIDTH.min, EDGE_WIDTH.share * width)),
  opacity: edge,
});

/**
 * The points are already canvas pixels, hence the identity matrix.
 */
function strokeThrough(surface: Surface, points: readonly Point[], closed: boolean, pen: Pen): void {
  surface.stroke({ points: points.map(({ x, y }) => [x, y]), closed }, IDENTITY, pen);
}

function strokeEdges(surface: Surface, { footprint, bottom, top }: Walls, pen: Pen): void {
  strokeThrough(surface, top, footprint.closed, pen);
  for (let i = 0; i < top.length; i += footprint.edgeEvery) strokeThrough(surface, [bottom[i], top[i]], false, pen);
}

interface Stage {
  surface: Surface;
  projection: Projection;
  /** The canvas pixels worth painting. */
  view: Box;
}

/** `box` is the entity's in its own coordinates, `pen` that of its line. Answers the number of walls drawn. */
export function drawExtrusion({ surface, projection, view }: Stage, placed: PlacedEntity, box: Box, pen: Pen): number {
  const { entity } = placed;
  const thickness = placed.inDimension || FLAT_TYPES.has(entity.type) ? 0 : thicknessOf(placed);
  // Written as a negation so that a thickness that is not a number also ends here. The absolute
  // value lets downward extrusions through.
  if (!(Math.abs(thickness) > MIN_THICKNESS)) return 0;
  const base = shownHeightOf(entity);
  const planeOf = (height: number): Matrix => multiply(planeAt(projection, height), placed.matrix);

  // The flat box is projected at both heights, and the box around the two results bounds the whole
  // extrusion, so it can be culled before any outline is computed.
  const [foot, head] = [base, base + thickness].map((height) => transformBox(planeOf(height), box));
  // The box is projected at the base height only, which says little about a line whose ends have
  // their own z. Such a line skips both shortcuts below.
  const hasOwnHeights = entity.type === 'LINE' && Boolean(entity.z1 || entity.z2);
  if (!hasOwnHeights && !boxesOverlap(view, boxOfPoints([foot, head].flatMap(boxCorners)))) return 0;
  // Only the footprint is measured, so something small but tall still shows as a stroke from foot
  // to head.
  if (!hasOwnHeights && Math.max(foot.maxX - foot.minX, foot.maxY - foot.minY) < SPECK) {
    strokeThrough(surface, [boxCentre(foot), boxCentre(head)], false, edgePen(pen, FINISHES.line));
    return 1;
  }

  const footprint = footprintOf(entity);
  if (!footprint || footprint.points.length < 2) return 0;
  const raisedBy = (rise: number): Point[] =>
    footprint.points.map(([x, y], i) => transformPoint(planeOf((footprint.heights?.[i] || base) + rise), { x, y }));
  // Both outlines come from the same points in the same order, so `bottom[i]` lies under `top[i]`;
  // the faces and upright edges depend on that pairing.
  const walls = { footprint, bottom: raisedBy(0), top: raisedBy(thickness) };
  // Faces go before edges, since nearly opaque faces would otherwise cover the lines.
  fillFaces(surface, walls, pen.color);
  strokeEdges(surface, walls, edgePen(pen, footprint.finish));
  return footprint.points.length;
}
