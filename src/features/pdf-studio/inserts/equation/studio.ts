/*
 * Runs the equation dialog: templates, symbol buttons, a formula field and a live preview, ending
 * in an image or plain text on the page. One Fields object, made at opening, is shared by the
 * views; the controls write into it and the views are built from it. equationOf turns it into the
 * Equation that the preview and both insert commands use, so they work from the same input. The
 * commands read it when they run, not when the footer is drawn.
 */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { parseDecimal } from '#core/numbers';
import { button, colorField, fieldValue, numeralField, selectField } from '#ui/controls';
import { insertAtCaret } from '#ui/dialog/symbol-bar';
import type { Modal } from '#ui/modal';
import { tabStrip } from '#ui/tabs';
import type { ImageAnn } from '../../annotations/types';
import { textFields } from '../../tools/state';
import { cancelOrConfirm, closeAnd, openInsertModal, previewStage } from '../insert-modal';
import { formulaDrawing } from './paint';
import { EQ_SYMBOL_TABS, EQUATION_PRESETS, type Palette } from './palettes';
import { type Equation, insertEquationAsText, MIN_FORMULA_SIZE, placeEquation } from './place';
import './studio.css';

const FORMULA_LABEL = String.raw`Equation Input (Supports LaTeX structures like \frac{a}{b}, \sqrt{x}, \sum_{i=1}^{n}, \int_{a}^{b}, x^{2}, V_{in} & Unicode):`;
const PREVIEW_CAPTION = 'Live 2D Mathematical Typesetting Preview (Cambria Math / Times Serif)';

interface Fields {
  formula: string;
  /** The formula of the template last chosen. */
  template: string;
  /**
   * Kept as typed, so that a half-written number is not rewritten in the field; equationOf parses
   * it.
   */
  sizeText: string;
  color: string;
  palette: Palette;
}

/**
 * Leaves out template and palette, so switching tabs does not count as a change when
 * openInsertModal compares the entry with its first state.
 */
const equationOf = ({ formula, sizeText, color }: Fields): Equation => ({
  formula,
  size: parseDecimal(sizeText),
  color,
});

function settingsView(fields: Fields): TemplateResult {
  // Choosing the empty option keeps the present formula, while a template replaces it.
  return html`<div class="equation-settings">
    ${selectField<string>({
      id: 'eq-preset-sel',
      label: 'Built-In Equation Templates',
      value: fields.template,
      options: [
        { value: '', label: `-- Choose an Equation Template (${EQUATION_PRESETS.length} Built-In) --` },
        ...EQUATION_PRESETS.map(({ name, formula }) => ({ value: formula, label: name })),
      ],
      onChange: (template) => Object.assign(fields, { template, formula: template || fields.formula }),
    })}
    ${numeralField({
      id: 'eq-size-in',
      label: 'Font Size (pt)',
      min: MIN_FORMULA_SIZE,
      max: 96,
      continuous: true,
      value: fields.sizeText,
      onChange: (sizeText) => Object.assign(fields, { sizeText }),
    })}
    ${colorField({
      id: 'eq-col-in',
      label: 'Colour',
      value: fields.color,
      onChange: (color) => Object.assign(fields, { color }),
    })}
  </div>`;
}

function paletteView(fields: Fields, modal: Modal): TemplateResult {
  const type = (text: string): void => {
    // Looked up at the click, because formulaView renders the textarea. The first one in the modal
    // is taken, so another placed above it would receive the symbols.
    const field = modal.element.querySelector('textarea');
    if (field) insertAtCaret(field, text);
  };
  const className = fields.palette.key === 'struct' ? 'btn equation-structure' : 'btn equation-symbol';
  return html`<div>
    ${tabStrip({
      id: 'eq-sym-tabs',
      tabs: EQ_SYMBOL_TABS.map(({ key, label }) => ({ key, label, data: { eqtab: key } })),
      active: fields.palette.key,
      onSelect: (chosen) => Object.assign(fields, { palette: EQ_SYMBOL_TABS.find(({ key }) => key === chosen) }),
    })}
    <div id="eq-sym-grid">
      ${fields.palette.entries.map(({ label, text }) => button({ label, className, command: () => type(text) }))}
    </div>
  </div>`;
}

function formulaView(fields: Fields, modal: Modal): TemplateResult {
  const onInput = (event: Event): void => {
    // Stored before the refresh, since the textarea and the preview are rendered from it.
    fields.formula = fieldValue(event);
    modal.refresh();
  };
  // live() compares with what the textarea really holds. Without it lit-html compares with the
  // value it last set, and would skip setting that same value again after the user had typed over
  // it.
  return html`<label class="field stacked">
    <span>${FORMULA_LABEL}</span>
    <textarea id="eq-tex-input" rows="2" spellcheck="false" autofocus .value=${live(fields.formula)} @input=${onInput}></textarea>
  </label>`;
}

function previewView(fields: Fields): TemplateResult {
  const { formula, size, color } = equationOf(fields);
  // An empty field previews as x = 0, so that the stage is not blank.
  return previewStage('eq-preview-stage', PREVIEW_CAPTION, formulaDrawing(formula || 'x = 0', size, color));
}

function footerView(fields: Fields, modal: Modal, existing?: ImageAnn | null): TemplateResult {
  // The text command is not given existing: an equation being edited stays on the page as it is,
  // and the text is inserted in addition.
  return html`
    ${button({
      id: 'eq-insert-text-btn',
      label: 'Insert as Plain Unicode Text',
      title: 'Insert as plain Unicode math text into active text box',
      command: closeAnd(modal, () => insertEquationAsText(equationOf(fields))),
    })}
    <span class="grow"></span>
    ${cancelOrConfirm(modal, {
      cancelId: 'eq-cancel-btn',
      id: 'eq-insert-2d-btn',
      label: existing ? '✓ Update 2D Equation on Page' : '✓ Place 2D Equation on PDF Page',
      work: () => placeEquation(equationOf(fields), existing),
    })}
  `;
}

export function openEquationStudio(existing?: ImageAnn | null): void {
  // An image without an equation opens with the first preset, and one without a size takes that of
  // the text tool.
  const fields: Fields = {
    formula: existing?.equation || EQUATION_PRESETS[0].formula,
    template: '',
    sizeText: String(existing?.eqSize || textFields.size),
    color: existing?.color || textFields.color,
    palette: EQ_SYMBOL_TABS[0],
  };
  openInsertModal({
    id: 'qv-equation-modal',
    icon: 'equation',
    badge: 'EQUATION EDITOR',
    title: 'Insert / Edit Mathematical Equation & Engineering Formula',
    closeId: 'eq-close-top',
    width: 820,
    // Called at opening for a snapshot and again later to tell whether anything was composed
    // since.
    entry: () => equationOf(fields),
    body: (modal) => [
      settingsView(fields),
      paletteView(fields, modal),
      formulaView(fields, modal),
      previewView(fields),
    ],
    footer: (modal) => footerView(fields, modal, existing),
  });
}
