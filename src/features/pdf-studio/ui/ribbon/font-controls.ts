/*
 * Builds the ribbon's two rows of text controls, one for family and size, the other for format,
 * alignment and colours. Every render reads the current values from textFields and styleFields,
 * and every change goes out through the functions in the styling module, so the controls keep no
 * state of their own. They show a new value only once the ribbon is rendered again.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { perform } from '#ui/commands';
import { type ButtonOptions, button, checkField, fieldValue } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import type { TextAlign } from '../../annotations/types';
import { FONT_GROUPS, type FontChoice } from '../../fonts/choices';
import { customFamilies } from '../../fonts/custom-fonts';
import { styleFields, textFields } from '../../tools/state';
import {
  applyFillColour,
  applyFontSizeValue,
  applyTextStyle,
  FONT_SIZE_RANGE,
  stepFontSize,
  stepIf,
} from '../../tools/styling';
import { streamedField } from './streamed-field';

const FONT_SIZES = [6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 32, 36, 48, 60, 72, 96];

/**
 * The options are spread last, so a className given by a caller replaces the default classes and
 * does not add to them.
 */
export const fontButton = (options: ButtonOptions) => button({ className: 'btn quiet small', ...options });

function familyList(): TemplateResult {
  const custom = customFamilies().map((value) => ({ value, label: `${value} (Custom)` }));
  // A choice by the user changes the selection in the browser without lit knowing. live compares
  // with the element itself and not with the last rendered value, so the list follows textFields
  // again after such a choice.
  const option = ({ value, label }: FontChoice) =>
    html`<option value=${value} .selected=${live(value === textFields.fam)}>${label}</option>`;
  const choose = (event: Event) => perform(() => applyTextStyle({ fam: fieldValue(event) }, 'Change font family'));
  return html`<select id="eFontFam" title="Font Family" aria-label="Font Family" @change=${choose}>
    ${FONT_GROUPS.map(({ label, choices }) => html`<optgroup label=${label}>${choices.map(option)}</optgroup>`)}
    <optgroup id="eCustomFontGroup" label="Custom Loaded Fonts" ?hidden=${custom.length === 0}>${custom.map(option)}</optgroup>
  </select>`;
}

/**
 * A size outside the presets gets an option of its own at the end, marked data-custom. At size 13,
 * for example, no preset matches, so "13 pt" is added and selected; without it the list could not
 * show the current size. The hidden number field carries the same value and shares the change
 * handler, so setting it and firing change works like a choice from the list.
 */
function sizeList(): TemplateResult {
  const { size } = textFields;
  const option = (value: number, custom?: '1') =>
    html`<option value=${value} data-custom=${custom ?? nothing} .selected=${live(value === size)}>${value} pt</option>`;
  const choose = (event: Event) => perform(() => applyFontSizeValue(Number(fieldValue(event))));
  return html`<select id="eFontSizePreset" title="Font Size Presets (pt)" aria-label="Font Size" @change=${choose}>
      ${FONT_SIZES.map((value) => option(value))}${FONT_SIZES.includes(size) ? nothing : option(size, '1')}
    </select>
    <input id="eFontSize" type="number" hidden min=${FONT_SIZE_RANGE.min} max=${FONT_SIZE_RANGE.max}
      .value=${live(String(size))} @change=${choose} />`;
}

export const fontRow = () => html`
  ${familyList()}${sizeList()}
  ${fontButton({ id: 'eFontDec', label: 'A−', title: 'Decrease Font Size (A−)', command: () => stepFontSize(-1) })}
  ${fontButton({ id: 'eFontInc', label: 'A+', title: 'Increase Font Size (A+)', command: () => stepFontSize(1) })}
  ${fontButton({ id: 'eLoadFontBtn', label: '+Font', title: 'Load a Font File (TTF, OTF, WOFF)', command: 'eLoadFont' })}
`;

const flagButton = (id: string, flag: 'bold' | 'italic' | 'underline' | 'strike', title: string) =>
  fontButton({
    id,
    title,
    icon: flag,
    lit: textFields[flag],
    // The flag is read again at the click and not taken from the render, so the button reverses
    // the state of that moment.
    command: () => applyTextStyle({ [flag]: !textFields[flag] }, 'Change text formatting'),
  });

const alignButton = (id: string, align: TextAlign, icon: IconName, title: string) =>
  fontButton({
    id,
    title,
    icon,
    lit: textFields.align === align,
    // Sets the alignment and does not toggle it: pressing the lit button asks for the same
    // alignment again.
    command: () => applyTextStyle({ align }, 'Change text alignment'),
  });

/**
 * The colour fields take their value as a function, whereas the checkbox gets the value of this
 * render. A text colour change passes its first flag through stepIf along with the label. Ticking
 * the box also sends styleFields.bgColor, the colour that the Box Colour field shows, so the box
 * and that field agree from the start.
 */
export const textFormatRow = () => html`
  ${flagButton('eBold', 'bold', 'Bold')}
  ${flagButton('eItalic', 'italic', 'Italic')}
  ${flagButton('eUnderline', 'underline', 'Underline')}
  ${flagButton('eStrike', 'strike', 'Strikethrough')}
  ${alignButton('eAlignL', 'left', 'alignLeft', 'Align Left')}
  ${alignButton('eAlignC', 'center', 'alignCenter', 'Centre')}
  ${alignButton('eAlignR', 'right', 'alignRight', 'Align Right')}
  ${alignButton('eAlignJ', 'justify', 'alignJustify', 'Justify')}
  ${streamedField({
    id: 'eTextColor',
    type: 'color',
    title: 'Text Colour',
    value: () => textFields.color,
    apply: (color, first) => applyTextStyle({ color }, stepIf(first, 'Change font colour')),
  })}
  ${checkField({
    id: 'eTextBg',
    label: t('Box'),
    title: 'Draw a Box Behind the Text',
    value: textFields.bgBox,
    onChange: (bgBox) => applyTextStyle({ bgBox, bgColor: styleFields.bgColor }, 'Toggle text box background'),
  })}
  ${streamedField({
    id: 'eBgColor',
    type: 'color',
    title: 'Box Colour',
    value: () => styleFields.bgColor,
    apply: applyFillColour,
  })}
`;
