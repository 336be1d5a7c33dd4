export type Unsubscribe = () => void;

/** The listening side of an event. */
export interface Signal<T = void> {
  on(listener: (payload: T) => void): Unsubscribe;
}

export interface Emitter<T = void> extends Signal<T> {
  emit(payload: T): void;
}

/** A typed, synchronous event. Listeners run in the order they subscribed. */
export function createEvent<T = void>(): Emitter<T> {
  const listeners = createRegistry<(payload: T) => void>();
  return {
    on: listeners.add,
    emit(payload) {
      for (const listener of listeners.all()) listener(payload);
    },
  };
}

export interface Registry<T> {
  add(entry: T): Unsubscribe;
  all(): readonly T[];
}

/** A list that higher layers join and a lower layer consults. */
export function createRegistry<T>(): Registry<T> {
  // Replaced, never changed in place, so an entry may leave while the list is being walked.
  let entries: readonly T[] = [];
  return {
    add(entry) {
      entries = [...entries, entry];
      return () => {
        entries = entries.filter((other) => other !== entry);
      };
    },
    all: () => entries,
  };
}
