import { dialog } from '#ui/dialog/dialog';
import type { DialogField, DialogResult } from '#ui/dialog/fields';

/** What a worker takes: its dialog's answers, any of which a script may leave out. */
export type Answers<Fields extends readonly DialogField[]> = Partial<DialogResult<Fields>>;

/** The front-end that asks for `fields` and hands the answers to `worker`. */
export function asking<Fields extends readonly DialogField[]>(
  title: string,
  fields: Fields | (() => Fields),
  okLabel: string,
  worker: (answers: DialogResult<Fields>) => Promise<void>,
): () => Promise<void> {
  return async () => {
    const answers = await dialog(title, typeof fields === 'function' ? fields() : fields, okLabel);
    if (answers) await worker(answers);
  };
}

/** The options of a choice list, from their labels by value. */
export const choices = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

export const resolutions = (...dpis: number[]) => dpis.map((dpi) => ({ value: dpi, label: `${dpi} dpi` }));

/** A table's entry for the value of a choice list. */
export const entryOf = <Value>(table: Readonly<Record<string, Value>>, name = ''): Value | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;
