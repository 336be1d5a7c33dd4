import { isCancellation, messageOf } from '#core/errors';
import { createEvent } from '#core/events';

const MOST_ENTRIES = 100;

interface Diagnostic {
  at: number;
  message: string;
  stack?: string;
}

/** The failures that no handler caught, oldest first. */
export const diagnostics: Diagnostic[] = [];

export const errorEscaped = createEvent();

function record(event: Event, error: unknown): void {
  if (isCancellation(error)) {
    event.preventDefault();
    return;
  }
  diagnostics.push({
    at: Date.now(),
    message: messageOf(error),
    stack: error instanceof Error ? error.stack : undefined,
  });
  if (diagnostics.length > MOST_ENTRIES) diagnostics.shift();
  errorEscaped.emit();
}

export function initErrorBoundary(): void {
  window.addEventListener('error', (event) => record(event, event.error ?? event.message));
  window.addEventListener('unhandledrejection', (event) => record(event, event.reason));
}
