/** Makes the shell's browser window behave as the window of a desktop program. */
import type { PageCalls } from '#bridge/page';
import { cancelAfterPage } from './cancel-after-page';
import { debounce } from './scheduling';
import { notifyShell } from './shell-bridge';

const RESIZE_PAUSE_MS = 250;

const CARET_KEYS = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end', 'backspace', 'delete', 'insert'];
const EDITING_KEYS = new Set([...CARET_KEYS, 'a', 'c', 'v', 'x', 'y', 'z']);
const SHIFTED_EDITING_KEYS = new Set([...CARET_KEYS, 'v', 'z']);

/** On a layout without Latin letters, shortcuts go by the place of the key. */
const shortcutKey = ({ key, code }: KeyboardEvent): string =>
  (/^[ -~]+$/.test(key) ? key : code.replace('Key', '')).toLowerCase();

function isBrowserShortcut(event: KeyboardEvent): boolean {
  const { key, altKey, shiftKey } = event;
  // Alt+F4 belongs to the desktop, and Ctrl with Alt is how some layouts type a character.
  if (altKey) return false;
  if (/^F\d+$/.test(key)) return !(shiftKey && key === 'F10');
  if (key.startsWith('Browser') || (shiftKey && key === 'Escape')) return true;
  if (!event.ctrlKey && !event.metaKey) return false;
  return !(shiftKey ? SHIFTED_EDITING_KEYS : EDITING_KEYS).has(shortcutKey(event));
}

const isTextField = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && target.matches(':read-write, textarea');

function hideBrowserBehaviour(): void {
  const dropsFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files') ?? false;
  cancelAfterPage('keydown', isBrowserShortcut);
  cancelAfterPage('contextmenu', (event) => !isTextField(event.target));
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
  hideBrowserBehaviour();
  sendLinksOut();
  window.addEventListener(
    'resize',
    debounce(() => notifyShell({ kind: 'resized' }), RESIZE_PAUSE_MS),
  );
  if (link.guardsClose) guardClosing(calls.isDirty);
  window.orvanePage = calls;
  notifyShell({ kind: 'ready' });
}
