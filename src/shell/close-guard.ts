import { type Dialogs, type Question, questionText } from './desktop/dialogs';
import { callPage, type Host } from './window/host';

const UNSAVED_CHANGES: Question = {
  title: 'Unsaved changes',
  message: 'You have unsaved changes.',
  detail: 'If you close now they will be lost.',
  accept: 'Close without saving',
  decline: 'Cancel',
};

/** Answers whether the window may close. While the question is on screen, further attempts are refused. */
export function createCloseGuard(host: Host, dialogs: Dialogs): () => Promise<boolean> {
  let isAsking = false;

  // Without a dialog program the page asks, or the window could never be closed.
  const askInPage = async () =>
    (await host.evaluate(`confirm(${JSON.stringify(questionText(UNSAVED_CHANGES))})`)) === true;

  return async () => {
    if (isAsking) return false;
    isAsking = true;
    try {
      const isDirty = await callPage(host, 'isDirty').catch(() => true);
      return !isDirty || (await dialogs.confirm(UNSAVED_CHANGES).catch(askInPage));
    } finally {
      isAsking = false;
    }
  };
}
