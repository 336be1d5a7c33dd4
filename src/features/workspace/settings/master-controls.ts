/** Controls that are never shown. Scripts read and change the language, the palette and the backdrop through them. */
import { html, type TemplateResult } from 'lit-html';
import { selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { currentPalette, type Palette } from '#ui/theme';
import { viewHost } from '#ui/views';
import { languageSelect } from '../languages/language-select';
import {
  BACKDROP_ORDER,
  BACKDROPS,
  chooseBackdrop,
  choosePalette,
  currentBackdrop,
  PALETTE_LABELS,
} from './appearance';

/**
 * A palette left out here still compiles but cannot be picked through the select.
 */
const PALETTE_ORDER: readonly Palette[] = ['orvane', 'sapphire', 'obsidian', 'graphite', 'light'];

/**
 * The value is read at each draw, so a palette chosen elsewhere shows here after the next one.
 */
const paletteSelect = () =>
  selectField({
    id: 'odock-theme-sel',
    title: 'Color Palette',
    options: PALETTE_ORDER.map((value) => ({ value, label: PALETTE_LABELS[value] })),
    value: currentPalette(),
    onChange: choosePalette,
  });

/**
 * A change made by script takes the same path as any other choice, including the storage and the
 * toast.
 */
const backdropSelect = () =>
  selectField({
    id: 'oq-canvas-bg',
    title: 'Canvas Backdrop',
    options: BACKDROP_ORDER.map((value) => ({ value, label: BACKDROPS[value].label })),
    value: currentBackdrop(),
    onChange: chooseBackdrop,
  });

/**
 * Hidden elements stay in the document, where scripts can find them by id. The caller draws this
 * template, unlike the backdrop's bar.
 */
export const topBarMasters = (): TemplateResult => html`
  <label hidden><span id="qv-lang-lbl">${t('Language:')}</span>${languageSelect('qv-lang-sel')}</label>
  <div id="odock-topbar-wrap" hidden>${paletteSelect()}<button type="button" id="odock-layout-btn">Layout</button></div>
`;

/**
 * The bar is put first in the Compare view and has its own mount, so drawing it leaves the view's
 * other children alone.
 */
export function addBackdropMaster(): void {
  const bar = element('div', { id: 'odock-quick-bar', hidden: true });
  viewHost('compare').prepend(bar);
  mount(bar, backdropSelect);
}
