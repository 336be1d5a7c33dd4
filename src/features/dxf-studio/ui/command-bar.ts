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

const FIELD_ID = 'dxf-cmd-input';

/** Whether the field got the keys from the canvas, which has them back after the command. */
let isBorrowingKeys = false;

/** Goes on in the command line with what was typed over the canvas. A word that was left there unfinished gives way. */
export function typeCommand(text: string): void {
  const field = document.getElementById(FIELD_ID);
  if (!(field instanceof HTMLInputElement)) return;
  field.focus();
  field.value = text;
  isBorrowingKeys = true;
}

function onKey(event: KeyboardEvent): void {
  const field = event.currentTarget;
  if (!(field instanceof HTMLInputElement) || event.isComposing) return;
  if (event.key === 'Enter') {
    event.preventDefault();
    const text = field.value;
    field.value = '';
    if (isBorrowingKeys) field.blur();
    void perform(['dxfCommandLine', text]);
  } else if (event.key === 'Escape') {
    field.value = '';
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
      id=${FIELD_ID}
      type="text"
      autocomplete="off"
      spellcheck="false"
      placeholder=${t(PLACEHOLDER, 'dxfCmdPlaceholder')}
      @focus=${() => {
        isBorrowingKeys = false;
      }}
      @keydown=${onKey}
    />
    <span id="dxf-cmd-log" class="truncate selectable" role="log" title=${cmdHistory.slice(-LINES_IN_TOOLTIP).join('\n')}>${
      cmdHistory.length > 1 ? cmdHistory.at(-1) : 'Ready'
    }</span>
  `;
}
