import type { Point } from '#core/geometry';
import { StudioState } from '../document/state';
import { orthoPoint, trackedPoint } from '../query/constrain';
import { activeTool } from './catalog';
import { computeOSNAP } from './picking';

/** The point that the cursor stands for: an object snap wins, then the ortho lock, then polar tracking. */
export function applyOrthoAndSnap(point: Point): Point {
  const snap = activeTool().picks ? null : computeOSNAP(point);
  StudioState.snapPoint = snap;
  if (snap) return { x: snap.x, y: snap.y };
  const from = StudioState.activeGrip ?? StudioState.tempPoints.at(-1);
  if (!from || activeTool().spansBox) return point;
  if (StudioState.orthoEnabled) return orthoPoint(from, point);
  return StudioState.polarEnabled ? trackedPoint(from, point) : point;
}
