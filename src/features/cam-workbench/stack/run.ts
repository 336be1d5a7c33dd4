import { createTurns } from '#platform/scheduling';
import { qvProgress } from '#ui/progress';

/** Long work on the layers, which a newer run or another document calls off. */
export interface Run {
  /** Comes before each layer: shows progress, lets the page answer, and throws a cancellation once called off. */
  step(label: string, done: number, total: number): Promise<void>;
}

let current = new AbortController();

export function callOffRuns(): void {
  current.abort();
  current = new AbortController();
}

/** Work that goes on beside the run in hand, and is called off with it. Behind a page that is on screen it is `quiet`. */
export function joinRun({ quiet = false } = {}): Run {
  const { signal } = current;
  const letPageAnswer = createTurns();
  return {
    async step(label, done, total) {
      await letPageAnswer(() => {
        if (!quiet) qvProgress(label, done / total, `Layer ${done + 1} of ${total}`);
      });
      signal.throwIfAborted();
    },
  };
}

export function beginRun(): Run {
  callOffRuns();
  return joinRun();
}

const holds = new Set<Promise<void>>();

/** For work that draws and names a board from the stacks. Call the answer once its pages have arrived, or never will. */
export function holdStacks(): () => void {
  let release = (): void => undefined;
  const hold = new Promise<void>((resolve) => {
    release = resolve;
  });
  holds.add(hold);
  void hold.then(() => holds.delete(hold));
  return release;
}

/** Comes before other files take the place of a board that is still on its way. */
export async function stacksReleased(): Promise<void> {
  while (holds.size > 0) await Promise.all(holds);
}
