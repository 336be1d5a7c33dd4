import { createQueue } from '#core/queue';
import { whileBusy } from '#ui/progress';
import { commitInlineEditor } from './inline-editor';

const inTurn = createQueue();
let unfinished = 0;

/**
 * Opening, switching, changing, undoing and saving run one after another, so that none works from bytes
 * that another is about to replace. A task must not wait for a task that it queued itself.
 */
export async function enqueue<T>(task: () => Promise<T>): Promise<T> {
  unfinished++;
  try {
    return await inTurn(task);
  } finally {
    unfinished--;
  }
}

/**
 * For what takes the page, the editor and the markups as they are on screen. While it waits for its turn the veil is up:
 * what the user does next comes after it, and is no part of it.
 */
export async function enqueueVeiled<T>(task: () => Promise<T>): Promise<T> {
  if (unfinished === 0) return enqueue(task);
  commitInlineEditor();
  let begin = (): void => undefined;
  const turn = new Promise<void>((resolve) => {
    begin = resolve;
  });
  const result = enqueue(() => {
    begin();
    return task();
  });
  await whileBusy(() => turn);
  return result;
}
