import { isCancellation, messageOf } from '#core/errors';
import { createStatusLine } from '#ui/status-bar';
import { showToast } from '#ui/toast';
import { studioChanged } from './events';

const FAILURE_TOAST_MS = 4000;

export const OPEN_A_PDF_FIRST = 'Open a PDF first.';
export const CANCELLED = 'Cancelled. Nothing was changed or saved.';

export const statusLine = createStatusLine('est', 'Ready');

/** Writes the studio's status line. */
export function st(text: string): void {
  statusLine.set(text);
  studioChanged.emit();
}

export const reportError = (error: unknown): void =>
  st(isCancellation(error) ? CANCELLED : `Error: ${messageOf(error)}`);

/** For a failure that must not go unnoticed: a file that was not opened or not written. */
export function reportFailure(text: string): void {
  st(text);
  showToast(text, FAILURE_TOAST_MS);
}
