import { safeGet, safeSet } from '#platform/storage';
import { studioChanged } from '../document/events';

const STORAGE_KEY = 'author';

/** Who signs pins and comments. */
export const authorName = (): string => safeGet(STORAGE_KEY, '').trim() || 'Reviewer';

export function setAuthorName(name: string): void {
  safeSet(STORAGE_KEY, name.trim());
  studioChanged.emit();
}
