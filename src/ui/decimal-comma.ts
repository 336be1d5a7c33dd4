import { parseDecimal } from '#core/numbers';

/** A number whose thousands are grouped: "1.234,5", "1,234.5", "1,234,567". */
const GROUPED = /^(\D*[1-9]\d{0,2}([.,])\d{3}(?:\2\d{3})*)([.,]\d.*)$/;
/** Thousands, or a number with three decimals. Thousands never begin with a zero. */
const AMBIGUOUS = /^\D*[1-9]\d{0,2},\d{3}$/;
/** It counts once a digit follows. */
const SECOND_MARK_AT_END = /(?<=[.,].*)[.,]$/;

/** The browser reads full-width digits, as in East Asian texts, but drops their marks, and a dash that stands for a minus. */
const inAscii = (text: string): string =>
  text
    .replace(/[\uff01-\uff5e]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/[\u2010-\u2015\u2212]/g, '-');

/** The text as a number field reads it. A lone comma is a decimal one. */
function inPlainNotation(text: string): string {
  const written = text.replace(SECOND_MARK_AT_END, '');
  const [, thousands = '', mark = '', rest = written] = GROUPED.exec(written) ?? [];
  return (thousands + rest).replaceAll(mark, '').replace(',', '.');
}

/** Signs that the browser drops, between digits that then run together: "1/2" would read as 12. */
const NO_NUMBER = /\d\s*[^\d\s.,'’eE+-]+.*\d/;
/** Blanks and apostrophes mark thousands. Elsewhere they part two numbers, as in 5' 6". */
const TWO_NUMBERS = /\d(?![\s'’]\d{3}(?!\d))[\s'’]+\d/;

/** Marks that group no thousands would be dropped too: "12,5,3" would read as 12.53. */
const SEVERAL_MARKS = /\d[.,]+\d+[.,]+\d/;
const THOUSANDS = /^\D*[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*(?:(?!\1)[.,]\d*)?(?![.,]*\d)/;

/** The browser drops these. */
const LATER_MARKS = /(?<=\..*)[.,]/g;

/** What is left of a typed text in a number field. */
const asHeld = (text: string): number =>
  Number(inPlainNotation(text.replace(/[^\d.,eE+-]/g, '')).replace(LATER_MARKS, ''));

function faultOf(typed: string): string {
  const isScattered = SEVERAL_MARKS.test(typed) && !THOUSANDS.test(typed);
  if (isScattered || NO_NUMBER.test(typed) || TWO_NUMBERS.test(typed)) return `${typed} is not a number.`;
  const readings = [typed.replace(',', ''), typed.replace(',', '.')];
  return AMBIGUOUS.test(typed) ? `${typed} can be read in two ways: write ${readings.join(' or ')}.` : '';
}

/** The number that an entry elsewhere begins with, read as in a number field. It has a fault when it is not certain. */
export function readEntry(text: string): { value: number | undefined; fault: string } {
  const typed = inAscii(text);
  return { value: parseDecimal(inPlainNotation(typed)), fault: faultOf(typed) };
}

/** What a field held before the edit under way. */
const heldBefore = new WeakMap<EventTarget, string>();

export const valueBeforeEdit = (field: HTMLInputElement): string | undefined => heldBefore.get(field);

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number';

/**
 * The browser drops a comma from a number field unless its own language has decimal commas, and "12,5" would then read
 * as 125. It drops a second point too, and "1,234.5" would read as 1.2345. So what is entered is put into its notation.
 */
export function initDecimalComma(): void {
  /** What was typed in a row, as it was typed, with the caret at its end. */
  let typed = '';
  const forget = (): void => {
    typed = '';
  };
  /** The field shows how it reads a number, but a dialog may be confirmed without a look: it refuses the field then. */
  const judge = (field: HTMLInputElement): void => {
    field.setCustomValidity(asHeld(typed) === field.valueAsNumber ? faultOf(typed) : '');
  };
  document.addEventListener('input', ({ target }) => isNumberField(target) && judge(target), { capture: true });
  document.addEventListener('pointerdown', forget, { capture: true });
  document.addEventListener('keydown', ({ key }) => /^(Arrow|Home)/.test(key) && forget(), { capture: true });
  // After the field's own listener.
  document.addEventListener('change', ({ target }) => target && heldBefore.delete(target));
  document.addEventListener('focusin', ({ target }) => target && heldBefore.delete(target));
  /** Whether the next letters go on with what was typed. */
  const goesOn = (field: HTMLInputElement): boolean =>
    typed !== '' && getSelection()?.toString() === '' && Object.is(asHeld(typed), field.valueAsNumber);
  // The browser would step the number in a field that has the focus, though the user only means to scroll.
  const refuseStep = (event: Event): void => {
    if (isNumberField(event.target) && event.target === document.activeElement) event.preventDefault();
  };
  document.addEventListener('wheel', refuseStep, { passive: false });
  document.addEventListener('beforeinput', (event) => {
    const { target, data } = event;
    if (!isNumberField(target)) return;
    if (!heldBefore.has(target)) heldBefore.set(target, target.value);
    if (!data || event.isComposing) return;
    const isAll = goesOn(target);
    const entry = isAll ? typed + data : data;
    // Before the field reports its new value, so that it is judged first.
    typed = inAscii(entry);
    const plain = inPlainNotation(typed);
    if (plain !== entry) {
      event.preventDefault();
      if (isAll) target.select();
      // The only way to type into a number field as the user does, at the caret and with undo.
      document.execCommand('insertText', false, plain);
    }
  });
  /** What an input method composes cannot be changed before it is done. Nothing when it goes between other digits. */
  let composedOnto: string | undefined;
  document.addEventListener('compositionstart', ({ target }) => {
    if (!isNumberField(target)) return;
    const isReplaced = getSelection()?.toString() === target.value && !target.validity.badInput;
    composedOnto = isReplaced ? '' : goesOn(target) ? typed : undefined;
    forget();
  });
  document.addEventListener('compositionend', ({ target, data }) => {
    if (!isNumberField(target) || !data) return;
    if (composedOnto !== undefined) {
      typed = inAscii(composedOnto + data);
      target.select();
      document.execCommand('insertText', false, inPlainNotation(typed));
    } else if (/[^\d.]/.test(inAscii(data))) {
      target.setCustomValidity(`${data} is not a number.`);
    }
  });
}
