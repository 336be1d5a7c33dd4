import { authorName, storedAuthor } from '../annotations/author';

let hasSigned = false;

/** The Reviewer field stays empty until it is filled in, or a comment has been signed with the stand-in name. */
export const reviewerFieldText = (): string => (hasSigned ? authorName() : storedAuthor());

/** The name for a new comment. */
export function ensureAuthor(): string {
  hasSigned = true;
  return authorName();
}
