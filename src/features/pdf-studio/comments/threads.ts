import { groupBy } from '#core/collections';
import type { PdfComment } from '../document/comment';

type Answering = Pick<PdfComment, 'key' | 'irt'>;

/** Puts a comment before its replies, each followed by its own. */
function gatherer<Comment extends Answering>(comments: readonly Comment[]): (first: Comment) => Comment[] {
  const repliesTo = groupBy(comments, ({ irt }) => irt);
  const taken = new Set<string>();
  return (first) => {
    const thread: Comment[] = [];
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

export const threadFrom = <Comment extends Answering>(first: Comment, comments: readonly Comment[]): Comment[] =>
  gatherer(comments)(first);

/** Every comment is in one thread: replies whose parent is missing come last, as threads of their own. */
export function threadsOf(comments: readonly PdfComment[]): PdfComment[][] {
  const beginnings = [...comments.filter(({ irt }) => !irt), ...comments.filter(({ irt }) => irt)];
  return beginnings.map(gatherer(comments)).filter((thread) => thread.length > 0);
}
