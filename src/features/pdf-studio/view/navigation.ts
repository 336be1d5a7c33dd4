/*
 * Moves the current document to another page and resets its page selection to match. turnPage and
 * askForPage both go through goto, which clamps the index, so a step past either end stays on the
 * end page.
 */
import { clamp } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import { pageTurned, studioChanged } from '../document/events';
import { commitInlineEditor } from '../document/inline-editor';
import { currentDocument } from '../document/state';
import { renderPage } from './page-renderer';

/** Shows the page with this 0-based index and selects it alone. */
export function goto(index: number): Promise<void> {
  const document = currentDocument();
  if (!document.doc) return Promise.resolve();
  // Runs before cur changes, while the page being edited is still the current one.
  commitInlineEditor();
  // NaN turns into 0 by way of || 0. In a document of 500 pages, index 9998 becomes 499.
  document.cur = clamp(Math.round(index) || 0, 0, document.n - 1);
  Object.assign(document, { sel: null, selC: null });
  pageTurned.emit();
  selectPages([document.cur]);
  return renderPage();
}

export const turnPage = (step: number): Promise<void> => goto(currentDocument().cur + step);

export function selectPages(indexes: Iterable<number>): void {
  currentDocument().pages = new Set(indexes);
  studioChanged.emit();
}

export async function askForPage(): Promise<void> {
  const { n, cur } = currentDocument();
  if (n === 0) return;
  const answer = await dialog(
    'Go to page',
    [{ id: 'n', type: 'number', label: `Page (1-${n})`, value: cur + 1, min: 1, max: n, whole: true }],
    'Go',
  );
  if (answer) await goto(answer.n - 1);
}
