/*
 * Draws the pill that names the tool in hand and offers buttons to finish, step back, cancel or
 * switch it off, each through a command.
 */
import type { TemplateResult } from 'lit-html';
import { toolPill } from '#ui/ribbon';
import { activeTool } from '../../tools/state';

export function toolPillView(): TemplateResult {
  // The select tool counts as no tool and gives no name. Any other shows its key in capitals, so
  // rect reads "Active: RECT".
  const tool = activeTool();
  return toolPill({
    id: 'ed-active-tool-pill',
    nameId: 'ed-active-tool-name',
    name: tool === 'select' ? undefined : `Active: ${tool.toUpperCase()} · Right-click for Done / Rewind / Cancel`,
    buttons: [
      { id: 'ed-finish-tool-btn', label: 'Done', title: 'Keep What Is Drawn (Enter)', command: 'edToolDone' },
      {
        id: 'ed-rewind-tool-btn',
        label: 'Rewind',
        title: 'Step Back, or Restore (Backspace)',
        command: 'edToolRewind',
      },
      { id: 'ed-cancel-tool-btn', label: 'Cancel', title: 'Take Back the Work Since Done', command: 'edToolCancel' },
      { id: 'ed-off-tool-btn', label: 'Off', title: 'Turn Off Tool', command: 'edToolOff' },
    ],
  });
}
