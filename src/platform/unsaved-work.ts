import { createRegistry } from '#core/events';

/** Each view adds its own answer to "would closing the window lose something?". */
export const unsavedWorkTests = createRegistry<() => boolean>();

export const isDirty = (): boolean => unsavedWorkTests.all().some((hasUnsavedWork) => hasUnsavedWork());
