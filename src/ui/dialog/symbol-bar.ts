/*
 * Offers a row of buttons that each type one symbol into a text field. The field is asked for at
 * the click, not when the bar is rendered, so one bar can serve whichever field is then current;
 * without a field the click does nothing.
 */
import { html, type TemplateResult } from 'lit-html';
import { button } from '../controls';

const ENG_SYMBOLS = ['Ω', 'µ', '±', '⌀', '°', 'Δ', '≤', '≥', '×', '÷', '✓', '✗', '©', '®', '™', '→'] as const;

type TextInput = HTMLInputElement | HTMLTextAreaElement;

/** Types `text` at the caret of a field, as the user would have. */
export function insertAtCaret(field: TextInput, text: string): void {
  const end = field.value.length;
  field.setRangeText(text, field.selectionStart ?? end, field.selectionEnd ?? end, 'end');
  field.focus();
  // Setting the text from code raises no input event, so listeners would miss the change without
  // this one.
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

export function symbolBar(target: () => TextInput | undefined): TemplateResult {
  const insert = (symbol: string): void => {
    const field = target();
    if (field) insertAtCaret(field, symbol);
  };
  return html`<div class="symbol-bar">
    <span class="muted">Insert Symbol:</span>
    ${ENG_SYMBOLS.map((symbol) => button({ label: symbol, className: 'btn small', command: () => insert(symbol) }))}
  </div>`;
}
