/** However often the result is called, `work` runs once, before the next frame is drawn. */
export function oncePerFrame(work: () => void): () => void {
  let pending = false;
  return () => {
    if (pending) return;
    pending = true;
    requestAnimationFrame(() => {
      pending = false;
      work();
    });
  };
}

export interface Debounced {
  (): void;
  cancel(): void;
}

/** Runs `work` once the calls have paused for `delayMs`. */
export function debounce(work: () => void, delayMs: number): Debounced {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = (): void => clearTimeout(timer);
  const restart = (): void => {
    cancel();
    timer = setTimeout(work, delayMs);
  };
  return Object.assign(restart, { cancel });
}

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** Lets input and painting through in the middle of long work. */
export const yieldToEventLoop = (): Promise<void> => pause(0);

/** How long the page may be held before it gets a turn. */
const SLICE_MS = 40;

/**
 * For long work, which awaits the result between its steps: when the page is due for a turn it gets one, after
 * `beforeTurn`.
 */
export function createTurns(): (beforeTurn?: () => void) => Promise<void> {
  let sliceStart = performance.now();
  return async (beforeTurn) => {
    if (performance.now() - sliceStart < SLICE_MS) return;
    beforeTurn?.();
    await yieldToEventLoop();
    sliceStart = performance.now();
  };
}
