/** What the tabs of the settings page are made of: sections, their cards, and the rows of a card. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { perform } from '#ui/commands';
import { checkField, type Option, selectField, textField } from '#ui/controls';
import { type IconName, icon } from '#ui/icons/icon';

interface SectionHeader {
  icon?: IconName;
  title: string;
  description: string;
  /** Stands at the right of the header. */
  action?: TemplateResult;
}

interface RowText {
  label: string;
  description: string;
}

/**
 * `value` is what the control shows when the row is rendered. The row keeps no state of its own,
 * so a change leaves it through `onChange`.
 */
interface FieldRow<Value> extends RowText {
  id: string;
  value: Value;
  onChange(value: Value): unknown;
}

/**
 * `content` and `action` go straight into child positions of the template, so `content` may be one
 * template or an array of them, and an absent `action` renders empty.
 */
export const section = (header: SectionHeader, content: unknown): TemplateResult => html`
  <section class="stack">
    <header class="settings-section-header">
      <div class="grow">
        <h3 class="row">${header.icon ? icon(header.icon) : nothing}${header.title}</h3>
        <p class="muted">${header.description}</p>
      </div>
      ${header.action}
    </header>
    ${content}
  </section>
`;

export const card = (rows: readonly TemplateResult[]): TemplateResult =>
  html`<div class="card settings-card">${rows}</div>`;

export const row = ({ label, description }: RowText, control: unknown): TemplateResult => html`
  <div class="settings-row">
    <div class="settings-text"><b>${label}</b><small>${description}</small></div>
    ${control}
  </div>
`;

/** The row carries the wording, so its control is only named by it. */
const controlOf = <Row extends RowText>({ label, ...control }: Row) => ({ ...control, title: label });

/**
 * The field serves twice: `row` prints its label and description, while `controlOf` passes on
 * everything but the label, which becomes `title`.
 */
export const selectRow = <Value extends string | number>(
  field: FieldRow<Value> & { options: readonly Option<Value>[] },
): TemplateResult => row(field, selectField(controlOf(field)));

export const checkRow = (field: FieldRow<boolean>): TemplateResult => row(field, checkField(controlOf(field)));

export const textRow = (field: FieldRow<string> & { placeholder: string }): TemplateResult =>
  row(field, textField(controlOf(field)));

/**
 * Compares with `===`, so the text '150' does not find an option whose value is the number 150. A
 * value without an option gives the empty string.
 */
export const labelOf = <Value>(options: readonly Option<Value>[], value: Value): string =>
  options.find((option) => option.value === value)?.label ?? '';

interface ChoiceCard extends RowText {
  value: string;
  chosen: boolean;
  picture?: TemplateResult;
  choose(): unknown;
}

/**
 * `aria-pressed` is written out as the text true or false, so it is present on unchosen cards too.
 * `choose` is not called directly but handed to `perform` together with the label. A missing
 * `picture` renders empty.
 */
const choiceCard = (choice: ChoiceCard) => html`<button
  type="button"
  class="card row${choice.chosen ? ' on' : ''}"
  data-value=${choice.value}
  aria-pressed=${choice.chosen}
  @click=${() => perform(choice.choose, choice.label)}
>${choice.picture}<span class="settings-text"><b>${choice.label}</b><small>${choice.description}</small></span></button>`;

export const choiceGrid = (choices: readonly ChoiceCard[]): TemplateResult =>
  html`<div class="settings-choices">${choices.map(choiceCard)}</div>`;
