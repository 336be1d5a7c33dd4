import './toast.css';

const DEFAULT_DURATION_MS = 2800;
const CAVEAT_DURATION_MS = 8000;

let toast: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let waiting: string | undefined;

function endToast(): void {
  toast?.classList.remove('show');
  const next = waiting;
  waiting = undefined;
  if (next) showToast(next);
}

/** The one transient notice at the bottom of the window; a newer one replaces the older. */
export function showToast(message: string, durationMs = DEFAULT_DURATION_MS): void {
  // Logic that reports through a notice also runs where there is no page.
  if (typeof document === 'undefined') return;
  toast ??= document.body.appendChild(
    Object.assign(document.createElement('div'), { id: 'qv-toast', className: 'qv-toast', role: 'status' }),
  );
  toast.textContent = message;
  toast.classList.add('show');
  clearTimeout(timer);
  timer = setTimeout(endToast, durationMs);
}

/** A notice that must be read, but may wait until the present one has been. */
export function showToastNext(message: string): void {
  if (toast?.classList.contains('show')) waiting = message;
  else showToast(message);
}

/** A notice of housekeeping, which is left out rather than take the place of one that is still being read. */
export function showToastIfIdle(message: string): void {
  if (!toast?.classList.contains('show')) showToast(message);
}

/** Notices of equal weight, together for as long as it takes to read them all. */
export function showCaveats(notices: readonly string[]): void {
  if (notices.length > 0) showToast(notices.join(' '), notices.length * CAVEAT_DURATION_MS);
}

/** A notice of success that stays longer when there is a caveat to read after it. */
export function showToastWithCaveat(message: string, caveat: string): void {
  if (caveat) showCaveats([`${message}${message.endsWith('.') ? '' : '.'} ${caveat}`]);
  else showToast(message);
}
