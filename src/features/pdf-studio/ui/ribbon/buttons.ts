import type { RibbonButton, RibbonTab } from '#ui/ribbon';
import { services } from '../../document/services';
import type { RibbonTabKey } from './active-tab';

declare module '#ui/commands' {
  interface Commands {
    tool(id: string): void;
    op(id: string): Promise<void>;
  }
}

export type StudioTab = RibbonTab<RibbonTabKey>;

type Face = Omit<RibbonButton, 'command'>;

/** Arms a tool, and is lit while that tool is active. */
export const toolButton = (tool: string, face: Face): RibbonButton => ({
  ...face,
  command: ['tool', tool],
  data: { t: tool },
  lit: () => services.activeTool?.() === tool,
});

/** Runs a page or document operation. */
export const opButton = (op: string, face: Face): RibbonButton => ({ ...face, command: ['op', op], data: { op } });
