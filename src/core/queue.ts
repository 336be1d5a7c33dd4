type Queue = <T>(task: () => Promise<T>) => Promise<T>;

/** Runs tasks one after another. A failure reaches its own caller and holds nobody up. */
export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => undefined);
    return result;
  };
}
