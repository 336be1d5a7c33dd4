/** What to tell the user about anything that was thrown. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

const CANCELLATIONS = new Set(['AbortError', 'AbortException', 'RenderingCancelledException']);

/** Work that was called off on purpose is not a failure. */
export const isCancellation = (error: unknown): boolean => error instanceof Error && CANCELLATIONS.has(error.name);
