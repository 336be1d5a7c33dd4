/** Hands points and typed numbers to the tool in hand. */

import type { Point } from '#core/geometry';
import { isLayerFrozen, isLayerLocked, isLayerVisible } from '#features/dxf-workbench';
import { ensureActiveParser } from '../document/active-drawing';
import { activeOrBlankDrawing } from '../document/blank';
import { announce, logCommand } from '../document/command-log';
import { refreshAllUI } from '../document/events';
import { endDrag, isDragUnderWay } from '../document/history';
import { StudioState } from '../document/state';
import { hasOpenPath, setActiveTool } from './activate';
import { activeTool } from './catalog';
import type { Outcome } from './tool';

function conclude(outcome: Outcome): void {
  if (outcome) setActiveTool('select');
  if (outcome?.report) logCommand(outcome.report);
  refreshAllUI();
}

/** Says why, when the answer is no. */
function mayDraw(): boolean {
  const layer = StudioState.currentLayer;
  if (isLayerLocked(layer)) {
    announce(
      `Blocked: Layer "${layer}" is locked.`,
      `Current layer "${layer}" is LOCKED. Unlock it first to draw new entities.`,
    );
  } else if (!isLayerVisible(layer)) {
    const isFrozen = isLayerFrozen(layer);
    announce(
      `Blocked: Layer "${layer}" is ${isFrozen ? 'frozen' : 'off'}.`,
      `Current layer "${layer}" is ${isFrozen ? 'FROZEN. Thaw it' : 'OFF. Turn it on'} first to draw new entities.`,
    );
  } else {
    return true;
  }
  return false;
}

/** Takes the tool one step on. Unless the tool asks something in a dialog, the step is made when this returns. */
export function handleCanvasClickPoint({ x, y }: Point, pointer: Point = { x, y }): void | Promise<void> {
  const drawing = activeOrBlankDrawing();
  const tool = activeTool();
  if (!drawing || (tool.draws && !mayDraw())) return;
  const outcome = tool.click({ x, y }, drawing, pointer);
  return outcome instanceof Promise ? outcome.then(conclude) : conclude(outcome);
}

/** False when the tool has no use for this number. */
export function handleTypedNumber(value: number): boolean {
  const { typed } = activeTool();
  const outcome = typed ? typed(value, ensureActiveParser()) : false;
  if (outcome !== false) conclude(outcome);
  return outcome !== false;
}

/** Makes the pending points of a polyline, spline or hatch one entity. The tool stays. */
export function finishMultiVertexTool(close: boolean): void {
  const drawing = ensureActiveParser();
  const { finish } = activeTool();
  const points = StudioState.tempPoints.splice(0);
  if (drawing && finish && points.length >= 2 && mayDraw()) finish(points, close);
  refreshAllUI();
}

/** A polyline or spline that shows on the canvas but is not yet in the drawing, or a grip that is being dragged. */
export const hasUnfinishedPart = (): boolean => isDragUnderWay() || hasOpenPath();

/** Before the drawing is written, handed on or left for the other one: what is shown belongs to it. */
export function finishOpenPart(): void {
  endDrag();
  if (hasOpenPath()) finishMultiVertexTool(false);
}
