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

/** The selection and the uncommitted entities stay as they are. */
export function setActiveTool(wanted?: ToolId | null): void {
  const id = wanted && isToolId(wanted) ? wanted : 'select';
  if (id !== 'select' && id !== 'pan') StudioState.lastTool = id;
  StudioState.activeTool = id;
  if (id === 'orbit') prepareOrbit();
  dropPendingInput();
  StudioState.hoveredId = null;
  StudioState.snapPoint = null;
  logCommand(TOOLS[id].prompt?.() ?? `Active tool: ${id.toUpperCase()}`);
  refreshAllUI();
}
