/*
 * Switches the active markup tool. `selectTool` and `toggleTool` both go through `setActiveTool`,
 * which drops the pending points and the snap, sets the title for the pill and then brings the
 * tool's own style into force. `markupPointerTool` offers the active tool, its prompt and a way to
 * turn it off to the compare feature.
 */
import { type PointerTool, setIgnoreMode } from '#features/compare';
import { QV_MEASURE, type ToolName } from '../state';
import { updateCompareToolOptionsUI } from './style';
import { takePendingPoints } from './tool';

/**
 * The stamp is left out because `selectTool` builds its title from the current stamp type.
 */
const TOOL_TITLES: Record<Exclude<ToolName, 'stamp'>, string> = {
  calibrate: 'Calibrate: click both ends of a length',
  dist: 'Distance',
  poly: 'Cumulative Polyline',
  area: 'Polygon Area',
  tally: 'Tally / BOM Counter',
  angle: '3-Point Angle Protractor',
  rad3: '3-Point Circle / Arc ⌀ & R Finder',
  fai: 'AS9102 FAI Auto-Balloon',
  cloud: 'Revision Cloud',
  leader: 'Leader Callout',
  pen: 'Freehand Tavrick Pen',
  pin: 'Pin Marker',
  eraser: 'Eraser',
  redact: 'Redact Box',
};

let activeTitle = '';

/** Work that is not yet committed stays so. The pill shows `label` up to its first bracket. */
export function setActiveTool(tool: ToolName | null, label = ''): void {
  // Turning a tool off with null leaves ignore mode as it is.
  if (tool) setIgnoreMode(false);
  QV_MEASURE.activeTool = tool ?? null;
  QV_MEASURE.currentSnap = null;
  takePendingPoints();
  // With an empty label the title is the tool's name in capitals, so 'pen' gives 'PEN'; with no
  // tool it is empty.
  activeTitle = label.split('(')[0].trim() || (tool?.toUpperCase() ?? '');
  updateCompareToolOptionsUI(QV_MEASURE.activeTool);
}

export function selectTool(tool: ToolName): void {
  setActiveTool(tool, tool === 'stamp' ? `${QV_MEASURE.stampType} Stamp` : TOOL_TITLES[tool]);
}

export function toggleTool(tool: ToolName): void {
  if (QV_MEASURE.activeTool === tool) setActiveTool(null);
  else selectTool(tool);
}

export const markupPointerTool: PointerTool = {
  active: () =>
    QV_MEASURE.activeTool && {
      name: QV_MEASURE.activeTool,
      prompt: `Active: ${activeTitle} · Right-click for Done / Rewind / Cancel`,
    },
  turnOff: () => setActiveTool(null),
};
