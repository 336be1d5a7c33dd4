/** Makes the shell's browser window behave as the window of a desktop program. */
import type { PageCalls } from '#bridge/page';
import { cancelAfterPage } from './cancel-after-page';
import { debounce } from './scheduling';
import { notifyShell } from './shell-bridge';
import { shortcutKey } from './shortcut-key';

const RESIZE_PAUSE_MS = 250;

const CARET_KEYS = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end'];
const EDITING_KEYS = new Set([...CARET_KEYS, 'backspace', 'delete', 'insert', 'a', 'c', 'v', 'x', 'y', 'z']);
const SHIFTED_EDITING_KEYS = new Set([...CARET_KEYS, 'v', 'z']);
/** Its menus, side panels and history. The other keys are the desktop's (Alt+F4) or a list's (Alt+Down). */
const BROWSER_ALT_KEY = /^([a-z]|arrowleft|arrowright|home)$/;

function isBrowserShortcut(event: KeyboardEvent, platform: string): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  const key = shortcutKey(event);
  // Ctrl with Alt is how some layouts type a character, and on a Mac so is Alt alone.
  if (altKey && !metaKey) return !ctrlKey && platform !== 'darwin' && BROWSER_ALT_KEY.test(key);
  if (/^f\d+$/.test(key)) return !(shiftKey && key === 'f10');
  if (key.startsWith('browser') || (shiftKey && key === 'escape')) return true;
  if (!ctrlKey && !metaKey) return false;
  return altKey || !(shiftKey ? SHIFTED_EDITING_KEYS : EDITING_KEYS).has(key);
}

function hideBrowserBehaviour(platform: string): void {
  const dropsFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files') ?? false;
  cancelAfterPage('keydown', (event) => isBrowserShortcut(event, platform));
  cancelAfterPage('contextmenu', () => true);
  cancelAfterPage('dragover', dropsFiles);
  cancelAfterPage('drop', dropsFiles);
  const refuseZoom = (event: WheelEvent) => {
    if (event.ctrlKey) event.preventDefault();
  };
  window.addEventListener('wheel', refuseZoom, { passive: false, capture: true });
}

/** The page never leaves and never opens a second window; web addresses go to the system browser. */
function sendLinksOut(): void {
  window.open = (url = '') => {
    notifyShell({ kind: 'link', url: String(url) });
    return null;
  };
  window.navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination;
    if (new URL(url).origin === location.origin) return;
    event.preventDefault();
    notifyShell({ kind: 'link', url });
  });
  // A link with a target would flash a new window before the shell could close it.
  window.addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest('a') : null;
    if (!link?.target || event.defaultPrevented) return;
    event.preventDefault();
    notifyShell({ kind: 'link', url: link.href });
  });
}

/** Objecting keeps the window open, and the shell then asks the user. */
function guardClosing(isDirty: () => boolean): void {
  window.addEventListener('beforeunload', (event) => {
    if (isDirty()) event.preventDefault();
    else notifyShell({ kind: 'closing' });
  });
}

/** The last step of start-up: the shell calls in as soon as it hears of it. Does nothing without the shell. */
export function connectToShell(calls: PageCalls): void {
  const link = window.orvaneShell;
  if (!link) return;
  hideBrowserBehaviour(link.platform);
  sendLinksOut();
  window.addEventListener(
    'resize',
    debounce(() => notifyShell({ kind: 'resized' }), RESIZE_PAUSE_MS),
  );
  if (link.guardsClose) guardClosing(calls.isDirty);
  window.orvanePage = calls;
  notifyShell({ kind: 'ready' });
}
