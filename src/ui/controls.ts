/** The form controls of ribbons, panels and dialogs. Each shows the value it is given and reports a new one. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type CommandRef, perform } from './commands';
import { type DataAttributes, dataset } from './dataset';
import { valueBeforeEdit } from './decimal-comma';
import { type IconName, icon } from './icons/icon';
import { showUnlessTyping } from './show-unless-typing';
import { showToast } from './toast';

interface Control {
  id?: string;
  label?: string;
  labelId?: string;
  /** The tooltip, and the accessible name of a control without a label. */
  title?: string;
  disabled?: boolean;
  data?: DataAttributes;
}

export interface ButtonOptions extends Control {
  icon?: IconName;
  labelId?: string;
  command: CommandRef | (() => unknown);
  /** Given only for toggles and choices: whether it is on. */
  lit?: boolean;
  /** Replaces "btn": "btn primary", "btn danger", "btn quiet", "btn small", "chip". */
  className?: string;
  /** The label may wrap, but never onto a third line. */
  twoLines?: boolean;
}

interface Field<Value> extends Control {
  value: Value;
  onChange(value: Value): unknown;
}

interface Range {
  min?: number;
  max?: number;
  step?: number | 'any';
}

export interface Option<Value> {
  value: Value;
  label: string;
}

/** The text of the field that an event came from. */
export function fieldValue({ target }: Event): string {
  const isField =
    target instanceof HTMLInputElement || target instanceof HTMLSelectElement || target instanceof HTMLTextAreaElement;
  return isField ? target.value : '';
}

export const fieldChecked = ({ target }: Event): boolean => target instanceof HTMLInputElement && target.checked;

const nameOf = ({ label, title }: Control) => (label ? nothing : (title ?? nothing));

const report = <Value>(field: Field<Value>, value: Value) =>
  perform(() => field.onChange(value), field.label ?? field.title);

const labelled = (control: Control, input: TemplateResult) =>
  html`<label class="field" title=${control.title ?? nothing}>${control.label ? html`<span id=${control.labelId ?? nothing}>${control.label}</span>` : nothing}${input}</label>`;

/** Leaves a label one place to break: the space nearest its middle, or failing that the hyphen. */
function halves(label: string): unknown {
  const isSpaced = label.includes(' ');
  const offCentre = (index: number): number => Math.abs(index - label.length / 2);
  const cuts = Array.from(label.matchAll(isSpaced ? / /g : /-/g), ({ index }) => index + 1);
  const [cut] = cuts.sort((a, b) => offCentre(a) - offCentre(b));
  if (cut === undefined) return label;
  const [first, second] = [label.slice(0, cut).trimEnd(), label.slice(cut)];
  return html`<span class="nowrap">${first}</span>${isSpaced ? ' ' : html`<wbr />`}<span class="nowrap">${second}</span>`;
}

export function button(options: ButtonOptions): TemplateResult {
  const { id, label, title, lit, className = 'btn' } = options;
  return html`<button
    type="button"
    id=${id ?? nothing}
    class="${className}${lit ? ' on' : ''}${label ? '' : ' icon-only'}"
    title=${title ?? nothing}
    aria-label=${nameOf(options)}
    aria-pressed=${lit ?? nothing}
    ?disabled=${options.disabled}
    ${dataset(options.data)}
    @click=${() => perform(options.command, label ?? title)}
  >${options.icon ? icon(options.icon) : nothing}${label ? html`<span id=${options.labelId ?? nothing}>${options.twoLines ? halves(label) : label}</span>` : nothing}</button>`;
}

export function selectField<Value extends string | number>(
  field: Field<Value> & { options: readonly Option<Value>[] },
): TemplateResult {
  const choose = (event: Event): void => {
    const chosen = field.options.find((option) => String(option.value) === fieldValue(event));
    if (chosen) void report(field, chosen.value);
  };
  const options = field.options.map(
    ({ value, label }) => html`<option value=${value} .selected=${live(value === field.value)}>${label}</option>`,
  );
  return labelled(
    field,
    html`<select id=${field.id ?? nothing} aria-label=${nameOf(field)} ?disabled=${field.disabled} ${dataset(field.data)} @change=${choose}>${options}</select>`,
  );
}

export function checkField(field: Field<boolean>): TemplateResult {
  return html`<label class="field check" title=${field.title ?? nothing}><input
    type="checkbox"
    id=${field.id ?? nothing}
    aria-label=${nameOf(field)}
    .checked=${live(field.value)}
    ?disabled=${field.disabled}
    ${dataset(field.data)}
    @change=${(event: Event) => report(field, fieldChecked(event))}
  />${field.label ? html`<span>${field.label}</span>` : nothing}</label>`;
}

interface InputOptions extends Control, Range {
  placeholder?: string;
  /** Refuses fractions. */
  whole?: boolean;
  /** Reports while the user drags or types, not only when they are done. */
  continuous?: boolean;
  /** Ends a run of continuous reports. It may come more than once, and without any. */
  onDone?(): unknown;
}

export const isUnreadable = ({ target }: Event): boolean =>
  target instanceof HTMLInputElement &&
  (target.validity.customError ||
    target.validity.badInput ||
    (target.validity.stepMismatch && 'whole' in target.dataset));

/**
 * Whether an entry is not to be taken: in a number field "1/2" stands as 12. When it is finished, the field says so and
 * shows its value again. One that acts while the user types has taken the 1 by then, so it has its former value to take.
 */
export function isMisread(event: Event, shown: string, isContinuous = false): boolean {
  const { target, type } = event;
  if (!(target instanceof HTMLInputElement && isUnreadable(event))) return false;
  if (type !== 'change') return target.validity.customError;
  showToast(target.validationMessage);
  target.setCustomValidity('');
  target.value = (isContinuous && valueBeforeEdit(target)) || shown;
  return target.value === shown;
}

function input(type: string, options: InputOptions, shown: string, onText: (text: string) => unknown): TemplateResult {
  const listener = (event: Event) => isMisread(event, shown) || onText(fieldValue(event));
  const onChange = (event: Event): void => {
    const isTaken = !isMisread(event, shown, options.continuous);
    // A drag ends with a change event that repeats the last input.
    const isRepeated = options.continuous && fieldValue(event) === shown;
    if (isTaken && !isRepeated) onText(fieldValue(event));
    options.onDone?.();
  };
  return html`<input
    type=${type}
    id=${options.id ?? nothing}
    aria-label=${nameOf(options)}
    min=${options.min ?? nothing}
    max=${options.max ?? nothing}
    step=${options.whole ? 1 : (options.step ?? nothing)}
    ?data-whole=${options.whole}
    placeholder=${options.placeholder ?? nothing}
    .value=${showUnlessTyping(shown)}
    ?disabled=${options.disabled}
    ${dataset(options.data)}
    @input=${options.continuous ? listener : nothing}
    @change=${onChange}
    @blur=${options.onDone ?? nothing}
  />`;
}

export const textField = (field: Field<string> & InputOptions): TemplateResult =>
  labelled(
    field,
    input('text', field, field.value, (text) => report(field, text)),
  );

/** An emptied or unreadable field reports nothing and goes back to its value. */
export const numberField = (field: Field<number> & InputOptions): TemplateResult =>
  labelled(
    field,
    input('number', { step: 'any', ...field }, String(field.value), (text) =>
      perform(() => text !== '' && field.onChange(Number(text)), field.label),
    ),
  );

/** A number field for a caller that formats and reads the number itself. An unreadable entry is an empty text. */
export const numeralField = (field: Field<string> & InputOptions): TemplateResult =>
  labelled(
    field,
    input('number', field, field.value, (text) => report(field, text)),
  );

export const colorField = (field: Field<string> & InputOptions): TemplateResult =>
  labelled(
    field,
    input('color', { continuous: true, ...field }, field.value, (text) => report(field, text)),
  );

export function sliderField(
  field: Field<number> & InputOptions & { readout?: string; readoutId?: string },
): TemplateResult {
  const slider = input('range', { continuous: true, ...field }, String(field.value), (text) =>
    report(field, Number(text)),
  );
  return labelled(
    field,
    html`${slider}<output id=${field.readoutId ?? nothing}>${field.readout ?? field.value}</output>`,
  );
}
