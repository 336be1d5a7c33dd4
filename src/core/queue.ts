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

/** Runs one task at a time, and of those that wait the latest first. */
export function createLatestFirstQueue(): Queue {
  const waiting: (() => void)[] = [];
  let isBusy = false;
  return async (task) => {
    if (isBusy) await new Promise<void>((resolve) => waiting.push(resolve));
    isBusy = true;
    try {
      return await task();
    } finally {
      const next = waiting.pop();
      if (next) next();
      else isBusy = false;
    }
  };
}
