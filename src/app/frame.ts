import { element, mount } from '#ui/mount';
import { themeChanged } from '#ui/theme';
import { titleChanged, updateTitle, VIEWS, viewHost, viewShown } from '#ui/views';
import { registerFrameCommands } from './commands';
import { menuBarChanged } from './menus/menu-bar';
import { topBar } from './top-bar';

const TITLE_REFRESH_MS = 1200;

/** Lays out the window: the top bar, and below it the hosts that the three views fill. */
export function initFrame(): void {
  registerFrameCommands();
  const header = element('header', { id: 'top', className: 'top-bar' });
  document.body.prepend(header, ...VIEWS.map(viewHost));
  mount(header, topBar, [viewShown, themeChanged, titleChanged, menuBarChanged]);
  setInterval(updateTitle, TITLE_REFRESH_MS);
}
