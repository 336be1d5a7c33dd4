import { messageOf } from '#core/errors';
import { studioChanged } from './events';

let status = 'Ready';

export const statusText = (): string => status;

/** Writes the studio's status line. */
export function st(text: string): void {
  status = text;
  studioChanged.emit();
}

export const reportError = (error: unknown): void => st(`Error: ${messageOf(error)}`);

export const OPEN_A_PDF_FIRST = 'Open a PDF first.';
