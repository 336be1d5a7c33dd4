import { safeGet, safeSet } from '#platform/storage';
import { studioChanged } from '../document/events';

const STORAGE_KEY = 'author';

export const storedAuthor = (): string => safeGet(STORAGE_KEY, '').trim();

/** Who signs pins and comments. */
export const authorName = (): string => storedAuthor() || 'Reviewer';

export function setAuthorName(name: string): void {
  safeSet(STORAGE_KEY, name.trim());
  studioChanged.emit();
}
