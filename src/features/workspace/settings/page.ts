/*
 * Builds the settings page: a modal with a column of tabs beside the content of the active one.
 * activeTab links the parts. Opening the page, clicking a tab and pressing an arrow key all set it
 * through showTab, and body reads it at each draw. Values owned by other modules reach the page
 * through the signals handed to openModal. Recording of a shortcut ends when the tab changes or
 * the page closes.
 */
import { html, type TemplateResult } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { prefsChanged } from '#platform/preferences';
import { perform } from '#ui/commands';
import { type IconName, icon } from '#ui/icons/icon';
import { stepFocus } from '#ui/keys';
import { findModal, openModal } from '#ui/modal';
import { themeChanged } from '#ui/theme';
import { unitSystemChanged } from '#ui/unit-system';
import { PRODUCT_NAME } from '#ui/views';
import { layoutChanged } from '../docking/layout';
import { shortcutEditor } from '../shortcuts/editor-view';
import { shortcutsChanged, stopRecording } from '../shortcuts/manager';
import { worldViewChanged } from '../world-view/mode';
import { appearanceTab } from './tabs/appearance';
import { engineTab } from './tabs/engine';
import { languageTab } from './tabs/language';
import { layoutTab } from './tabs/layout';
import { workstationTab } from './tabs/workstation';
import './page.css';

export type SettingsTab = 'language' | 'shortcuts' | 'appearance' | 'layout' | 'engine' | 'workstation';

interface TabEntry {
  id: SettingsTab;
  icon: IconName;
  title: string;
  subtitle: string;
  /**
   * A function rather than a finished template, so that only the active tab is built, with the
   * values of that moment.
   */
  content(): unknown;
}

/**
 * openModal registers the page under this id and refreshSettingsShortcutsPane finds it by the same
 * one.
 */
const PAGE_ID = 'qv-settings-page-modal';

const TABS: readonly TabEntry[] = [
  {
    id: 'language',
    icon: 'globe',
    title: 'Language & Units',
    subtitle: '46 Languages & IPC Units',
    content: languageTab,
  },
  {
    id: 'shortcuts',
    icon: 'zap',
    title: 'Keyboard Shortcuts',
    subtitle: 'Alt+ Defaults & Hotkey Editor',
    content: shortcutEditor,
  },
  {
    id: 'appearance',
    icon: 'sun',
    title: 'Palette Paper & Theme',
    subtitle: 'Color Palettes & Canvas',
    content: appearanceTab,
  },
  {
    id: 'layout',
    icon: 'layoutDock',
    title: 'Panels & Layout',
    subtitle: 'Side Docks & Window Matrix',
    content: layoutTab,
  },
  {
    id: 'engine',
    icon: 'tabCompare',
    title: 'Compare & Performance',
    subtitle: 'DPI, Thresholds & IPC DFM',
    content: engineTab,
  },
  {
    id: 'workstation',
    icon: 'gear',
    title: 'Workstation & Options',
    subtitle: 'Profile, Auto-Save & Reset',
    content: workstationTab,
  },
];

/**
 * This outlives the modal, but each opening sets it again, so the page does not come back on the
 * tab last used.
 */
let activeTab: SettingsTab = 'language';

function showTab(tab: SettingsTab): void {
  // A recording left behind would take the first key typed on the next tab.
  if (tab !== activeTab) stopRecording();
  activeTab = tab;
}

/**
 * Listens on the nav, so currentTarget is the whole tab list whichever button has the focus. Keys
 * other than the two arrows give a step of 0 and keep their usual effect.
 */
function stepAlongTabs(event: KeyboardEvent): void {
  const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
  if (step === 0 || !(event.currentTarget instanceof HTMLElement)) return;
  // Keeps the arrow key from scrolling as well.
  event.preventDefault();
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button')];
  const next = stepFocus(buttons, step);
  // The buttons are drawn from TABS in order, so positions match: the third button is TABS[2],
  // appearance. Another button inside the nav would shift them. If the focus does not move, the
  // tab stays.
  if (next) void perform(() => showTab(TABS[buttons.indexOf(next)].id));
}

const tabButton = (tab: TabEntry) => html`<button
  type="button"
  role="tab"
  class="row${tab.id === activeTab ? ' on' : ''}"
  data-settings-tab=${tab.id}
  aria-selected=${tab.id === activeTab}
  @click=${() => perform(() => showTab(tab.id))}
>${icon(tab.icon)}<span class="settings-text"><b>${tab.title}</b><small>${tab.subtitle}</small></span></button>`;

function body(): TemplateResult {
  // The fallback covers an id that is not in TABS, which the types rule out but an untyped caller
  // could still pass.
  const content = TABS.find(({ id }) => id === activeTab)?.content ?? workstationTab;
  // Keyed, so that a tab inherits neither the scroll position nor the fields of the one before.
  const host = keyed(activeTab, html`<div id="qv-settings-content-host" role="tabpanel">${content()}</div>`);
  return html`
    <nav class="settings-nav" role="tablist" aria-orientation="vertical" @keydown=${stepAlongTabs}>${TABS.map(tabButton)}</nav>
    ${host}
  `;
}

/** The page keeps no setting of its own: every control shows, and writes to, the owner of its value. */
export function openWorkstationSettingsModal(tab?: SettingsTab): void {
  // Set before openModal, so that the first draw already shows the right tab. An empty string
  // counts as no tab.
  showTab(tab || 'language');
  const { element } = openModal({
    id: PAGE_ID,
    className: 'qv-settings-modal',
    icon: 'gear',
    title: `${PRODUCT_NAME} — Workstation Settings`,
    subtitle: 'Language, Palette Paper & Theme, Side Panels & Layout, Compare Engine, and Workstation Defaults',
    width: 980,
    height: 680,
    joins: 'beneath',
    closeId: 'qv-settings-close-btn',
    closeLabel: 'Done',
    body,
    signals: [prefsChanged, themeChanged, unitSystemChanged, layoutChanged, worldViewChanged, shortcutsChanged],
    onClose: stopRecording,
  });
  // aria-labelledby takes precedence over aria-label, so it has to go for the name below to be
  // announced.
  element.removeAttribute('aria-labelledby');
  element.ariaLabel = 'Workstation Settings Page';
}

/**
 * Does nothing while another tab is active, and the optional call covers a page that is not open.
 */
export function refreshSettingsShortcutsPane(): void {
  if (activeTab === 'shortcuts') findModal(PAGE_ID)?.flush();
}
