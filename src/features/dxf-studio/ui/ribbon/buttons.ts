import type { CommandRef } from '#ui/commands';
import type { IconName } from '#ui/icons/icon';
import type { RibbonButton } from '#ui/ribbon';
import { StudioState, type ToolId } from '../../document/state';

/** Lit while its tool is active; pressed again, it turns the tool off. */
export const tool = (id: ToolId, icon: IconName, label: string, title: string, phrase?: string): RibbonButton => ({
  icon,
  label,
  title,
  phrase,
  command: ['dxfToggleTool', id],
  lit: () => StudioState.activeTool === id,
  data: { 'dxf-tool': id },
});

export const action = (
  id: string,
  command: CommandRef,
  icon: IconName,
  label: string,
  title: string,
  phrase?: string,
): RibbonButton => ({ id: `dxf-st-${id}`, command, icon, label, title, phrase });

/** The caption stays, for screen readers. */
export const iconOnly = (button: RibbonButton): RibbonButton => ({
  ...button,
  small: true,
  className: 'dxf-unlabelled',
});
