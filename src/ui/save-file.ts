import type { SaveFileRequest } from '#bridge/native';
import { messageOf } from '#core/errors';
import { native } from '#platform/native';
import { showToast, showToastWithCaveat } from './toast';

const FAILURE_DURATION_MS = 6000;

interface SaveReport {
  /** The notice for a file that was written; none when left out. */
  saved?: string | ((path: string) => string);
  /** Follows that notice in the toast, which then stays longer. */
  caveat?: string;
  /** What stands before the reason of a failure. */
  failed?: string;
  /** Where the notices go in place of the toast, such as a status line. */
  report?(message: string): void;
}

/**
 * Asks where to save, writes, and only then reports success.
 * Answers the path, or `null` when the user cancelled or the write failed (which it has reported).
 */
export async function saveFile(
  file: SaveFileRequest,
  { saved, caveat = '', failed, report }: SaveReport = {},
): Promise<string | null> {
  let path: string | null;
  try {
    path = await native.saveFile(file);
  } catch (error) {
    const message = `${failed ?? `Could not save ${file.name}: `}${messageOf(error)}`;
    report?.(message);
    showToast(message, FAILURE_DURATION_MS);
    return null;
  }
  if (path === null || !saved) return path;
  const notice = typeof saved === 'function' ? saved(path) : saved;
  if (report) report(notice);
  else showToastWithCaveat(notice, caveat);
  return path;
}
