import { html, nothing, type TemplateResult } from 'lit-html';
import { perform } from '#ui/commands';
import { fieldValue, isMisread, isUnreadable } from '#ui/controls';
import { showUnlessTyping } from '#ui/show-unless-typing';
import { sameRecord } from '../../annotations/identity';
import type { Ann } from '../../annotations/types';
import { dropStep, type HistoryStep, historyOf } from '../../document/history';
import { currentDocument } from '../../document/state';
import { styleTarget } from '../../tools/styling';

interface StreamedField {
  id: string;
  type: 'number' | 'color';
  title: string;
  value(): string | number;
  min?: number;
  max?: number;
  /** What an emptied field stands for. Others keep their value until there is another. */
  whenEmpty?: string;
  /** `firstOfEdit` tells whether to take an undo step. */
  apply(text: string, firstOfEdit: boolean): void;
}

/** The edit under way. A picker or a spinner sends a stream of values, which are to be one undo step together. */
let edit:
  | { field: string; target: Ann | undefined; typed: string; step?: HistoryStep; applied?: string | number }
  | undefined;

function endEdit(): void {
  edit = undefined;
}

function change(field: StreamedField, text: string): void {
  const value = text || (field.whenEmpty ?? '');
  if (field.type === 'number' && !(Number(value) > 0)) return;
  const target = styleTarget();
  const goesOn = edit?.field === field.id && (edit.target === target || sameRecord(edit.target, target));
  if (goesOn && edit?.typed === text) return;
  if (field.type === 'number' && !goesOn && Number(value) === field.value()) return;
  const lastStep = historyOf().past.at(-1);
  edit = { field: field.id, target, typed: text, step: goesOn ? edit?.step : undefined };
  void perform(() => field.apply(value, !goesOn), field.title);
  edit.applied = field.value();
  if (!goesOn && historyOf().past.at(-1) !== lastStep) edit.step = historyOf().past.at(-1);
}

/** "5" on its way to "50" is held at the least value; the field must not be put right under the user's fingers. */
const shownText = (field: StreamedField): string =>
  edit?.field === field.id && edit.applied === field.value() ? edit.typed : String(field.value());

/** An input whose every change applies at once. */
export function streamedField(field: StreamedField): TemplateResult {
  const onInput = (event: Event): void => {
    if (!isMisread(event, String(field.value()), true)) change(field, fieldValue(event));
  };
  const onFinalValue = (event: Event): void => {
    const isRefused = isUnreadable(event);
    onInput(event);
    // It has given way to the value from before, so nothing has changed.
    if (isRefused && edit?.step) dropStep(currentDocument(), edit.step);
    void perform(endEdit);
  };
  return html`<input
    id=${field.id}
    type=${field.type}
    title=${field.title}
    aria-label=${field.title}
    min=${field.min ?? nothing}
    max=${field.max ?? nothing}
    .value=${showUnlessTyping(shownText(field))}
    @pointerdown=${endEdit}
    @input=${onInput}
    @change=${onFinalValue}
  />`;
}
