import { html, type TemplateResult } from 'lit-html';
import { type ButtonOptions, button } from '#ui/controls';

/** A button that does the opposite, or acts on the other axis, when Shift is held. */
export function shiftableButton(
  options: Omit<ButtonOptions, 'command'>,
  run: (shifted: boolean) => unknown,
): TemplateResult {
  let shifted = false;
  const noteShift = {
    capture: true,
    handleEvent(event: MouseEvent): void {
      shifted = event.shiftKey;
    },
  };
  return html`<span class="row" @click=${noteShift}>${button({ ...options, command: () => run(shifted) })}</span>`;
}
