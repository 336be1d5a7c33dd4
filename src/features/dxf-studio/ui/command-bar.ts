import { html, type TemplateResult } from 'lit-html';
import { type CommandRef, perform } from '#ui/commands';
import { t } from '#ui/i18n/language';
import { keyOf } from '#ui/keys';
import { StudioState } from '../document/state';

const PLACEHOLDER =
  'Type a command (LINE, PLINE, POLYGON, CIRCLE, DONUT, REVCLOUD, 3DBOX, CHAMFER, ARRAYRECT, ARRAYPOLAR, JOIN, ' +
  'OVERKILL, 3DORBIT) or a point as X,Y or @dx,dy';
const LINES_IN_TOOLTIP = 8;

/** Each command empties the field, which leaves it nothing of its own to take back. They are meant for the drawing then. */
const KEYS_OF_EMPTY_FIELD: Readonly<Partial<Record<string, CommandRef>>> = {
  'ctrl+z': 'dxfUndo',
  'ctrl+y': 'dxfRedo',
  'ctrl+shift+z': 'dxfRedo',
};

function onKey(event: KeyboardEvent): void {
  const field = event.currentTarget;
  if (!(field instanceof HTMLInputElement) || event.isComposing) return;
  if (event.key === 'Enter') {
    event.preventDefault();
    const text = field.value;
    field.value = '';
    void perform(['dxfCommandLine', text]);
  } else if (event.key === 'Escape') {
    field.blur();
    void perform('dxfDeselect');
    void perform(['dxfTool', 'select']);
  } else if (field.value === '') {
    const command = KEYS_OF_EMPTY_FIELD[keyOf(event)];
    if (!command) return;
    event.preventDefault();
    void perform(command);
  }
}

export function commandBar(): TemplateResult {
  const { cmdHistory } = StudioState;
  return html`
    <label class="dxf-cmd-prompt" for="dxf-cmd-input">${t('Command:', 'dxfCmdPrefix')}</label>
    <input
      id="dxf-cmd-input"
      type="text"
      autocomplete="off"
      spellcheck="false"
      placeholder=${t(PLACEHOLDER, 'dxfCmdPlaceholder')}
      @keydown=${onKey}
    />
    <span id="dxf-cmd-log" class="truncate selectable" role="log" title=${cmdHistory.slice(-LINES_IN_TOOLTIP).join('\n')}>${
      cmdHistory.length > 1 ? cmdHistory.at(-1) : 'Ready'
    }</span>
  `;
}
