/*
 * Shows a modal in which the user searches the palette commands and runs one by click or Enter.
 * One mutable `Search` object, made when the modal opens, holds the matches and the highlighted
 * index; typing and the arrow keys change it in place, and the next render reads it. Running a
 * command closes the modal first.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { type CommandRef, callCommand, perform } from '#ui/commands';
import { button, fieldValue } from '#ui/controls';
import { type Modal, openModal } from '#ui/modal';
import { currentView } from '#ui/views';
import { searchCommands } from './command-search';
import { paletteBadgeText } from './memory-figures';
import { telemetrySnapshot } from './memory-indicator';
import { type PaletteCommand, paletteKey } from './palette-commands';
import './command-palette.css';

const LIST_ID = 'qv-cmd-pal-list';

interface Search {
  matches: PaletteCommand[];
  highlighted: number;
}

/**
 * Starts at the first row, so Enter runs the best match after each edit.
 */
const searchFor = (text: string): Search => ({
  matches: searchCommands(text).map(({ command }) => command),
  highlighted: 0,
});

/**
 * The option's id and the input's aria-activedescendant must agree, so both come from here.
 */
const rowId = (command: PaletteCommand): string => `qv-${command.id}`;

function choose(command: PaletteCommand, modal: Modal): void {
  modal.close();
  void perform(command.action, command.title);
}

/**
 * The flush comes first because the lookup finds the row by its `on` class, which has to be in the
 * DOM already. With no matches there is no such row and nothing scrolls.
 */
function showHighlight(modal: Modal): void {
  modal.flush();
  modal.element.querySelector('.qv-cmd-pal-row.on')?.scrollIntoView({ block: 'nearest' });
}

function onSearchKey(event: KeyboardEvent, search: Search, modal: Modal): void {
  const count = search.matches.length;
  // An empty list has nothing to choose and would make the modulo below divide by 0. During
  // composition, Enter confirms the typed text and must not run a command.
  if (count === 0 || event.isComposing) return;
  if (event.key === 'Enter') {
    choose(search.matches[search.highlighted], modal);
  } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    // Adding count - 1 steps back without going negative. With 5 rows, up from 0 gives (0 + 4) % 5
    // = 4, and down from 4 gives 0.
    search.highlighted = (search.highlighted + (event.key === 'ArrowDown' ? 1 : count - 1)) % count;
    showHighlight(modal);
  } else {
    // Other keys leave before the default is prevented, so typing still reaches the input.
    return;
  }
  event.preventDefault();
  event.stopPropagation();
}

const keyCap = (key?: string) => (key ? html`<kbd>${key}</kbd>` : nothing);

const row = (command: PaletteCommand, highlighted: boolean, modal: Modal) => html`<button
  type="button"
  role="option"
  id=${rowId(command)}
  class="mi qv-cmd-pal-row${highlighted ? ' on' : ''}"
  aria-selected=${highlighted}
  @click=${() => choose(command, modal)}
>
  <span class="grow"><b>${command.title}</b><small class="muted">${command.category}</small></span>
  ${keyCap(paletteKey(command, currentView()))}
</button>`;

function body(search: Search, modal: Modal): TemplateResult {
  const highlighted = search.matches.at(search.highlighted);
  const onInput = (event: Event): void => {
    // Written into the same object because the key handler and later renders hold this reference;
    // a new object would leave them with the old matches.
    Object.assign(search, searchFor(fieldValue(event)));
    showHighlight(modal);
  };
  return html`
    <input
      id="qv-cmd-pal-input"
      type="text"
      role="combobox"
      aria-label="Command"
      aria-expanded="true"
      aria-controls=${LIST_ID}
      aria-activedescendant=${highlighted ? rowId(highlighted) : nothing}
      autocomplete="off"
      spellcheck="false"
      autofocus
      placeholder="Type a command (e.g. Smart Memory Purge, Triage Noise, DFM, Export QA ZIP)..."
      @input=${onInput}
      @keydown=${(event: KeyboardEvent) => onSearchKey(event, search, modal)}
    />
    <div id=${LIST_ID} class="grow" role="listbox" aria-label="Commands">
      ${search.matches.map((command) => row(command, command === highlighted, modal))}
      ${highlighted ? nothing : html`<p class="empty-hint">No matching commands found.</p>`}
    </div>
  `;
}

function footer(modal: Modal): TemplateResult {
  const closeAndRun = (command: CommandRef) => () => {
    modal.close();
    return callCommand(command);
  };
  return html`
    ${button({ id: 'qv-cmd-purge-btn', label: 'Smart Memory Purge (Ctrl+Shift+M)', command: closeAndRun('smartPurge') })}
    ${button({ id: 'qv-cmd-triage-btn', label: 'Triage Cosmetic Noise (Ctrl+Shift+T)', command: closeAndRun('triageNoiseAsked') })}
    ${button({ id: 'qv-cmd-close-btn', label: 'Close (Esc)', command: modal.close })}
  `;
}

export function openCommandPaletteModal(): void {
  const search = searchFor('');
  // Read once on opening, so the badge keeps this figure until the palette is opened again.
  const memory = paletteBadgeText(telemetrySnapshot());
  openModal({
    id: 'qv-command-palette-modal',
    title: 'Command Palette & Smart Memory Manager (Ctrl+K)',
    className: 'command-palette',
    width: 640,
    joins: 'above',
    header: () => html`<span id="qv-cmd-pal-mem" class="badge">${memory}</span>`,
    body: (modal) => body(search, modal),
    footer,
  });
}
