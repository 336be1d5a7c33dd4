/**
 * The system's file dialogs are other programs and do not block the window, so the page holds its own input back
 * while one is open. An edit made behind a save dialog would be missing from the file.
 */
import { createEvent } from '#core/events';

/** Releases are let through, so that a key or button held since before the dialog does not stick. */
const HELD_EVENTS = ['keydown', 'pointerdown', 'mousedown', 'click', 'dblclick', 'contextmenu', 'paste', 'drop'];

let openDialogs = 0;

export const isSystemDialogOpen = (): boolean => openDialogs > 0;

export const systemDialogClosed = createEvent();

/** The user clicked in the window while a dialog, which may now lie behind it, is waiting. */
export const dialogOverlooked = createEvent();

function holdBack(event: Event): void {
  if (openDialogs === 0 || !event.isTrusted) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.type === 'pointerdown') dialogOverlooked.emit();
}

/** Must run before anything else listens on the window. */
export function initModalRequests(): void {
  for (const type of HELD_EVENTS) window.addEventListener(type, holdBack, { capture: true });
}

export function whileDialogIsOpen<Answer>(request: Promise<Answer>): Promise<Answer> {
  openDialogs++;
  return request.finally(() => {
    openDialogs--;
    systemDialogClosed.emit();
  });
}
