/*
 * Renders the layer dock: a header with a count, a strip of tools and the list of layers. Each
 * render syncs the shared layer sets from the drawings and joins them with the editor's state into
 * rows, which are then filtered by the search text. Rows are drawn by `layerRow`, and the strip's
 * buttons run commands. The search text lives in `StudioState`, so it outlasts a render.
 */
import { html, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { DXFState, syncLayerSetsFromParsers } from '#features/dxf-workbench';
import type { CommandRef } from '#ui/commands';
import { button, textField } from '#ui/controls';
import { currentLanguage, t } from '#ui/i18n/language';
import { ensureActiveParser } from '../../document/active-drawing';
import { StudioState } from '../../document/state';
import { dockHeader } from '../docks';
import { type LayerRow, layerRow } from './row';
import './layers.css';

function layerRows(): LayerRow[] {
  // With no drawing to work on there are no rows, and the list shows its hint on how to open one.
  if (!ensureActiveParser()) return [];
  // Copies each layer and adds what the row needs. `count` is picked by slot: with B active it is
  // `countB`. The sync runs before `comparedLayers` is read for the rows.
  return syncLayerSetsFromParsers().map((layer) => ({
    ...layer,
    count: layer[`count${StudioState.activeSlot}`],
    isCompared: DXFState.comparedLayers.has(layer.name),
    isCurrent: layer.name === StudioState.currentLayer,
  }));
}

function layerList(layers: readonly LayerRow[]): unknown {
  if (layers.length === 0) {
    return html`<p class="empty-hint">No AutoCAD DXF loaded.<br />Click <b>Open DXF</b> or <b>New DXF</b> to manage layers.</p>`;
  }
  const wanted = StudioState.layerSearch.trim().toLowerCase();
  // Ignores case and outer spaces: ` hol` finds `HOLES`. An empty search is contained in every
  // name and so lists all layers.
  const listed = layers.filter(({ name }) => name.toLowerCase().includes(wanted));
  if (listed.length === 0) return html`<p class="empty-hint">No layer matches the filter.</p>`;
  // Keyed by name, so a row's elements stay with their layer when the list changes. `guard` skips
  // a row whose values and language are the same as before. The row's handlers hold the layer they
  // were built with, so a value they use must be among those watched here.
  return repeat(
    listed,
    ({ name }) => name,
    (layer) => guard([...Object.values(layer), currentLanguage()], () => layerRow(layer)),
  );
}

/**
 * The ids share a prefix: `purge` becomes `dxf-dock-purge`.
 */
const stripButton = (id: string, command: CommandRef, label: string, title?: string): TemplateResult =>
  button({ id: `dxf-dock-${id}`, command, label, title, className: 'btn small' });

/**
 * The search field only stores its text; the filtering happens in `layerList`. All On and All Off
 * are one command with a different argument.
 */
const toolStrip = (): TemplateResult => html`
  <div class="dxf-lyr-tools">
    <div>
      ${textField({
        id: 'dxf-layer-search',
        title: 'Filter layers by name',
        placeholder: t('Filter layers...', 'dxfFilterPlaceholder'),
        continuous: true,
        value: StudioState.layerSearch,
        onChange(text) {
          StudioState.layerSearch = text;
        },
      })}
      ${stripButton('new-btn', 'dxfNewLayer', t('+Layer', 'newLayer'), 'Add New Layer')}
      ${stripButton('pre-btn', 'showDXFPreCompareModal', t('Compare'), 'Pre-Compare Layer Selection')}
    </div>
    <div class="dxf-lyr-all">
      ${stripButton('all-on', ['dxfAllLayers', true], t('All On', 'allOn'))}
      ${stripButton('all-off', ['dxfAllLayers', false], t('All Off', 'allOff'))}
      ${stripButton('unlock', 'dxfUnlockLayers', t('Unlock All', 'unlockAll'))}
      ${stripButton('purge', 'dxfPurgeLayers', t('Purge', 'purgeUnused'), 'Remove empty unused layers')}
    </div>
  </div>
`;

export function layerDock(): TemplateResult {
  const layers = layerRows();
  // Counts before the filter is applied: with 3 of 12 layers compared the badge reads 3/12 even if
  // the search lists only one.
  const compared = layers.filter(({ isCompared }) => isCompared).length;
  const badge = html`<span id="dxf-layer-count-pill" class="badge" title="Compared layers / all layers">${compared}/${layers.length}</span>`;
  return html`
    ${dockHeader('layers', { badge })}${toolStrip()}
    <div id="dxf-layer-list-body" class="scroll">${layerList(layers)}</div>
  `;
}
