/** "12,5" or "-0,75", but not "1,234.5" or "1,234,567". */
const WITH_COMMA = /^[^.,]*,[^.,]*$/;

/**
 * The browser drops a comma from a number field unless its own language has decimal commas, and "12,5" would then read
 * as 125. So every number field takes it for the point it stands for.
 */
export function initDecimalComma(): void {
  document.addEventListener('beforeinput', (event) => {
    const { target, data } = event;
    if (!(target instanceof HTMLInputElement && target.type === 'number' && data && WITH_COMMA.test(data))) return;
    event.preventDefault();
    // The only way to type into a number field as the user does, at the caret and with undo.
    document.execCommand('insertText', false, data.replace(',', '.'));
  });
}
