import { groupBy } from '#core/collections';
import type { PdfComment } from '../document/comment';

/** A comment, then its replies, each followed by its own. */
export type Thread = readonly PdfComment[];

function gatherer(comments: readonly PdfComment[]): (first: PdfComment) => Thread {
  const repliesTo = groupBy(comments, ({ irt }) => irt);
  const taken = new Set<string>();
  return (first) => {
    const thread: PdfComment[] = [];
    const waiting = [first];
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      if (taken.has(next.key)) continue;
      taken.add(next.key);
      thread.push(next);
      waiting.push(...(repliesTo.get(next.key) ?? []).toReversed());
    }
    return thread;
  };
}

export const threadFrom = (first: PdfComment, comments: readonly PdfComment[]): Thread => gatherer(comments)(first);

/** Every comment is in one thread: replies whose parent is missing come last, as threads of their own. */
export function threadsOf(comments: readonly PdfComment[]): Thread[] {
  const beginnings = [...comments.filter(({ irt }) => !irt), ...comments.filter(({ irt }) => irt)];
  return beginnings.map(gatherer(comments)).filter((thread) => thread.length > 0);
}
