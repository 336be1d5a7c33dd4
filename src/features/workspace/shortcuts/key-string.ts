/** The normalised key string, such as "ctrl+shift+s", and the two ways it is shown. */
import { type KeyPress, keyOf } from '#ui/keys';

const MODIFIER_KEYS = new Set(['Control', 'Shift', 'Alt', 'AltGraph', 'Meta']);

const CAP_TEXTS = new Map([
  ['pageup', 'PgUp'],
  ['pagedown', 'PgDn'],
  ['escape', 'Esc'],
  ['delete', 'Del'],
]);

const PRETTY_TEXTS = new Map([
  ...CAP_TEXTS,
  ['ctrl', 'Ctrl'],
  ['shift', 'Shift'],
  ['alt', 'Alt'],
  ['left', 'Left ←'],
  ['right', 'Right →'],
  ['up', 'Up ↑'],
  ['down', 'Down ↓'],
  ['space', 'Space'],
  ['backspace', 'Bksp'],
  ['home', 'Home'],
  ['end', 'End'],
]);

export const isModifierKey = ({ key }: KeyPress): boolean => MODIFIER_KEYS.has(key);

/** Empty for a modifier pressed alone. */
export const eventToKeyStr = (event: KeyPress): string => (!event.key || isModifierKey(event) ? '' : keyOf(event));

export const normalizeKeyStr = (text: string): string =>
  text
    .toLowerCase()
    .replace(/arrow(left|right|up|down)/g, '$1')
    .replace(/\bpgup\b/g, 'pageup')
    .replace(/\bpgdn\b/g, 'pagedown')
    .replace(/\besc\b/g, 'escape')
    .replace(/\s+/g, '');

const spell = (key: string, textOf: (part: string) => string): string => key.split('+').map(textOf).join('+');

/** As the editor and its notices show the key in force: "Alt+Left ←". */
export const formatPretty = (key: string): string =>
  key ? spell(key, (part) => PRETTY_TEXTS.get(part) ?? part.toUpperCase()) : 'Unbound';

/** As printed on a key cap or beside a menu item: "Alt+Left". */
export const formatKeyCap = (key: string): string =>
  spell(key, (part) => CAP_TEXTS.get(part) ?? part.charAt(0).toUpperCase() + part.slice(1));
