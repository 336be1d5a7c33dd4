import { type DXFEntity, type DXFParser, type LineEntity, syncEntityRenderGeometry } from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import { showToast } from '#ui/toast';
import { logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { StudioState } from '../document/state';
import { type Corner, chamferCorner, filletCorner } from '../geometry/corner';
import { pieceOf } from '../geometry/explode';
import { heightOn, lineFieldsBetween } from '../geometry/heights';
import { between, endOf, startOf } from '../geometry/points';
import { successorProps } from './new-entity';
import { findEntityAt, heldPick, isLocked } from './picking';
import type { Tool } from './tool';
import { lockedNotice } from './wording';

type LinePair = readonly [LineEntity, LineEntity];

function editablePair(first: DXFEntity | null, second: DXFEntity | null): LinePair | undefined {
  if (first?.type !== 'LINE' || second?.type !== 'LINE') return undefined;
  return [first, second].some(({ layer }) => isLayerLocked(layer)) ? undefined : [first, second];
}

function cutToCorner(lines: LinePair, { ends }: Corner): void {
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
  if (corner.link) {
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
  const lines = drawing && editablePair(first, second);
  const corner = lines && chamferCorner(...lines, d1 ?? StudioState.chamferDist1, d2 ?? StudioState.chamferDist2);
  if (!corner) return false;
  cutToCorner(lines, corner);
  if (!corner.link) return true;
  const { from, to } = corner.link;
  const [z1, z2] = [heightOn(lines[0], from), heightOn(lines[1], to)];
  const bevel = { ...between(from, to), z1, z2, elevation: z1 };
  drawing.entities.push(syncEntityRenderGeometry({ ...successorProps(lines[0]), type: 'LINE', ...bevel }));
  return true;
}

/** The click of a tool that picks two lines, one after the other. */
const pickingTwoLines =
  (name: string, afterFirst: () => string, join: (first: DXFEntity, second: DXFEntity) => void): Tool['click'] =>
  (point) => {
    const hit = findEntityAt(point);
    const first = hit && heldPick(hit.drawing);
    if (hit?.entity.type !== 'LINE') {
      logCommand(`${name}: Click a LINE entity.`);
    } else if (isLocked(hit.entity)) {
      showToast(lockedNotice(hit.entity.layer));
    } else if (first && first !== hit.entity) {
      StudioState.matchSourceEnt = null;
      join(first, hit.entity);
    } else {
      StudioState.matchSourceEnt = hit.entity;
      logCommand(afterFirst());
    }
    return undefined;
  };

function fillet(first: DXFEntity, second: DXFEntity): void {
  const radius = StudioState.filletRadius;
  edit({
    label: 'Fillet Lines',
    change: (drawing) => filletTwoLines(first, second, radius, drawing),
    succeeded: (corner) => corner !== undefined,
    log: (corner) =>
      corner?.fits
        ? `Applied Fillet (R=${radius}) between two intersecting lines.`
        : `FILLET: Radius ${radius} does not fit these lines. They now meet in a sharp corner.`,
  });
}

function chamfer(first: DXFEntity, second: DXFEntity): void {
  const { chamferDist1: d1, chamferDist2: d2 } = StudioState;
  edit({
    label: 'Chamfer Lines',
    change: (drawing) => chamferTwoLines(first, second, d1, d2, drawing),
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
  typed(radius, drawing) {
    if (radius < 0) return false;
    StudioState.filletRadius = radius;
    logCommand(`Fillet radius set to ${radius} ${drawing?.unitName ?? 'mm'}.`);
    return undefined;
  },
};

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
