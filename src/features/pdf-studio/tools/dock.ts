/** When the ribbon's style dock shows, and for what. */
import { studioChanged } from '../document/events';
import { currentDocument } from '../document/state';
import { activeRibbonTab, ribbonTabChosen } from '../ui/ribbon/active-tab';
import type { ToolId } from './catalog';
import { activeTool } from './state';

/**
 * Which set of controls the dock offers. Tools that differ only in title share one set.
 */
export type DockRows = 'stroke' | 'eraser' | 'badge';

interface DockLayout {
  readonly rows: DockRows;
  readonly title: string;
}

/** By tool, or by the kind of the selected record. */
const LAYOUTS: Readonly<Record<string, DockLayout | undefined>> = {
  draw: { rows: 'stroke', title: 'Pen Options (Width, Dash, Colour & Alpha)' },
  rect: { rows: 'stroke', title: 'Box Options (Stroke Width, Dash, Fill & Colour)' },
  circle: { rows: 'stroke', title: 'Circle Options (Stroke Width, Dash, Fill & Colour)' },
  poly: { rows: 'stroke', title: 'Polygon Options (Stroke Width, Dash, Fill & Colour)' },
  line: { rows: 'stroke', title: 'Line Options (Width, Dash & Colour)' },
  arrow: { rows: 'stroke', title: 'Arrow Options (Width, Dash & Colour)' },
  cloud: { rows: 'stroke', title: 'Revision Cloud Options (Width & Colour)' },
  leader: { rows: 'stroke', title: 'Callout Options (Width & Colour)' },
  eraser: { rows: 'eraser', title: 'Eraser Options (Mode & Brush Radius)' },
  pin: { rows: 'badge', title: 'Pin Marker Options (Badge Size & Colour)' },
  checkmk: { rows: 'badge', title: 'Checkmark Options (Size & Colour)' },
  crossmk: { rows: 'badge', title: 'Cross Mark Options (Size & Colour)' },
};

/**
 * The tool last passed to `updateContextualToolDock`. It is the default for the lookups below, so
 * they can be called without naming a tool.
 */
let servedTool: ToolId = 'select';
/** A drawing tab brings the dock along, until a tool or a selection has its say. */
let offeredByTab = false;

/**
 * With the select tool in hand, the kind of the selected record stands in for the tool: a selected
 * record of kind `rect` yields 'rect', and so the box options. With no selection the answer is
 * 'select', which has no layout.
 */
export function dockKind(tool = servedTool): string {
  const { sel } = currentDocument();
  return tool === 'select' && sel ? sel.t : tool;
}

/**
 * Undefined for a kind without style options, such as 'hand'.
 */
export const dockLayout = (tool = servedTool): DockLayout | undefined => LAYOUTS[dockKind(tool)];

/**
 * Needs both a tab that carries the dock and a layout for the tool or selection; 'draw' on any
 * other tab gives false.
 */
export const shouldShowContextualDock = (tool = activeTool()): boolean =>
  ['home', 'draw', 'stamps'].includes(activeRibbonTab()) && dockLayout(tool) !== undefined;

/**
 * A tab's offer counts even where there is no layout, so the dock can be shown while
 * `dockLayout()` is undefined.
 */
export const isDockShown = (): boolean => offeredByTab || shouldShowContextualDock(servedTool);

/**
 * Both fields are set before the event goes out, so that listeners asking `isDockShown` get the
 * new answer. Clearing the offer leaves the decision to the tool and selection alone.
 */
export function updateContextualToolDock(tool = activeTool()): void {
  servedTool = tool;
  offeredByTab = false;
  studioChanged.emit();
}

/**
 * Choosing any other tab withdraws the offer again.
 */
export function initDock(): void {
  ribbonTabChosen.on((tab) => {
    offeredByTab = tab === 'draw' || tab === 'stamps';
  });
}
