type Pool<Thing> = <T>(use: (thing: Thing) => Promise<T>) => Promise<T>;

/** Lends each thing to one task at a time. The tasks wait in order for whichever comes back first. */
export function createPool<Thing>(things: readonly Thing[]): Pool<Thing> {
  const idle = [...things];
  const waiting: ((thing: Thing) => void)[] = [];
  return async (use) => {
    const thing = idle.pop() ?? (await new Promise<Thing>((resolve) => waiting.push(resolve)));
    try {
      return await use(thing);
    } finally {
      const next = waiting.shift();
      if (next) next(thing);
      else idle.push(thing);
    }
  };
}
