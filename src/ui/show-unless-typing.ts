import { noChange } from 'lit-html';
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js';

class ShowUnlessTyping extends Directive {
  private shown?: string;
  private typing = false;

  render(value: string): unknown {
    return value;
  }

  override update({ element }: PropertyPart, [value]: [string]): unknown {
    if (!(element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)) return value;
    if (this.shown === undefined) this.watch(element);
    const keepsTyping = this.typing && value === this.shown;
    this.shown = value;
    if (!keepsTyping && element.value !== value) element.value = value;
    return noChange;
  }

  private watch(field: HTMLElement): void {
    // Capturing, so that the flag is right before the field's own listener causes a render.
    for (const type of ['input', 'change', 'blur']) {
      field.addEventListener(
        type,
        () => {
          this.typing = type === 'input';
        },
        { capture: true },
      );
    }
  }
}

/**
 * Binds a field's `.value` to state. A refused or clamped entry is put right by the next render,
 * but a render for some other reason does not take away what the user is still typing.
 */
export const showUnlessTyping = directive(ShowUnlessTyping);
