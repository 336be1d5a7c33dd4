/**
 * What is typed while no field has the caret is no command when it was meant for a text: for a field that has closed by
 * itself, or for one that a press would have opened.
 */
import { isTextField, type KeyPress, keyOf } from './keys';
import { isModalOpen } from './modal';
import { showToastIfIdle } from './toast';
import { currentView, type ViewName } from './views';

/** By then the user has seen that the field is gone; whoever has typed on and then pauses sees it sooner. */
const UNNOTICED_MS = 2500;
const TYPING_PAUSE_MS = 800;

const WATCH_EVERY_MS = 200;

const NO_FIELD = 'No text field is open that would take what you type.';

const LEAVING_KEYS = new Set(['Enter', 'Escape', 'Tab']);
const CTRL_KEY_OF_FIELDS = /^ctrl\+(shift\+)?([acvxyz]|delete|backspace|home|end|left|right|up|down)$/;

/** In a field where nothing has been typed yet they would do nothing, so they are not meant for it. */
const KEYS_OF_THE_VIEW = /^(ctrl\+(shift\+)?[yz]|page(up|down))$/;

/** The text field in use, until the user leaves it. Once it has closed by itself, keys are meant for it for a while. */
let typing: { field: HTMLElement; view: ViewName; lastKey?: KeyboardEvent; missedUntil?: number } | undefined;

/** Letters that no field has taken, of which one alone may well be a shortcut. */
let stray: { letter: string; until: number; areText: boolean } | undefined;

/** Whether a text field keeps the key to itself. */
export const staysInField = (event: KeyPress): boolean =>
  !LEAVING_KEYS.has(event.key) &&
  (!(event.ctrlKey || event.metaKey || event.altKey) ||
    event.getModifierState('AltGraph') ||
    CTRL_KEY_OF_FIELDS.test(keyOf(event)));

const isLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  key.length === 1 && !(ctrlKey || metaKey || altKey);

function noteField(field: HTMLElement, lastKey?: KeyboardEvent): void {
  const isNoted = typing?.field === field && typing.missedUntil === undefined;
  typing = { field, view: currentView(), lastKey };
  if (isNoted) return;
  const watch = (): void => {
    if (typing?.field !== field || typing.missedUntil !== undefined) return;
    if (document.activeElement === field) setTimeout(watch, WATCH_EVERY_MS);
    else typing.missedUntil = performance.now() + UNNOTICED_MS;
  };
  setTimeout(watch, WATCH_EVERY_MS);
}

/** In a tall field Enter writes a new line, unless it is how the field is closed. */
const hasClosedField = (event?: KeyboardEvent): boolean => event?.key === 'Enter' && event.defaultPrevented;

/** Whether the key was meant for a text field that closed by itself while it was in use. */
function missesItsField(event: KeyboardEvent): boolean {
  const isLeaving = LEAVING_KEYS.has(event.key);
  if (isTextField(event.target)) {
    if (isLeaving && !(event.target instanceof HTMLTextAreaElement && event.key === 'Enter')) typing = undefined;
    else noteField(event.target, event);
    return false;
  }
  const field = typing;
  if (!field?.lastKey && KEYS_OF_THE_VIEW.test(keyOf(event))) return false;
  typing = undefined;
  if (field?.view !== currentView() || isModalOpen() || hasClosedField(field.lastKey)) return false;
  if (field.missedUntil !== undefined && event.timeStamp > field.missedUntil) return false;
  // The page may have been too busy to take the key when it was pressed.
  if (!isLeaving) typing = { ...field, lastKey: event, missedUntil: performance.now() + TYPING_PAUSE_MS };
  return isLeaving || staysInField(event);
}

/** Two different letters in a row are a text, and neither Backspace nor Enter, closely behind them, is meant for anything else. */
function endsStrayText({ key: letter, timeStamp, target }: KeyboardEvent, isText: boolean): boolean {
  const before = stray && timeStamp < stray.until ? stray : undefined;
  const until = timeStamp + TYPING_PAUSE_MS;
  stray = undefined;
  if (isTextField(target) || isModalOpen()) return false;
  if ((letter === 'Backspace' || letter === 'Enter') && before?.areText) {
    stray = { ...before, until };
    return true;
  }
  if (isText) stray = { letter, until, areText: Boolean(before && (before.areText || before.letter !== letter)) };
  return false;
}

/** Whether the key was meant for a text, and must do nothing else. The user is told. */
export function isMissedTyping(event: KeyboardEvent): boolean {
  const isOfStrayText = endsStrayText(event, isLetter(event));
  const isMissed = missesItsField(event) || isOfStrayText;
  if (isMissed && (isLetter(event) || isOfStrayText)) showToastIfIdle(NO_FIELD);
  return isMissed;
}

/** For a press that would have opened a text field, had what it was made on been ready. */
export function notePressMissed(pressedAt = performance.now()): void {
  typing = { field: document.body, view: currentView(), missedUntil: pressedAt + UNNOTICED_MS };
}

/**
 * For a press that opened no text field, though its tool often does. Letters may well be shortcuts then, but a Backspace
 * that follows them closely corrects what was typed.
 */
export function notePressUnanswered(): void {
  stray = { letter: '', until: performance.now() + UNNOTICED_MS, areText: false };
}

/** Must run before the kit and the features listen. */
export function watchTyping(): void {
  const forget = (): void => {
    typing = undefined;
    stray = undefined;
  };
  window.addEventListener('pointerdown', forget, { capture: true });
  window.addEventListener('focusin', ({ target }) => isTextField(target) && noteField(target), { capture: true });
}
