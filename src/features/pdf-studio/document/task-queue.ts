let last: Promise<unknown> = Promise.resolve();

/**
 * Opening, switching, changing, undoing and saving run one after another, so that none works from bytes
 * that another is about to replace. A task must not wait for a task that it queued itself.
 */
export function enqueue<T>(task: () => Promise<T>): Promise<T> {
  const result = last.then(task);
  last = result.catch(() => undefined);
  return result;
}
