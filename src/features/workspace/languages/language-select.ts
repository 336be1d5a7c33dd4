/*
 * Offers the languages as a native select with one optgroup per group, and passes the picked code
 * on to applyWorkspaceLanguage.
 */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { perform } from '#ui/commands';
import { fieldValue } from '#ui/controls';
import { applyWorkspaceLanguage, chosenLanguage } from './apply-language';
import { LANGUAGE_GROUPS, type Language } from './languages';

/**
 * live compares with the element's present state, so an option the user picked by hand is still
 * corrected when the chosen language differs.
 */
const option = ({ code, name }: Language) =>
  html`<option value=${code} .selected=${live(code === chosenLanguage())}>${name}</option>`;

function choose(event: Event): void {
  void perform(() => applyWorkspaceLanguage(fieldValue(event)), 'Changing the language');
}

export const languageSelect = (id: string): TemplateResult => html`
  <select id=${id} aria-label="Application Language" @change=${choose}>
    ${LANGUAGE_GROUPS.map(({ label, languages }) => html`<optgroup label=${label}>${languages.map(option)}</optgroup>`)}
  </select>
`;
