/*
 * Joins two lines, or two neighbouring sides of a polyline, with a fillet or a chamfer. The first
 * click stores the entity and its point in the studio state; the second hands both sides to
 * `fillet` or `chamfer`, which runs the change as one edit. Separate lines are cut in place and a
 * joining piece is appended, while a polyline clicked twice has its corner cut within itself. A
 * failed join yields a falsy result, which the click handler turns into a message.
 */
import type { Point } from '#core/geometry';
import {
  type DXFEntity,
  type DXFParser,
  isSplinePath,
  type LineEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import { showToast } from '#ui/toast';
import { logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { StudioState } from '../document/state';
import { type Corner, chamferCorner, type Fillet, filletCorner } from '../geometry/corner';
import { pieceOf } from '../geometry/explode';
import { heightOn, lineFieldsBetween } from '../geometry/heights';
import { between, endOf, startOf } from '../geometry/points';
import { cutPolylineCorner } from '../geometry/polyline-corner';
import { successorProps } from './new-entity';
import { findEntityAt, heldPick, isLocked } from './picking';
import type { Tool } from './tool';
import { lockedNotice } from './wording';

type LinePair = readonly [LineEntity, LineEntity];

/**
 * Both lines are checked before either is touched, so a locked second line cannot leave the first
 * one cut.
 */
function editablePair(first: DXFEntity | null, second: DXFEntity | null): LinePair | undefined {
  if (first?.type !== 'LINE' || second?.type !== 'LINE') return undefined;
  return [first, second].some(({ layer }) => isLayerLocked(layer)) ? undefined : [first, second];
}

function cutToCorner(lines: LinePair, { ends }: Corner): void {
  // `ends[i]` belongs to `lines[i]`, so the pair must keep the order in which it was given to the
  // corner function. The lines are changed in place, which keeps them the same objects, and their
  // render geometry is renewed after the new ends are in.
  for (const [i, line] of lines.entries()) {
    syncEntityRenderGeometry(Object.assign(line, lineFieldsBetween(line, startOf(ends[i]), endOf(ends[i]))));
  }
}

/** Nothing when the lines are parallel or locked. */
function filletTwoLines(first: DXFEntity, second: DXFEntity, radius: number, drawing: DXFParser) {
  const lines = editablePair(first, second);
  const corner = lines && filletCorner(...lines, radius);
  if (!corner) return undefined;
  cutToCorner(lines, corner);
  // Without a link the two lines simply meet in a sharp corner, and no entity is added.
  if (corner.link) {
    // The joining piece gets a single elevation: the first line's height at the point where the
    // piece leaves it. Its other properties come from the first line as well.
    const elevation = heightOn(lines[0], corner.link.from);
    drawing.entities.push(pieceOf(corner.link, { ...lines[0], elevation }));
  }
  return corner;
}

/** False, with nothing changed, when the lines are parallel or locked. The undo step is the caller's. */
export function chamferTwoLines(
  first: DXFEntity | null,
  second: DXFEntity | null,
  d1: number | null | undefined,
  d2: number | null | undefined,
  drawing?: DXFParser | null,
): boolean {
  // A missing drawing counts as a failure, just like a pair that cannot be edited.
  const lines = drawing && editablePair(first, second);
  // `??` replaces only null and undefined, so a distance of 0 is used as given and not swapped for
  // the stored one.
  const corner = lines && chamferCorner(...lines, d1 ?? StudioState.chamferDist1, d2 ?? StudioState.chamferDist2);
  if (!corner) return false;
  cutToCorner(lines, corner);
  // The lines have already been cut at this point, so a corner without a bevel is still a success.
  if (!corner.link) return true;
  const { from, to } = corner.link;
  // Each end takes the height of the line it touches. With the first line at 0 and the second at
  // 5, the bevel climbs from 0 to 5 and its elevation is 0.
  const [z1, z2] = [heightOn(lines[0], from), heightOn(lines[1], to)];
  const bevel = { ...between(from, to), z1, z2, elevation: z1 };
  // `type` and the bevel's coordinates come after the inherited properties, so that they win over
  // any of the same name.
  drawing.entities.push(syncEntityRenderGeometry({ ...successorProps(lines[0]), type: 'LINE', ...bevel }));
  return true;
}

/** A line or a polyline, and where it was clicked. */
interface Side {
  entity: DXFEntity;
  point: Point;
}

/**
 * An LWPOLYLINE may also hold a spline, which has no straight sides to join.
 */
const hasSides = (entity: DXFEntity): boolean =>
  entity.type === 'LINE' || (entity.type === 'LWPOLYLINE' && !isSplinePath(entity));

/** The polyline that both clicks were made on, if it was one. */
const sharedPolyline = (first: Side, second: Side): PolylineEntity | undefined =>
  first.entity === second.entity && first.entity.type === 'LWPOLYLINE' ? first.entity : undefined;

/** The click of a tool that picks two lines, one after the other, or two sides of a polyline. */
const pickingTwoLines =
  (name: string, afterFirst: () => string, join: (first: Side, second: Side) => unknown): Tool['click'] =>
  (point) => {
    const hit = findEntityAt(point);
    const first = hit && heldPick(hit.drawing);
    if (!hit || !hasSides(hit.entity)) {
      // A miss leaves the first pick in place, so the second click can simply be tried again. The
      // same goes for a click on a locked layer.
      logCommand(`${name}: Click a LINE entity.`);
    } else if (isLocked(hit.entity)) {
      showToast(lockedNotice(hit.entity.layer));
    } else if (first && (first !== hit.entity || first.type === 'LWPOLYLINE')) {
      // Reached with two different entities, or with the same polyline twice. The pick is cleared
      // before the join, so that after a failure the next click starts a new pair.
      StudioState.matchSourceEnt = null;
      if (!join({ entity: first, point: StudioState.matchSourceAt }, hit)) {
        logCommand(
          `${name}: Nothing was changed. Click two lines that meet, or two neighbouring straight sides of a polyline.`,
        );
      }
    } else {
      // Also reached when the same LINE is clicked again: it stays the first pick, with the newer
      // point. `matchSourceAt` has a meaning only while `matchSourceEnt` is set, since clearing
      // the pick resets the entity alone.
      StudioState.matchSourceEnt = hit.entity;
      StudioState.matchSourceAt = hit.point;
      logCommand(afterFirst());
    }
    return undefined;
  };

function fillet(first: Side, second: Side) {
  // Read once, at the second click, so that the geometry and the message use the same radius.
  const radius = StudioState.filletRadius;
  const polyline = sharedPolyline(first, second);
  return edit<Fillet | null | undefined>({
    label: 'Fillet Lines',
    // For a polyline the two clicked points tell which sides are meant, since both clicks gave the
    // same entity.
    change: (drawing) =>
      polyline
        ? cutPolylineCorner(polyline, [first.point, second.point], (a, b) => filletCorner(a, b, radius))
        : filletTwoLines(first.entity, second.entity, radius, drawing),
    succeeded: Boolean,
    // A radius that does not fit is still a change: the lines were brought to a sharp corner, so
    // the step succeeds with another message.
    log: (corner) =>
      corner?.fits
        ? `Applied Fillet (R=${radius}) between two intersecting lines.`
        : `FILLET: Radius ${radius} does not fit these lines. They now meet in a sharp corner.`,
  });
}

function chamfer(first: Side, second: Side) {
  const { chamferDist1: d1, chamferDist2: d2 } = StudioState;
  const polyline = sharedPolyline(first, second);
  return edit({
    label: 'Chamfer Lines',
    // The comparison with null gives both branches a boolean, which `succeeded` then tests.
    change: (drawing) =>
      polyline
        ? cutPolylineCorner(polyline, [first.point, second.point], (a, b) => chamferCorner(a, b, d1, d2)) !== null
        : chamferTwoLines(first.entity, second.entity, d1, d2, drawing),
    succeeded: Boolean,
    log: `Applied Chamfer (${d1} × ${d2}) between two intersecting lines.`,
  });
}

export const filletTool: Tool = {
  words: ['F', 'FILLET'],
  picks: true,
  prompt() {
    const radius = StudioState.filletRadius;
    return `FILLET (R=${radius}): Click first LINE, then second intersecting LINE to join with radius ${radius}.`;
  },
  click: pickingTwoLines(
    'FILLET',
    () => `FILLET (R=${StudioState.filletRadius}): First line selected. Now click the second intersecting LINE.`,
    fillet,
  ),
  // A number typed while the tool is active sets the radius for this and later fillets. The first
  // pick stays, so the radius can still change between the two clicks.
  typed(radius, drawing) {
    // Negative radii are refused with false; zero is accepted.
    if (radius < 0) return false;
    StudioState.filletRadius = radius;
    logCommand(`Fillet radius set to ${radius} ${drawing?.unitName ?? 'mm'}.`);
    return undefined;
  },
};

/**
 * Without a prompt of its own, activation logs the general "Active tool: CHAMFER". There is no
 * `typed` either, so the distances come from StudioState.
 */
export const chamferTool: Tool = {
  words: ['CHA', 'CHAMFER'],
  picks: true,
  click: pickingTwoLines(
    'CHAMFER',
    () =>
      `CHAMFER (D1=${StudioState.chamferDist1}, D2=${StudioState.chamferDist2}): ` +
      'First line selected. Click second intersecting LINE.',
    chamfer,
  ),
};
