/*
 * Renders the bar at the top of the page as a lit-html template: brand and menus, then the view
 * tabs, then the document name and buttons. It keeps no state and reads the view, theme, document
 * and language on each call, so a change shows once `topBar` is called again. Choosing a tab goes
 * straight to `setView`.
 */
import { html, type TemplateResult } from 'lit-html';
import { topBarMasters } from '#features/workspace';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import { tabStrip } from '#ui/tabs';
import { currentTheme } from '#ui/theme';
import { currentView, PRODUCT_NAME, setView, shownDocument, VIEW_TITLES, type ViewName } from '#ui/views';
import { menuBar } from './menus/menu-bar';
import './top-bar.css';

/**
 * `phrase` is handed to `t` along with the English title from `VIEW_TITLES`.
 */
const VIEW_TABS: readonly { key: ViewName; phrase: string; icon: IconName }[] = [
  { key: 'compare', phrase: 'compareTab', icon: 'tabCompare' },
  { key: 'edit', phrase: 'studioTab', icon: 'pdfStudio' },
  { key: 'dxf', phrase: 'dxfStudioTab', icon: 'cadDxf' },
];

function documentLabel(): string {
  const open = shownDocument();
  // An unsaved "plan.pdf" gives "plan.pdf  • unsaved"; with no document the label is empty.
  return open ? `${open.name}${open.unsaved ? '  • unsaved' : ''}` : '';
}

export function topBar(): TemplateResult {
  // Labels are translated here because `VIEW_TABS` is built only once.
  const tabs = VIEW_TABS.map((tab) => ({ ...tab, label: t(VIEW_TITLES[tab.key], tab.phrase), data: { v: tab.key } }));
  return html`
    <div class="row">
      <img src="/icon.svg" alt="" width="24" height="24" title=${PRODUCT_NAME} />
      <b class="brand">${PRODUCT_NAME}</b>
      ${menuBar()}
    </div>
    ${tabStrip({ id: 'modes', tabs, active: currentView(), onSelect: setView })}
    <div class="row top-bar-end">
      <span id="docname" class="muted truncate">${documentLabel()}</span>
      ${button({
        id: 'top-settings-btn',
        icon: 'gear',
        label: t('Settings', 'menuSettings'),
        title: 'Workstation Settings (Ctrl+,)',
        className: 'btn quiet',
        command: 'prefs',
      })}
      ${topBarMasters()}
      ${button({
        id: 'theme',
        icon: currentTheme() === 'dark' ? 'sun' : 'moon',
        title: 'Switch between the dark and the light theme',
        className: 'btn quiet',
        command: 'toggleTheme',
      })}
    </div>
  `;
}
