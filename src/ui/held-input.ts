/**
 * Whoever types on while the program works loses nothing: behind the busy veil keys, drops and presses on a page wait, and
 * have their turn in order. What was meant for another document or dialog than the one that has come up does not run, nor do
 * the keys behind it, and the user is told.
 */
import { createRegistry } from '#core/events';
import { isSystemDialogOpen, systemDialogClosed } from '#platform/modal-requests';
import { isTextField, keyOf } from './keys';
import { closeMenu, isMenuOpen } from './menu';
import { forgetTyping, isMissedTyping } from './missed-typing';
import { isAnswerAwaited, topDialog } from './modal';
import { isBusy, veilLowered, whileBusy } from './progress';
import { showToast } from './toast';
import { currentView, everythingOpen, presentSight } from './views';

/** Whoever has not touched anything for this long reads a question before answering it. */
export const QUIET_MS = 600;

const NOTICE_MS = 6000;
const MOST_NAMED = 4;
const OVERTAKEN = 'What is on screen has changed meanwhile.';

const CTRL_KEY_OF_FIELDS = /^ctrl\+(shift\+)?([acvxyz]|delete|backspace|home|end|left|right|up|down)$/;
const MODIFIER_KEYS = new Set(['Control', 'Shift', 'Alt', 'AltGraph', 'Meta', 'CapsLock']);
type Wording = 'insertText' | 'delete' | 'forwardDelete';

/** What waits behind the veil. */
interface Held {
  /** Answers why it was refused, if it no longer means the same. */
  act(): string | undefined;
  /** The name of a key, or nothing for what is no key. */
  name?: string;
}

/** Oldest first. */
const waiting: Held[] = [];
let isReleasing = false;

/** Where the keys and presses that have waited moved the focus. */
let focusAfterKeys: Element | null = null;

let lastInputAt = 0;
/** A modifier announces a key, so whatever waits for a pause waits for that too. */
let lastModifierAt = 0;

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
    if (!next) return;
    const reason = next.act();
    if (reason) refuse(next, reason);
    release();
  });
}

/** Answers whether nothing has come up since but what was open already. No input can have been meant for a newer file. */
function noteDocuments(): () => boolean {
  const [view, { documents }, open] = [currentView(), presentSight(), everythingOpen()];
  return () => {
    const shown = presentSight().documents;
    const isOnScreen = currentView() === view && documents.every((document) => shown.includes(document));
    return isOnScreen || everythingOpen().every((document) => open.includes(document));
  };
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
  const isMet = noteDocuments();
  waiting.push({
    act() {
      if (isAdded && !isMet()) return `${OVERTAKEN} Please drop the files again.`;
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
  while (isAnswerAwaited() || performance.now() - Math.max(lastInputAt, lastModifierAt) < QUIET_MS) {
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

/** What the browser would have done with the key in a text field. */
function write(key: string): void {
  const wording: Wording | undefined =
    key === 'Backspace' ? 'delete' : key === 'Delete' ? 'forwardDelete' : key.length === 1 ? 'insertText' : undefined;
  if (wording) document.execCommand(wording, false, key);
}

/** The key that has its turn. */
let pressedAgain: KeyboardEvent | undefined;

/** As if the key had been pressed on `target`, which has the focus. */
export function pressAgain(event: KeyboardEvent, target: Element): void {
  const { key, code, keyCode, ctrlKey, shiftKey, altKey, metaKey } = event;
  const modifierAltGraph = event.getModifierState('AltGraph');
  const modifiers = { ctrlKey, shiftKey, altKey, metaKey, modifierAltGraph };
  const again = { key, code, keyCode, ...modifiers, bubbles: true, cancelable: true, composed: true };
  const focusedBefore = document.activeElement;
  pressedAgain = new KeyboardEvent('keydown', again);
  const isHandled = !target.dispatchEvent(pressedAgain);
  if (!isHandled && isTextField(target) && !(ctrlKey || metaKey || altKey)) write(key);
  if (document.activeElement !== focusedBefore) focusAfterKeys = document.activeElement;
}

/** What the key would run on now, if it still means the same. One that was pressed in a dialog belongs to that. */
function presentTarget({ target }: KeyboardEvent, dialog: HTMLElement | undefined, isMet: () => boolean) {
  const focused = document.activeElement ?? document.body;
  if (dialog && dialog === topDialog()) return dialog.contains(focused) ? focused : dialog;
  if (!isMet()) return undefined;
  // As after Ctrl+F: what follows belongs to the field.
  if (focused === focusAfterKeys) return focused;
  // A question or a menu that has come up by itself takes no input that is older.
  if (topDialog() || isMenuOpen()) return undefined;
  return focused === target || !(isTextField(target) || isTextField(focused)) ? focused : undefined;
}

/** Whether a text field keeps the key to itself. */
const staysInField = (event: KeyboardEvent): boolean =>
  !/^(Enter|Escape|Tab)$/.test(event.key) &&
  (!(event.ctrlKey || event.metaKey || event.altKey) ||
    event.getModifierState('AltGraph') ||
    CTRL_KEY_OF_FIELDS.test(keyOf(event)));

/** The questions of the work itself, its Cancel button and the menus lie above the veil. Tab is the way there. */
const isAboveVeil = (event: KeyboardEvent): boolean =>
  isMenuOpen() ||
  (/^(shift\+)?tab$/.test(keyOf(event)) && !isTextField(event.target)) ||
  (event.target instanceof Element && event.target.closest('.insistent, .progress-card') !== null);

/**
 * What a press behind the veil does in its turn, where a view lets it wait. It answers whether what it was made on is still
 * there.
 */
export const heldPresses = createRegistry<(press: MouseEvent) => (() => boolean) | undefined>();

/** What is typed after a press belongs to the field that it opens. */
function pressInTurn(press: () => boolean): string | undefined {
  if (topDialog() || isMenuOpen() || !press()) return OVERTAKEN;
  focusAfterKeys = document.activeElement;
  return undefined;
}

/** A button must not overtake what waits, as one that saves would. Behind the veil only those of a menu can be pressed. */
function buttonInTurn({ isTrusted, target }: MouseEvent): HTMLElement | null {
  if (!isTrusted || !(isBusy() || waiting.length > 0) || topDialog() || !(target instanceof Element)) return null;
  return target.closest<HTMLElement>('button:not([aria-haspopup], .progress-card *)');
}

function holdButton(event: MouseEvent): void {
  const button = buttonInTurn(event);
  if (!button) return;
  stop(event);
  const [isMet, isOfMenu] = [noteDocuments(), isMenuOpen()];
  closeMenu();
  waiting.push({
    act() {
      if (!isMet() || !(isOfMenu || button.isConnected)) return OVERTAKEN;
      button.click();
      return undefined;
    },
  });
}

function holdPress(event: MouseEvent): void {
  const isVeiled = event.target instanceof Element && event.target.matches('.busy-veil');
  if (!event.isTrusted || !(isVeiled || waiting.length > 0)) return;
  if (buttonInTurn(event)) {
    // The field that the keys are meant for keeps the focus.
    stop(event);
    return;
  }
  const press = heldPresses
    .all()
    .map((hold) => hold(event))
    .find((held) => held !== undefined);
  if (!press) return;
  stop(event);
  waiting.push({ act: () => pressInTurn(press) });
}

/** For a press that can act only once `ready` has settled. What the user does meanwhile comes after it. */
export async function pressOnceReady(ready: () => Promise<unknown>, press: () => void): Promise<void> {
  await whileBusy(ready);
  press();
  focusAfterKeys = document.activeElement;
}

function holdBack(event: KeyboardEvent, name: string): void {
  stop(event);
  // A key that is held down goes on until the user sees what it does.
  if (event.repeat) return;
  if (waiting.length === 0) focusAfterKeys = null;
  const [isMet, dialog] = [noteDocuments(), topDialog()];
  waiting.push({
    name,
    act() {
      const present = presentTarget(event, dialog, isMet);
      if (!present) return OVERTAKEN;
      pressAgain(event, present);
      return undefined;
    },
  });
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function watchPointer({ type, buttons, timeStamp }: PointerEvent): void {
  if (type === 'pointerdown') forgetTyping();
  if (type !== 'pointermove' || buttons !== 0) lastInputAt = timeStamp;
}

/** Must run before the kit and the features listen. `nameOf` answers what is printed on a key. */
export function initHeldInput(nameOf: (key: string) => string): void {
  const onKey = (event: KeyboardEvent): void => {
    if (event === pressedAgain && isMissedTyping(event)) stop(event);
    if (!event.isTrusted) return;
    if (MODIFIER_KEYS.has(event.key)) {
      lastModifierAt = event.timeStamp;
      return;
    }
    lastInputAt = event.timeStamp;
    const isTaken = isAboveVeil(event) || (isTextField(event.target) && staysInField(event));
    // The field that the key is meant for may open only when a press that waits has its turn.
    if (waiting.length > 0 && !isAboveVeil(event)) holdBack(event, nameOf(keyOf(event)));
    else if (isMissedTyping(event)) stop(event);
    else if (isBusy() && !isTaken) holdBack(event, nameOf(keyOf(event)));
  };
  window.addEventListener('keydown', onKey, { capture: true });
  window.addEventListener('click', holdButton, { capture: true });
  for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) {
    window.addEventListener(type, watchPointer, { capture: true });
  }
  for (const type of ['pointerdown', 'dblclick'] as const) window.addEventListener(type, holdPress, { capture: true });
  veilLowered.on(release);
  systemDialogClosed.on(release);
}
