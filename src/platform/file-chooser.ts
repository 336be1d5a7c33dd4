import { createEvent } from '#core/events';

/** Chosen files are being read, and will take the place of what is on screen or be added to it. */
export const chosenFilesComing = createEvent<Promise<unknown>>();

/** The browser's own chooser, for a file whose path does not matter. Answers no files when it is closed. */
export function chooseFiles(accept: string, multiple = false): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple });
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
}
