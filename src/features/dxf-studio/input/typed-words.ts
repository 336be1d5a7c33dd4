/**
 * Words typed over the canvas. A key that another one follows closely begins a word of the command line, and so does one
 * that means nothing by itself. Any other runs its command as soon as it is clear that nothing follows, or that what
 * follows are the coordinates for the tool that it starts.
 */
import { perform } from '#ui/commands';
import { isField } from '#ui/keys';
import { isMenuOpen } from '#ui/menu';
import { isModalOpen } from '#ui/modal';
import { currentView } from '#ui/views';
import { typeCommand } from '../ui/command-bar';
import { startsTool } from './keys';

const PAUSE_MS = 400;

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock']);
const WRITTEN = /^[\p{L}\d@.,-]$/u;
const IN_COORDINATES = /^[\d@.-]$/;

/** The key that may begin a word. */
let first: { event: KeyboardEvent; timer: number } | undefined;
let isPressingAgain = false;

function takeFirst(): KeyboardEvent | undefined {
  const event = first?.event;
  clearTimeout(first?.timer);
  first = undefined;
  return event;
}

/** False when the key means nothing by itself. */
function pressAgain({ key, code, keyCode, shiftKey }: KeyboardEvent): boolean {
  const again = new KeyboardEvent('keydown', { key, code, keyCode, shiftKey, bubbles: true, cancelable: true });
  isPressingAgain = true;
  const isUnused = (document.activeElement ?? document.body).dispatchEvent(again);
  isPressingAgain = false;
  return !isUnused;
}

function runAlone(): void {
  const event = takeFirst();
  if (event && !pressAgain(event)) typeCommand(event.key);
}

function write(event: KeyboardEvent): void {
  if (event.repeat) return;
  const before = takeFirst();
  if (before && startsTool(before) && IN_COORDINATES.test(event.key) && pressAgain(before)) typeCommand(event.key);
  else if (before) typeCommand(before.key + event.key);
  else first = { event, timer: window.setTimeout(runAlone, PAUSE_MS) };
}

function onKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (isPressingAgain || MODIFIERS.has(key) || currentView() !== 'dxf') return;
  if (isField(event.target) || isModalOpen() || isMenuOpen()) return;
  const isPlain = !(ctrlKey || metaKey || altKey);
  const isWritten = isPlain && WRITTEN.test(key);
  const endsWord = isPlain && first !== undefined && (key === 'Enter' || key === 'Backspace');
  if (!isWritten && !endsWord) {
    runAlone();
    return;
  }
  event.preventDefault();
  event.stopImmediatePropagation();
  if (isWritten) {
    write(event);
    return;
  }
  const word = takeFirst()?.key ?? '';
  if (key === 'Enter') void perform(['dxfCommandLine', word]);
}

/** Must listen before the shortcuts do. */
export function initTypedWords(): void {
  addEventListener('keydown', onKey, { capture: true });
  for (const type of ['pointerdown', 'wheel']) addEventListener(type, runAlone, { capture: true, passive: true });
}
