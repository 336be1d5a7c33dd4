import { html } from 'lit-html';
import { button } from '#ui/controls';
import { element, mount } from '#ui/mount';
import { addStatusChip } from '#ui/status-bar';
import { themeChanged } from '#ui/theme';
import { titleChanged, updateTitle, VIEWS, viewHost, viewShown } from '#ui/views';
import { registerFrameCommands } from './commands';
import { menuBarChanged } from './menus/menu-bar';
import { topBar } from './top-bar';

const TITLE_REFRESH_MS = 1200;
const SHORTCUT_HINT_ORDER = 10;

/** Never shown: it is there for scripts, which open the shortcut editor by its id. */
const shortcutHint = () =>
  html`<span hidden>${button({ id: 'qv-shortcut-hint', label: 'Shortcuts', command: 'shortcuts' })}</span>`;

/** Lays out the window: the top bar, and below it the hosts that the three views fill. */
export function initFrame(): void {
  registerFrameCommands();
  addStatusChip(SHORTCUT_HINT_ORDER, shortcutHint, []);
  const header = element('header', { id: 'top', className: 'top-bar' });
  document.body.prepend(header, ...VIEWS.map(viewHost));
  mount(header, topBar, [viewShown, themeChanged, titleChanged, menuBarChanged]);
  setInterval(updateTitle, TITLE_REFRESH_MS);
}
