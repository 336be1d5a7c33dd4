/*
 * Draws the strip of view switches: a list for the markup layer and three toggle buttons for
 * thumbnails, night view and the comments panel. Nothing is stored here. Each drawing asks the
 * modules that own the state whether a button is lit and which layer is active, and a click goes
 * out as a command or through applyLayerFilter. A change therefore shows up at the next drawing.
 */
import { html, type TemplateResult } from 'lit-html';
import { type ButtonOptions, button, selectField } from '#ui/controls';
import { t, tOption } from '#ui/i18n/language';
import type { LayerFilter } from '../../annotations/types';
import { styleFields } from '../../tools/state';
import { applyLayerFilter } from '../../tools/styling';
import { isNightOn } from '../../view/night';
import { thumbnailsShown } from '../../view/thumbnails';
import { commentsLabel, isPanelShown } from '../side-panel';

/**
 * The spread comes last, so a className in the options replaces the default classes instead of
 * adding to them.
 */
const toggle = (options: ButtonOptions) => button({ className: 'btn quiet small', ...options });

/**
 * The first item of each pair is the value handed to applyLayerFilter, the second is the English
 * text given to tOption. Values must stay as they are when a label is reworded. The array order is
 * the order in the list.
 */
const LAYERS: readonly [LayerFilter, string][] = [
  ['all', 'Layer: All Disciplines'],
  ['General', 'Layer: General Markup'],
  ['Electrical', 'Layer: Electrical Review'],
  ['Mechanical', 'Layer: Mechanical & GD&T'],
  ['DFM', 'Layer: Manufacturing / DFM'],
  ['QA', 'Layer: QA Sign-Off'],
];

/**
 * Labels are translated inside the function, at each drawing, because a translation made once at
 * load would not follow a change of language.
 */
const layerList = () =>
  selectField({
    id: 'eMarkupLayerSel',
    title: 'Markup Discipline Layer',
    value: styleFields.activeLayer,
    options: LAYERS.map(([value, label]) => ({ value, label: tOption(label) })),
    onChange: applyLayerFilter,
  });

/** The view switches at the right end of the ribbon's tab strip. */
export const quickBarView = (): TemplateResult => html`<div class="row studio-quick-bar">
  ${layerList()}
  ${toggle({
    id: 'eThumbBtn',
    icon: 'sidebarLeft',
    label: t('Pages', 'pagesTab'),
    title: 'Toggle Left Page Thumbnails Rail',
    command: 'toggleThumbs',
    lit: thumbnailsShown(),
  })}
  ${toggle({
    id: 'eNightBtn',
    icon: 'moon',
    label: t('Invert', 'invertBtn'),
    title: 'Toggle Dark Blueprint / Night Page Inversion (Ctrl+Shift+N)',
    command: 'night',
    lit: isNightOn(),
  })}
  ${toggle({
    id: 'ePanelBtn',
    icon: 'note',
    label: commentsLabel(),
    title: 'Toggle Comments Drawer (Optional)',
    command: 'togglePanel',
    lit: isPanelShown(),
  })}
</div>`;
