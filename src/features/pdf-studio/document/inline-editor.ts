import type { PendingRecords } from './state';

/** An editor open on the page. There is at most one, and it belongs to the document and the page on screen. */
export interface InlineEditor {
  kind: 'text' | 'table';
  /** Both close the editor, which then calls `setInlineEditor(null)`. `commit` answers whether it left anything. */
  commit(): boolean;
  cancel(): void;
  /** Follows the page's zoom and position. */
  place(): void;
  /** The pending records as a commit would leave them, or null while nothing has been changed. */
  draft(): PendingRecords | null;
}

let open: InlineEditor | null = null;

export const inlineEditor = (): InlineEditor | null => open;

export function setInlineEditor(editor: InlineEditor | null): void {
  open = editor;
}

let finishing: Promise<unknown> = Promise.resolve();

/** What an edit has left to do once its editor has closed. The file waits for it. */
export function finishLater(work: Promise<unknown>): void {
  finishing = Promise.allSettled([finishing, work]);
}

export const editsFinished = (): Promise<unknown> => finishing;

/** Before the page, the tab, the view or the history moves on. */
export const commitInlineEditor = (): boolean => open?.commit() ?? false;
