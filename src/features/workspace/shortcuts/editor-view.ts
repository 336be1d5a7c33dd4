/** The shortcut editor in pieces: its modal arranges them in the kit's card, the settings page takes them whole. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { classMap } from 'lit-html/directives/class-map.js';
import { live } from 'lit-html/directives/live.js';
import { button, fieldValue } from '#ui/controls';
import { PRODUCT_NAME } from '#ui/views';
import { formatPretty } from './key-string';
import { ShortcutManager, shortcutsChanged } from './manager';
import type { ShortcutSpecItem } from './table/row';
import { SECTIONS, type Section } from './table/sections';
import { shadowNotes, workingKey } from './working-key';
import './editor.css';

export const EDITOR_TITLE = 'Keyboard Shortcuts & Custom Hotkey Editor';
export const SEARCH_BOX_ID = 'qv-hud-search-in';

/**
 * "all" is no section of its own; it goes first so that its chip leads the row.
 */
const CATEGORIES = [{ category: 'all', title: 'All Categories' }, ...SECTIONS] as const;

/**
 * The search box stands for the whole editor, whether a modal or another host shows it.
 */
export const isEditorShown = (): boolean => document.getElementById(SEARCH_BOX_ID) !== null;

function search(text: string): void {
  // The query is a plain field that nothing watches, so the event has to follow the assignment for
  // the list to be drawn again.
  ShortcutManager.searchQuery = text;
  shortcutsChanged.emit();
}

export const clearSearch = (): void => search('');

function toggleRecording(id: string): void {
  // A single id is held, so starting on one row drops the recording of another, and a second click
  // on the same row cancels it.
  ShortcutManager.recordingId = ShortcutManager.recordingId === id ? null : id;
}

/**
 * Takes the key that really runs the row, not just the one bound to it. A row whose key is
 * shadowed and that has no other gets an empty string, shown as "Unbound".
 */
const shownKey = (row: ShortcutSpecItem): string => formatPretty(workingKey(row));

function matchesSearch(row: ShortcutSpecItem): boolean {
  const query = ShortcutManager.searchQuery.trim().toLowerCase();
  // Looks in the description, the key in force and the default caps, so a rebound row is still
  // found by its factory key. A blank query is part of any text and matches every row, and
  // "unbound" lists the rows that no key reaches.
  return [row.desc, shownKey(row), row.keys.join(' ')].some((text) => text.toLowerCase().includes(query));
}

function editButton(row: ShortcutSpecItem): TemplateResult {
  const recording = ShortcutManager.recordingId === row.id;
  const onClick = (): void => {
    toggleRecording(row.id);
    // Emitting after the toggle redraws the row that was recording before as well as this one.
    shortcutsChanged.emit();
  };
  return html`<button
    type="button"
    class="btn small shortcut-key ${classMap({ recording, custom: ShortcutManager.isCustomized(row.id) })}"
    data-sc-id=${row.id}
    aria-pressed=${recording}
    title="Click to edit shortcut, then press any key or Alt+Key combination"
    @click=${onClick}
  >${recording ? 'Press key combo...' : html`<b>${shownKey(row)}</b> <span class="muted">✎ Edit</span>`}</button>`;
}

function rowView(row: ShortcutSpecItem): TemplateResult {
  // The separator goes before every cap but the first, so the caps A and B with the separator "or"
  // read "A or B".
  const caps = row.keys.map((key, index) => html`${index > 0 ? ` ${row.sep ?? ''} ` : nothing}<kbd>${key}</kbd>`);
  return html`<div
    class="qv-hud-item qv-sc-row ${classMap({ 'is-custom': ShortcutManager.isCustomized(row.id) })}"
    data-sc-row=${row.id}
  >
    <div class="grow">
      <div>${row.desc}</div>
      <small class="muted" title="Factory Default Shortcut">Default: ${caps}</small>
      ${shadowNotes(row).map((note) => html`<small class="shortcut-shadowed">${note}</small>`)}
    </div>
    ${editButton(row)}
    ${button({
      label: '↺ Default',
      title: `Reset this option to its default shortcut (${row.keys.join(' / ')})`,
      className: 'btn small quiet',
      data: { 'sc-reset': row.id },
      command: () => ShortcutManager.resetKey(row.id),
    })}
  </div>`;
}

function sectionView({ category, title, rows }: Section): TemplateResult {
  const { activeCategory, searchQuery } = ShortcutManager;
  // The search runs through every section, while the category just hides cards. A section without
  // a match keeps its card and says so, and switching the category keeps the query.
  const matching = rows.filter(matchesSearch);
  const noMatch = html`<p class="muted">No shortcuts in this section match "${searchQuery}".</p>`;
  return html`<section class="card" ?hidden=${activeCategory !== 'all' && activeCategory !== category}>
    <h3 class="section-label">${title}</h3>
    ${matching.length > 0 ? matching.map(rowView) : noMatch}
  </section>`;
}

const categoryButton = ({ category, title }: (typeof CATEGORIES)[number]): TemplateResult =>
  button({
    label: title,
    className: 'chip',
    lit: ShortcutManager.activeCategory === category,
    data: { sccat: category },
    command() {
      ShortcutManager.activeCategory = category;
    },
  });

export function editorBadge(): string {
  // Counts the entries in the map, including rows that were handed a key in an exchange. Binding
  // one row to a key that two others hold can therefore read "3 Custom".
  const count = Object.keys(ShortcutManager.customMap).length;
  return `HUD · F1 / ? (${count === 0 ? 'Defaults' : `${count} Custom`})`;
}

/**
 * The reset is passed as a bare function, which works because it reads the manager by name and not
 * through "this".
 */
export const resetAllButton = (): TemplateResult =>
  button({
    id: 'qv-hud-reset-all-btn',
    label: '↺ Reset All to Defaults',
    title: 'Restore all options to their factory default shortcuts',
    command: ShortcutManager.resetAll,
  });

/**
 * The search box must stay in the body: its id tells the dispatcher that an editor is shown, and
 * without it no key would be recorded. The live directive compares the query with what the box
 * holds now instead of the value last rendered, so clearing the query also empties a box the user
 * has typed in.
 */
export const editorBody = (): TemplateResult => html`
  <div class="shortcut-filters">
    <input
      type="text"
      id=${SEARCH_BOX_ID}
      autofocus
      aria-label="Search shortcuts"
      autocomplete="off"
      placeholder="Search any option or key (e.g. Next Page, Defect, Calibrate, Gerber, Right)..."
      .value=${live(ShortcutManager.searchQuery)}
      @input=${(event: Event) => search(fieldValue(event))}
    />
    ${CATEGORIES.map(categoryButton)}
  </div>
  <p class="muted">
    <b>Tip:</b> Click any shortcut button on the right and press your preferred key or combination to customize. Every
    option displays its <b>Default</b> shortcut and can be reset individually (<b>↺</b>) or all at once.
  </p>
  <div class="qv-scroll grow">
    <div class="shortcut-sections ${classMap({ 'two-columns': ShortcutManager.activeCategory === 'all' })}">
      ${SECTIONS.map(sectionView)}
    </div>
  </div>
`;

/**
 * The version is not imported, unlike the product name, so it has to exist as a global wherever
 * this is rendered.
 */
export const editorFooter = (): TemplateResult => html`
  <span class="grow muted">
    ${PRODUCT_NAME} ${PRODUCT_VERSION} · Page Nav: <b>Left</b> / <b>Right</b> or <b>PgUp</b> / <b>PgDn</b> · Defect Nav: <b>P</b> / <b>N</b>
  </span>
  <span class="muted">Press <b>Esc</b> or click <b>Close</b> to dismiss</span>
`;

/** For a host that scrolls by itself, renders again on `shortcutsChanged` and calls `stopRecording` when it goes. */
export const shortcutEditor = (): TemplateResult => html`
  <div class="stack">
    <header class="row wrap">
      <h3 class="grow">${EDITOR_TITLE}</h3>
      <span class="badge">${editorBadge()}</span>
      ${resetAllButton()}
    </header>
    ${editorBody()}
    <footer class="row wrap">${editorFooter()}</footer>
  </div>
`;
