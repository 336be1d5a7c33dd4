type Queue = <T>(task: () => Promise<T>) => Promise<T>;

/** Runs tasks one after another. A failure reaches its own caller and holds nobody up, and no result is kept alive. */
export function createQueue(): Queue {
  const forget = (): void => undefined;
  let last = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.then(forget, forget);
    return result;
  };
}
