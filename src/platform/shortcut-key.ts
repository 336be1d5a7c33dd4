export type PressedKey = Pick<KeyboardEvent, 'key' | 'code' | 'keyCode' | 'getModifierState'>;

const PUNCTUATION_AT = new Map([
  ['BracketLeft', '['],
  ['BracketRight', ']'],
  ['Comma', ','],
  ['Period', '.'],
]);

const characterAt = (code: string): string | undefined =>
  PUNCTUATION_AT.get(code) ?? /^(?:Key|Digit)(.)$/.exec(code)?.[1];

/**
 * Hebrew, Arabic and Greek have punctuation on some letter keys; French and Dvorak have it there in earnest. The old
 * key code tells them apart, except for the Greek Q.
 */
const standsForLetter = ({ key, code, keyCode }: PressedKey): boolean =>
  /[A-Z]/.test(String.fromCharCode(keyCode)) || (code === 'KeyQ' && ';:'.includes(key));

/** The key's name in lower case. One that types no Latin letter goes by its place on the keyboard. */
export function shortcutKey(event: PressedKey): string {
  const { key, code } = event;
  const keepsName = /\p{Script=Latin}/u.test(key) || event.getModifierState('AltGraph');
  const goesByPlace = !keepsName && (/[^ -~]/.test(key) || standsForLetter(event));
  return ((goesByPlace && characterAt(code)) || key).toLowerCase();
}
