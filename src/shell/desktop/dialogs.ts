import type { FileFilter } from '#bridge/native';

export interface Question {
  title: string;
  message: string;
  detail: string;
  accept: string;
  /** The default button. */
  decline: string;
}

/** The system's own dialogs. Cancelling answers nothing; a dialog that cannot be shown rejects. */
export interface Dialogs {
  open(request: { title: string; multi: boolean; filters: readonly FileFilter[]; folder: string }): Promise<string[]>;
  save(request: { title: string; path: string; filters: readonly FileFilter[] }): Promise<string | null>;
  folder(request: { title: string; folder: string }): Promise<string | null>;
  confirm(question: Question): Promise<boolean>;
}

/** For runs without a display, where there is nobody to ask. */
export const cancelledDialogs: Dialogs = {
  open: async () => [],
  save: async () => null,
  folder: async () => null,
  confirm: async () => false,
};

export const questionText = ({ message, detail }: Question): string => `${message}\n\n${detail}`;

/** The paths that a dialog program printed, one a line. */
export const pathsIn = (output: string | null): string[] => output?.split(/\r?\n/).filter((line) => line !== '') ?? [];

export const pathIn = (output: string | null): string | null => pathsIn(output)[0] ?? null;
