/** Each tool remembers its own style; choosing the tool brings that style into force. */

import type { Dash } from '#core/dash';
import { clamp } from '#core/geometry';
import { QV_MEASURE, type ToolName, toolChanged } from '../state';

export const SIZE_RANGE = { min: 1, max: 120 };
/**
 * In percent; `QV_MEASURE.opacity` holds the same value as a fraction.
 */
export const OPACITY_RANGE = { min: 10, max: 100 };

let shownFor: ToolName = 'pen';

/** The tool whose options the ribbon shows. */
export const optionsTool = (): ToolName => shownFor;

/**
 * The eraser and the pin have size fields of their own; the other tools share `strokeWidth`, which
 * is why it is set again when a tool is chosen.
 */
function sizeField(tool: ToolName) {
  if (tool === 'eraser') return 'eraserRadius';
  return tool === 'pin' ? 'pinSize' : 'strokeWidth';
}

export const shownSize = (): number => QV_MEASURE[sizeField(shownFor)];

/**
 * Null shows the pen's options and brings its size into force, but leaves colour, opacity and dash
 * alone. A setting that was never remembered leaves the current value standing.
 */
export function updateCompareToolOptionsUI(tool: ToolName | null = QV_MEASURE.activeTool): void {
  shownFor = tool ?? 'pen';
  const { size, color, opacity, dash } = QV_MEASURE.toolSettings[shownFor] ?? {};
  if (size) QV_MEASURE[sizeField(shownFor)] = size;
  if (tool && tool !== 'eraser') {
    if (color) QV_MEASURE.strokeColor = color;
    if (opacity) QV_MEASURE.opacity = opacity / 100;
    if (dash && tool !== 'pin') QV_MEASURE.dash = dash;
  }
  toolChanged.emit();
}

const styledTool = (): ToolName => QV_MEASURE.activeTool ?? 'pen';

/**
 * Merges the change into what the active tool already remembers, or the pen when no tool is
 * active, so its other settings survive.
 */
function remember(change: { size: number } | { color: string } | { opacity: number } | { dash: Dash }): void {
  const { toolSettings } = QV_MEASURE;
  toolSettings[styledTool()] = { ...toolSettings[styledTool()], ...change };
  toolChanged.emit();
}

export function setCompareToolSize(size: number | string): void {
  // Text that is no number, and 0, become 1; '200' becomes 120.
  remember({ size: clamp(Number(size) || SIZE_RANGE.min, SIZE_RANGE.min, SIZE_RANGE.max) });
  // `remember` only stores the size; this call copies it into the field that the tool uses.
  updateCompareToolOptionsUI(styledTool());
}

export function setCmpColor(color: string): void {
  QV_MEASURE.strokeColor = color;
  remember({ color });
}

export function setToolOpacity(percent: number): void {
  // 0 and NaN count as unset and give 100, whereas 5 is raised to 10.
  const opacity = clamp(percent || OPACITY_RANGE.max, OPACITY_RANGE.min, OPACITY_RANGE.max);
  QV_MEASURE.opacity = opacity / 100;
  remember({ opacity });
}

export function setToolDash(dash: Dash): void {
  QV_MEASURE.dash = dash;
  remember({ dash });
}
