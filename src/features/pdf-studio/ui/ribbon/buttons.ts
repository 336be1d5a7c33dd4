import type { RibbonButton, RibbonTab } from '#ui/ribbon';
import type { ToolId } from '../../tools/catalog';
import { activeTool } from '../../tools/state';
import type { RibbonTabKey } from './active-tab';

export type StudioTab = RibbonTab<RibbonTabKey>;

type Face = Omit<RibbonButton, 'command'>;

/** Arms a tool and is lit while it is active; a second click turns it off. */
export const toolButton = (tool: ToolId, face: Face): RibbonButton => ({
  ...face,
  command: ['eToggleTool', tool],
  data: { t: tool },
  lit: () => activeTool() === tool,
});

/** Runs a page or document operation. */
export const opButton = (op: string, face: Face): RibbonButton => ({ ...face, command: ['op', op], data: { op } });
