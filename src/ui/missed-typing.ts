/**
 * Letters are shortcuts whenever no text field has the focus. Two slips could cost a value then, until the typing pauses:
 * to type on in a field that has been taken away, and to correct a text that no field has taken, as Backspace deletes what
 * is selected.
 */
import { isTextField } from './keys';
import { isModalOpen } from './modal';
import { showToastIfIdle } from './toast';

const PAUSE_MS = 800;
const NO_FIELD = 'No text field is open that would take what you type.';

/** Forgotten with the next press of the pointer. */
let typed: { key: string; until: number; field?: HTMLElement; isText?: boolean } | undefined;

/** Whether the key was meant for a text, and must do nothing else. The user is told. */
export function isMissedTyping({ key, target, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  const before = typed && timeStamp < typed.until ? typed : undefined;
  // The page may have been too busy to take the key when it was pressed.
  const until = performance.now() + PAUSE_MS;
  typed = undefined;
  if (isModalOpen()) return false;
  if (isTextField(target)) {
    // After Tab another field is expected, as in a table.
    if (key !== 'Enter' && key !== 'Escape') typed = { key, until, field: target };
    return false;
  }
  const field = before?.field?.isConnected ? undefined : before?.field;
  const isLetter = key.length === 1 && !(ctrlKey || metaKey || altKey);
  const isMissed = field ? isLetter || endsText(key) : before?.isText === true && endsText(key);
  // One letter, or the same one again, may well be a shortcut.
  if (isMissed || isLetter) typed = { key, until, field, isText: before && (before.isText || before.key !== key) };
  if (isMissed) showToastIfIdle(NO_FIELD);
  return isMissed;
}

const endsText = (key: string): boolean => key === 'Backspace' || key === 'Enter';

export function forgetTyping(): void {
  typed = undefined;
}
