/** The ribbon's paragraph controls and its gallery of text styles. */
import { html, type TemplateResult } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { cssFam } from '#platform/fonts/catalog';
import { perform } from '#ui/commands';
import { selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import type { RibbonGroup } from '#ui/ribbon';
import { isDockShown } from '../../tools/dock';
import { textFields } from '../../tools/state';
import { activeRibbonTab } from '../../ui/ribbon/active-tab';
import { fontButton } from '../../ui/ribbon/font-controls';
import {
  applyLineSpacing,
  applyTextStylePreset,
  changeCase,
  clearFormatting,
  lastAppliedPreset,
  togglePdfTextListFormat,
  transformActiveOrSelectedText,
} from './actions';
import { type PresetStyle, TEXT_STYLE_PRESETS } from './presets';
import { indent, outdent, subscript, superscript, type Transform, toggleChecklist } from './transforms';
import './style-cards.css';

/**
 * The label is made from the text and not from the number, since Number('1.0') would print as "1".
 */
const LINE_SPACINGS = ['1.0', '1.15', '1.22', '1.5', '2.0'].map((text) => ({ value: Number(text), label: `${text}×` }));

const control = (id: string, icon: IconName, title: string, command: () => unknown) =>
  fontButton({ id, icon, title, command });

/**
 * Gives back a command, so nothing is changed until the button is pressed. `whole` is left out: in
 * the editor a selected part is changed alone. With no text to change, the press does nothing and
 * shows no message.
 */
const transforming = (transform: Transform, label: string) => () => transformActiveOrSelectedText(transform, label);

/**
 * Bullets and numbers have a command of their own, as they take in the whole text and tell the
 * user when there is none. The checklist goes the way of the other transforms, so it can mark just
 * the selected lines, and it brings its own sample item for an empty text. The line height is read
 * anew at each call, so the field shows the current one when the row is drawn again.
 */
export const paragraphRow = (): TemplateResult => html`
  ${control('eSubscript', 'subscript', 'Subscript (X₂)', transforming(subscript, 'Subscript text'))}
  ${control('eSuperscript', 'superscript', 'Superscript (X²)', transforming(superscript, 'Superscript text'))}
  ${control('eChangeCase', 'changeCase', 'Change Text Case: UPPERCASE / lowercase / Title Case / Sentence case', changeCase)}
  ${control('eClearFmt', 'clearFormat', 'Clear All Text Formatting (Reset to Normal 12pt)', clearFormatting)}
  ${control('eListUl', 'list', 'Bulleted List (•)', () => togglePdfTextListFormat('ul'))}
  ${control('eListOl', 'listOrdered', 'Numbered List (1.)', () => togglePdfTextListFormat('ol'))}
  ${control('eListCheck', 'listCheck', 'Checklist Items (☑)', transforming(toggleChecklist, 'Toggle checklist'))}
  ${control('eOutdent', 'outdent', 'Decrease Indent', transforming(outdent, 'Decrease indent'))}
  ${control('eIndent', 'indent', 'Increase Indent', transforming(indent, 'Increase indent'))}
  ${selectField({
    id: 'eLineSpacing',
    title: 'Line Spacing (1.0 - 2.0)',
    value: textFields.lineHeight,
    options: LINE_SPACINGS,
    onChange: applyLineSpacing,
  })}
`;

/** The cards are too small for the sizes themselves, so a sample only hints at its size. */
const sampleLook = ({ fam, size, bold, italic, color, bgBox, bgColor }: PresetStyle) =>
  styleMap({
    color,
    background: bgBox ? bgColor : undefined,
    fontFamily: cssFam(fam),
    fontSize: `${8 + size / 4}px`,
    fontStyle: italic ? 'italic' : undefined,
    fontWeight: bold ? 'bold' : undefined,
  });

/**
 * The cards come in the order of the preset map, and the map's key is what a click applies. Which
 * card is on is read while drawing, so a new choice shows at the next drawing. A sample of size 12
 * is drawn at 8 + 12 / 4 = 11px and one of 26 at 14.5px; it is hidden from screen readers, which
 * leaves them the name.
 */
const styleCards = () =>
  [...TEXT_STYLE_PRESETS].map(
    ([key, { name, title, sample, style }]) => html`<button
      type="button"
      class="btn quiet style-card${key === lastAppliedPreset() ? ' on' : ''}"
      data-wstyle=${key}
      title=${title}
      aria-pressed=${key === lastAppliedPreset()}
      @click=${() => perform(() => applyTextStylePreset(key), name)}
    ><span class="sample" style=${sampleLook(style)} aria-hidden="true">${sample}</span><span>${t(name)}</span></button>`,
  );

/** At home on the text tab; on the Home tab it has the place of the style dock while that is away. */
export const stylesGroup: RibbonGroup = {
  id: 'eWordStylesGrp',
  caption: 'Styles',
  lines: 1,
  data: { egrp: 'typo' },
  // On the text tab the second test is false, so the group shows whatever the dock does; on tabs
  // other than these two it is hidden.
  hidden: () => (activeRibbonTab() === 'home' ? isDockShown() : activeRibbonTab() !== 'typo'),
  items: [{ id: 'eQuickStylesRow', row: [styleCards] }],
};
