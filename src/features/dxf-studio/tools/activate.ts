import { getActiveParser } from '../document/active-drawing';
import { logCommand } from '../document/command-log';
import { refreshAllUI } from '../document/events';
import { StudioState, type ToolId } from '../document/state';
import { prepareOrbit } from '../view/orientation';
import { isToolId, TOOLS } from './catalog';

/** Forgets the points and the first pick that the tool in hand has collected. */
export function dropPendingInput(): void {
  StudioState.tempPoints = [];
  StudioState.matchSourceEnt = null;
}

/** A polyline or spline that shows on the canvas but is not yet in the drawing. */
export const hasOpenPath = (): boolean =>
  TOOLS[StudioState.activeTool].finish !== undefined && StudioState.tempPoints.length >= 2;

/** Undo brings the points back, as long as nothing else is done. */
function leaveOpenPath(): void {
  const { activeTool: tool, tempPoints, rewindBuffer, undoStack } = StudioState;
  const part = { drawing: getActiveParser(), entities: [], blocks: new Map(), tempPoints, tool };
  if (hasOpenPath()) rewindBuffer.push({ ...part, lastStep: undoStack.at(-1), isLeft: true });
}

/** The selection and the uncommitted entities stay as they are. */
export function setActiveTool(wanted?: ToolId | null): void {
  const id = wanted && isToolId(wanted) ? wanted : 'select';
  leaveOpenPath();
  if (id !== 'select' && id !== 'pan') StudioState.lastTool = id;
  StudioState.activeTool = id;
  if (id === 'orbit') prepareOrbit();
  dropPendingInput();
  StudioState.hoveredId = null;
  StudioState.snapPoint = null;
  logCommand(TOOLS[id].prompt?.() ?? `Active tool: ${id.toUpperCase()}`);
  refreshAllUI();
}
