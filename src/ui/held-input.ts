/**
 * Input belongs to what was on screen when it was made, or to what the keys before it bring there. Behind the busy veil
 * keys and drops wait in order. When something else has come up by the turn of a key, neither it nor those behind it run,
 * and the user is told. Keys that go on from a text field which closed by itself do nothing, and
 * neither do those that follow a press on what was not ready for it: they are meant for what it would have opened.
 */
import { createRegistry } from '#core/events';
import { isSystemDialogOpen, systemDialogClosed } from '#platform/modal-requests';
import { isTextField, type KeyPress, keyOf } from './keys';
import { closeMenu, isMenuOpen, MENU_OUTDATED } from './menu';
import { isAnswerAwaited, isModalOpen } from './modal';
import { isBusy, veilLowered } from './progress';
import { showToast, showToastIfIdle } from './toast';
import { currentView, everythingOpen, presentSight, type ViewName } from './views';

/** By then the user has seen that the field is gone; whoever has typed on and then pauses sees it sooner. */
const UNNOTICED_MS = 2500;
const TYPING_PAUSE_MS = 800;

const WATCH_EVERY_MS = 200;

/** Whoever has not touched anything for this long reads a question before answering it. */
export const QUIET_MS = 600;

const NOTICE_MS = 6000;
const MOST_NAMED = 4;
const NO_FIELD = 'No text field is open that would take what you type.';
const OVERTAKEN = 'What is on screen has changed meanwhile.';

const MODIFIER_KEYS = new Set(['Control', 'Shift', 'Alt', 'AltGraph', 'Meta', 'CapsLock']);
const LEAVING_KEYS = new Set(['Enter', 'Escape', 'Tab']);
const CTRL_KEY_OF_FIELDS = /^ctrl\+(shift\+)?([acvxyz]|delete|backspace|home|end|left|right|up|down)$/;

/** In a field where nothing has been typed yet they would do nothing, so they are not meant for it. */
const KEYS_OF_THE_VIEW = /^(ctrl\+(shift\+)?[yz]|page(up|down))$/;

type Wording = 'insertText' | 'delete' | 'forwardDelete';

/** What waits behind the veil. */
interface Held {
  /** Answers why it was refused, if it no longer means the same. */
  act(): string | undefined;
  /** The name of a key, or nothing for what is no key. */
  name?: string;
  /** Called when something that was done earlier is about to have its turn. */
  beforeEarlier?(): void;
}

/** Oldest first. */
const waiting: Held[] = [];
let isReleasing = false;

/** Whether the veil is up, or is about to be, for what a key has asked for. */
let isKeyAtWork = false;

/** Where the keys that have waited moved the focus. */
let focusAfterKeys: Element | null = null;

/** The text field in use, until the user leaves it. Once it has closed by itself, keys are meant for it for a while. */
let typing:
  | { field: HTMLElement; view: ViewName; lastKey?: KeyboardEvent; missedUntil?: number; isUnsure?: boolean }
  | undefined;

let lastInputAt = 0;

const isHeldBack = (): boolean => isBusy() || isSystemDialogOpen();

/** The keys behind one that is refused count on what it would have done. Drops do not. */
function refuse({ name }: Held, reason: string): void {
  const names = [name, ...waiting.map((later) => later.name)].filter((key) => key !== undefined);
  waiting.splice(0, waiting.length, ...waiting.filter((later) => later.name === undefined));
  const listed = names.length > MOST_NAMED ? [...names.slice(0, MOST_NAMED), '…'] : names;
  showToast(names.length > 0 ? `${reason} Not carried out: ${listed.join(', ')}` : reason, NOTICE_MS);
}

/** One at a time, as each may raise the veil again. */
function release(): void {
  if (isReleasing || isHeldBack()) return;
  isReleasing = true;
  setTimeout(() => {
    isReleasing = false;
    if (isHeldBack()) return;
    const next = waiting.shift();
    isKeyAtWork = next?.name !== undefined;
    if (!next) return;
    for (const later of waiting) later.beforeEarlier?.();
    const reason = next.act();
    if (reason) refuse(next, reason);
    release();
  });
}

/**
 * Takes dropped files at once, or when the veil is down and all earlier input has had its turn. Those that are to be
 * added to the document on screen go to no other that has come up by then.
 */
export function dropInTurn(take: () => void, isAdded = false): void {
  if (!isHeldBack() && waiting.length === 0) {
    take();
    return;
  }
  const { isMet, beforeEarlier } = noteExpectation();
  waiting.push({
    beforeEarlier,
    act() {
      if (isAdded && !isMet('page')) return `${OVERTAKEN} Please drop the files again.`;
      take();
      return undefined;
    },
  });
}

/**
 * Resolves once the user has paused, for what comes up by itself and takes the keys. A question that is open concerns what
 * was on screen when it was asked, so that stays there until it is answered.
 */
export async function inputPause(): Promise<void> {
  while (isAnswerAwaited() || performance.now() - lastInputAt < QUIET_MS) {
    await new Promise((resolve) => setTimeout(resolve, QUIET_MS / 4));
  }
}

/**
 * Whether a text or a shape is half done, and would be kept as it stands, or lost, if something else came up. Each view adds
 * its own answer.
 */
export const halfDoneTests = createRegistry<() => boolean>();

const isHalfDone = (): boolean => halfDoneTests.all().some((isUnderWay) => isUnderWay());

/**
 * Resolves once what is on screen can be left: all that was pressed has run, nothing is half done, and the user has
 * paused. `name` is what is to come; whoever pauses in the middle is told that it waits.
 */
export async function leavingPause(name: string): Promise<void> {
  await inputPause();
  let isAnnounced = false;
  while (isHeldBack() || waiting.length > 0 || isHalfDone()) {
    if (isHalfDone() && !isAnnounced)
      showToast(`${name} opens as soon as the text or shape in hand is finished.`, NOTICE_MS);
    isAnnounced ||= isHalfDone();
    await new Promise((resolve) => setTimeout(resolve, QUIET_MS / 4));
    await inputPause();
  }
}

/** Whether the user has gone on since then, so that what is ready only now must not draw the selection to itself. */
export const hasGoneOn = (since: number): boolean => lastInputAt > since;

const staysInField = (event: KeyPress): boolean =>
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
  if ((field?.isUnsure || !field?.lastKey) && KEYS_OF_THE_VIEW.test(keyOf(event))) return false;
  typing = undefined;
  if (field?.view !== currentView() || isModalOpen() || hasClosedField(field.lastKey)) return false;
  if (field.missedUntil !== undefined && event.timeStamp > field.missedUntil) return false;
  if (field.isUnsure) {
    const isCorrection = event.key === 'Backspace' && field.lastKey !== undefined;
    if (isCorrection || isLetter(event)) {
      typing = { ...field, lastKey: event, missedUntil: performance.now() + TYPING_PAUSE_MS };
    }
    return isCorrection;
  }
  // The page may have been too busy to take the key when it was pressed.
  if (!isLeaving) typing = { ...field, lastKey: event, missedUntil: performance.now() + TYPING_PAUSE_MS };
  return isLeaving || staysInField(event);
}

/** Letters that no field has taken, of which one alone may well be a shortcut. */
let stray: { letter: string; at: number; areText: boolean } | undefined;

/** Two different letters in a row are a text, and a Backspace that follows them closely must not delete something else. */
function correctsStrayText(event: KeyboardEvent): boolean {
  const { key: letter, timeStamp: at } = event;
  const before = stray && at - stray.at < TYPING_PAUSE_MS ? stray : undefined;
  stray = undefined;
  if (isTextField(event.target)) return false;
  if (keyOf(event) === 'backspace' && before?.areText) {
    stray = { ...before, at };
    return true;
  }
  if (isLetter(event)) stray = { letter, at, areText: Boolean(before && (before.areText || before.letter !== letter)) };
  return false;
}

/** What the browser would have done with the key in a text field. */
function write(key: string): void {
  const wording: Wording | undefined =
    key === 'Backspace' ? 'delete' : key === 'Delete' ? 'forwardDelete' : key.length === 1 ? 'insertText' : undefined;
  if (wording) document.execCommand(wording, false, key);
}

function pressAgain(event: KeyboardEvent, target: Element): void {
  const { key, code, keyCode, ctrlKey, shiftKey, altKey, metaKey } = event;
  const modifierAltGraph = event.getModifierState('AltGraph');
  const modifiers = { ctrlKey, shiftKey, altKey, metaKey, modifierAltGraph };
  const again = { key, code, keyCode, ...modifiers, bubbles: true, cancelable: true, composed: true };
  const focusedBefore = document.activeElement;
  const isHandled = !target.dispatchEvent(new KeyboardEvent('keydown', again));
  if (!isHandled && isTextField(target) && !(ctrlKey || metaKey || altKey)) write(key);
  if (document.activeElement !== focusedBefore) focusAfterKeys = document.activeElement;
}

const isSame = (now: readonly unknown[], then: readonly unknown[]): boolean =>
  now.length === then.length && then.every((part, index) => part === now[index]);

/**
 * What a key outlasts: another page or selection, or another view as well. Any key outlasts what those before it have
 * done, but for one that outlasts nothing: the user must have seen what it acts on.
 */
export type Outlasted = 'nothing' | 'page' | 'view';

/** Notes what is on screen, and answers whether it still is, but for what is outlasted. */
function noteSight(): (outlasted?: Outlasted) => boolean {
  const [view, then] = [currentView(), presentSight()];
  return (outlasted) => {
    if (outlasted === 'view') return true;
    const now = presentSight();
    const isOpen = currentView() === view && then.documents.every((part) => now.documents.includes(part));
    return isOpen && (outlasted === 'page' || isSame(now.details, then.details));
  };
}

/** Answers whether what a key counts on is on screen. No key can have been meant for a file that was opened since. */
function noteExpectation() {
  const isInSight = noteSight();
  const open = everythingOpen();
  /** Whether the screen is as what was done before it has left it. */
  let followsKeys = isKeyAtWork;
  return {
    beforeEarlier: (): void => {
      followsKeys ||= isInSight();
    },
    isMet: (outlasted?: Outlasted): boolean =>
      isInSight(outlasted) ||
      (followsKeys && outlasted !== 'nothing' && everythingOpen().every((document) => open.includes(document))),
  };
}

/** What the key would run on now, if it still means the same. */
function presentTarget(event: KeyboardEvent, isMet: (outlasted?: Outlasted) => boolean, outlasted?: Outlasted) {
  const focused = document.activeElement ?? document.body;
  if (!isMet(isTextField(focused) && outlasted !== 'view' ? 'page' : outlasted)) return undefined;
  // As after Ctrl+F: what follows belongs to the field.
  if (focused === focusAfterKeys) return focused;
  // A question or a menu that has come up by itself takes no input that is older.
  if (isModalOpen() || isMenuOpen()) return undefined;
  return focused === event.target || !(isTextField(event.target) || isTextField(focused)) ? focused : undefined;
}

/** The questions of the work itself, its Cancel button and the menus lie above the veil. Tab is the way there. */
const isAboveVeil = (event: KeyboardEvent): boolean =>
  isMenuOpen() ||
  (/^(shift\+)?tab$/.test(keyOf(event)) && !isTextField(event.target)) ||
  (event.target instanceof Element && event.target.closest('.insistent, .progress-card') !== null);

/** What the frame knows of keys. */
interface KeyLore {
  /** For the keys that mean the same on any page or in any view, and those that need what was seen. */
  outlastedBy(event: KeyPress): Outlasted | undefined;
  /** For the keys that need what was seen, when it was not yet to be seen. */
  isHasty(event: KeyboardEvent): boolean;
  /** As printed on the keyboard. */
  nameOf(key: string): string;
}

function holdBack(event: KeyboardEvent, { outlastedBy, nameOf }: KeyLore): void {
  stop(event);
  // A key that is held down goes on until the user sees what it does.
  if (event.repeat) return;
  if (waiting.length === 0) focusAfterKeys = null;
  const { isMet, beforeEarlier } = noteExpectation();
  const outlasted = outlastedBy(event);
  waiting.push({
    name: nameOf(keyOf(event)),
    beforeEarlier,
    act() {
      const present = presentTarget(event, isMet, outlasted);
      if (!present) return OVERTAKEN;
      pressAgain(event, present);
      return undefined;
    },
  });
}

/** A menu that was open before the veil came up stays usable, but what is chosen from it waits. */
function holdChoice(event: MouseEvent): void {
  if (!event.isTrusted || !isMenuOpen() || !(isBusy() || waiting.length > 0) || !(event.target instanceof Element))
    return;
  const item = event.target.closest<HTMLElement>('.menu button:not([aria-haspopup])');
  if (!item) return;
  stop(event);
  closeMenu();
  const isInSight = noteSight();
  // Compare's menus look themselves whether what they point at is still shown.
  const outlasted = currentView() === 'compare' ? 'page' : undefined;
  waiting.push({
    act() {
      if (!isInSight(outlasted)) return MENU_OUTDATED;
      item.click();
      return undefined;
    },
  });
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isUnready = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.busy-veil, [aria-busy=true]') !== null;

/** For a press that would have opened a text field, had what it was made on been ready. */
export function notePressMissed(pressedAt = performance.now()): void {
  typing = { field: document.body, view: currentView(), missedUntil: pressedAt + UNNOTICED_MS };
}

/**
 * For a press that opened no text field, though its tool often does. Letters may well be shortcuts then, but a Backspace
 * that follows them closely corrects what was typed, and must not delete something else.
 */
export function notePressUnanswered(): void {
  const missedUntil = performance.now() + UNNOTICED_MS;
  typing = { field: document.body, view: currentView(), missedUntil, isUnsure: true };
}

function watchPointer({ type, buttons, timeStamp, target }: PointerEvent): void {
  if (type === 'pointerdown') {
    typing = undefined;
    stray = undefined;
    if (isUnready(target)) notePressMissed(timeStamp);
  }
  if (type !== 'pointermove' || buttons !== 0) lastInputAt = timeStamp;
}

/** Must run before the kit and the features listen. */
export function initHeldInput(lore: KeyLore): void {
  const onKey = (event: KeyboardEvent): void => {
    if (!event.isTrusted) return;
    lastInputAt = event.timeStamp;
    if (MODIFIER_KEYS.has(event.key)) return;
    const writes = isTextField(event.target) && staysInField(event) && waiting.length === 0;
    const isCorrection = correctsStrayText(event);
    if (missesItsField(event) || isCorrection) {
      stop(event);
      if (isLetter(event)) showToastIfIdle(NO_FIELD);
    } else if (writes || isAboveVeil(event)) return;
    else if (isBusy() || waiting.length > 0) holdBack(event, lore);
    else if (lore.isHasty(event)) {
      stop(event);
      showToast(`${OVERTAKEN} Not carried out: ${lore.nameOf(keyOf(event))}`, NOTICE_MS);
    } else {
      isKeyAtWork = true;
      release();
    }
  };
  window.addEventListener('keydown', onKey, { capture: true });
  window.addEventListener('click', holdChoice, { capture: true });
  for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) {
    window.addEventListener(type, watchPointer, { capture: true });
  }
  window.addEventListener('focusin', ({ target }) => isTextField(target) && noteField(target), { capture: true });
  veilLowered.on(release);
  systemDialogClosed.on(release);
}
