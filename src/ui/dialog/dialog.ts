import { html, nothing, type TemplateResult } from 'lit-html';
import { createQueue } from '#core/queue';
import { button } from '../controls';
import { inputPause, QUIET_MS } from '../held-input';
import { type Modal, openModal } from '../modal';
import type { DialogField, DialogResult, NumberField, SelectField, TextAreaField, TextField } from './fields';
import { makePad, type SignaturePad } from './signature-pad';
import { symbolBar } from './symbol-bar';
import './dialog.css';

type TextInput = HTMLInputElement | HTMLTextAreaElement;

/** What one open dialog knows beyond its fields. */
interface Session {
  pads: Map<string, SignaturePad>;
  modified: Set<string>;
  symbolTarget(): TextInput | undefined;
}

const inTurn = createQueue();

function selectView({ id, options, value }: SelectField): TemplateResult {
  const pairs = options.map((option) => (typeof option === 'object' ? option : { label: option, value: option }));
  return html`<select name=${id}>
    ${pairs.map((pair) => html`<option value=${pair.value} ?selected=${String(pair.value) === String(value)}>${pair.label}</option>`)}
  </select>`;
}

function inputView(field: TextField | TextAreaField | NumberField | SelectField): TemplateResult {
  switch (field.type) {
    case 'select':
      return selectView(field);
    case 'textarea':
      return html`<textarea name=${field.id} ?data-selected=${field.selected} rows=${field.rows ?? 4} placeholder=${field.placeholder ?? nothing} .value=${field.value ?? ''}></textarea>`;
    case 'number':
      return html`<input type="number" name=${field.id} min=${field.min ?? nothing} max=${field.max ?? nothing} step=${field.step ?? (field.whole ? 1 : 'any')} ?data-whole=${field.whole} ?required=${field.required} value=${field.value ?? ''} />`;
    default:
      return html`<input type=${field.type ?? 'text'} name=${field.id} autocomplete="off" placeholder=${field.placeholder ?? nothing} value=${field.value ?? ''} />`;
  }
}

function fieldView(field: DialogField, session: Session): unknown {
  switch (field.type) {
    case 'note':
      return html`<p class="dialog-note">${field.text}</p>`;
    case 'html':
      return field.content;
    case 'symbols':
      return symbolBar(session.symbolTarget);
    case 'checkbox':
      return html`<label class="field check" data-width=${field.width ?? nothing}><input type="checkbox" name=${field.id} ?checked=${field.value} /><span>${field.label}</span></label>`;
    case 'pad': {
      const pad = session.pads.get(field.id);
      return html`<div class="field stacked">
        <span>${field.label}</span>${pad?.canvas}
        <div>${button({ label: 'Clear', className: 'btn small', command: () => pad?.clear() })}</div>
      </div>`;
    }
    default:
      return html`<label class="field stacked" data-width=${field.width ?? nothing}><span>${field.label}</span>${inputView(field)}</label>`;
  }
}

function readAnswers(form: HTMLFormElement, fields: readonly DialogField[], session: Session): object {
  const entries = new FormData(form);
  const answers: Record<string, unknown> = {};
  const _modified: Record<string, boolean> = {};
  for (const field of fields) {
    if (!('id' in field)) continue;
    const text = String(entries.get(field.id) ?? '');
    if (field.type === 'pad') answers[field.id] = session.pads.get(field.id)?.answer();
    else if (field.type === 'checkbox') answers[field.id] = entries.has(field.id);
    else answers[field.id] = field.type === 'number' ? Number(text) : text;
    _modified[field.id] = session.modified.has(field.id);
  }
  return { ...answers, _modified };
}

/** Except for whole numbers a step only sets the spinner's stride; a number is refused for its bounds, or when it cannot be read for certain. */
function reportBadNumber(form: HTMLFormElement): boolean {
  const bad = [...form.querySelectorAll('input')].find(
    ({ validity, dataset }) =>
      validity.rangeUnderflow ||
      validity.rangeOverflow ||
      validity.badInput ||
      validity.customError ||
      validity.valueMissing ||
      (validity.stepMismatch && 'whole' in dataset),
  );
  bad?.reportValidity();
  return bad !== undefined;
}

/** Lists and long texts need the plain Enter themselves, or the browser gives it to them. */
function confirmByKey(event: KeyboardEvent): void {
  const { target, key, ctrlKey, metaKey, isComposing } = event;
  const isList = target instanceof HTMLSelectElement;
  const confirms = key === 'Enter' && !isComposing && (ctrlKey || metaKey || isList);
  if (!confirms || target instanceof HTMLButtonElement) return;
  // The key must neither open the list nor reach the drawing once the dialog has closed.
  event.preventDefault();
  event.stopPropagation();
  if (event.currentTarget instanceof HTMLFormElement) event.currentTarget.requestSubmit();
}

/** Symbols belong to the text that their bar stands under, not to a name asked for further down. */
function fieldAboveSymbols(frame: HTMLElement, fields: readonly DialogField[]): TextInput | undefined {
  const bar = fields.findIndex(({ type }) => type === 'symbols');
  const above = fields.slice(0, bar).flatMap((field) => ('id' in field ? [field.id] : []));
  const inputs = [...frame.querySelectorAll<TextInput>('textarea, input[type=text]')];
  return inputs.findLast(({ name }) => above.includes(name)) ?? inputs.at(-1);
}

/** Keeps what was meant for something else, and is still under way, from answering a question. */
function refuseOlderInput(frame: HTMLElement): void {
  let quietSince = Number.POSITIVE_INFINITY;
  requestAnimationFrame(() => setTimeout(() => (quietSince = performance.now())));
  const refuse = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  frame.addEventListener('click', (event) => event.timeStamp < quietSince && refuse(event), { capture: true });
  frame.addEventListener(
    'keydown',
    (event) => {
      const answers = event.key === 'Enter' || event.key === ' ';
      if (event.timeStamp - quietSince < (answers ? QUIET_MS : 0)) refuse(event);
      if (event.key.length === 1) quietSince = Math.max(quietSince, event.timeStamp);
    },
    { capture: true },
  );
}

function ask(
  title: string,
  fields: readonly DialogField[],
  okLabel: string,
  onCancelButton?: () => void,
  isGuarded = false,
): Promise<object | undefined> {
  return new Promise((resolve) => {
    const session: Session = {
      pads: new Map(fields.flatMap((field) => (field.type === 'pad' ? [[field.id, makePad()]] : []))),
      modified: new Set(),
      symbolTarget: () => fieldAboveSymbols(modal.element, fields),
    };
    const onSubmit = (event: SubmitEvent): void => {
      event.preventDefault();
      if (!(event.target instanceof HTMLFormElement) || reportBadNumber(event.target)) return;
      resolve(readAnswers(event.target, fields, session));
      modal.close();
    };
    const onEdit = ({ target }: Event): void => {
      if (target instanceof Element) session.modified.add(target.getAttribute('name') ?? '');
    };
    const cancel = (): void => {
      onCancelButton?.();
      modal.close();
    };
    const modal: Modal = openModal({
      id: 'dlg',
      title,
      width: 460,
      insistent: true,
      holdsEntry: () => session.modified.size > 0 || [...session.pads.values()].some((pad) => !pad.isBlank()),
      body: () => html`<form id="dlg-form" class="dialog-form" novalidate @submit=${onSubmit} @keydown=${confirmByKey} @input=${onEdit} @change=${onEdit}>
        ${fields.map((field) => fieldView(field, session))}
      </form>`,
      footer: () => html`
        ${button({ id: 'dC', label: 'Cancel', command: cancel })}
        <button id="dOk" class="btn primary" type="submit" form="dlg-form">${okLabel}</button>
      `,
      onClose: () => resolve(undefined),
    });
    if (isGuarded) refuseOlderInput(modal.element);
    const first = modal.element.querySelector<HTMLElement>(isGuarded ? '#dC' : '[name], [type=submit]');
    first?.focus();
    if (first instanceof HTMLInputElement) first.select();
    if (first instanceof HTMLTextAreaElement && 'selected' in first.dataset) first.select();
  });
}

/**
 * Asks the user to fill in a form; answers nothing when they cancel. Dialogs wait their turn.
 * `onCancelButton` tells a deliberate no from Escape or a click beside the dialog.
 */
export function dialog<const Fields extends readonly DialogField[]>(
  title: string,
  fields: Fields,
  okLabel?: string,
  onCancelButton?: () => void,
): Promise<DialogResult<Fields> | undefined>;
export function dialog(
  title: string,
  fields: readonly DialogField[],
  okLabel = 'OK',
  onCancelButton?: () => void,
): Promise<object | undefined> {
  return inTurn(() => ask(title, fields, okLabel, onCancelButton));
}

/** A yes-or-no question; true when the user presses `okLabel`. */
export async function confirmDialog(title: string, text: string, okLabel?: string): Promise<boolean> {
  return (await dialog(title, [{ type: 'note', text }], okLabel)) !== undefined;
}

/**
 * A yes-or-no question that no slip may answer with yes: the focus is on the answer that changes nothing, and keys that
 * go on from before it came up answer nothing.
 */
export const confirmGuarded = async (title: string, text: string, okLabel = 'OK'): Promise<boolean> =>
  (await inTurn(() => ask(title, [{ type: 'note', text }], okLabel, undefined, true))) !== undefined;

/** One that comes up by itself, as after a long load. It waits for a pause in the user's input. */
export async function confirmUnbidden(title: string, text: string, okLabel?: string): Promise<boolean> {
  await inputPause();
  return confirmGuarded(title, text, okLabel);
}
