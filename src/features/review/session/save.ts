import { SESSION_EXTENSIONS } from '#core/file-kinds';
import { baseName } from '#core/file-names';
import { encodeUtf8 } from '#core/text';
import { hasRedactions, NOT_REDACTED } from '#features/markup';
import { addRecent } from '#platform/recent-files';
import { saveFile } from '#ui/save-file';
import { type CapturedSession, captureSession } from './capture';
import { beginSavingReview } from './unsaved';

/** Answers whether the file was written. */
export async function writeSession(session: CapturedSession): Promise<boolean> {
  const filters = [{ name: 'Orvane Project', extensions: SESSION_EXTENSIONS }];
  const file = {
    name: 'review_session.tavrick',
    bytes: encodeUtf8(JSON.stringify(session, null, 2)),
    filters,
  };
  const caveat = hasRedactions(session.annotations) ? NOT_REDACTED : '';
  const path = await saveFile(file, { saved: 'Saved project session (.tavrick).', caveat });
  if (path) addRecent(baseName(path), path);
  return path !== null;
}

export async function saveSessionFile(): Promise<void> {
  const markSaved = beginSavingReview();
  if (await writeSession(captureSession())) markSaved();
}
