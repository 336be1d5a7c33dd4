/** The DXF layers in the CAM/DFM pane. Unlike the dialogs' tables, every change here is drawn at once. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { styleMap } from 'lit-html/directives/style-map.js';
import { button, checkField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { showsOtherDocuments } from '../sheet/doc-proxy';
import { reRenderActiveDXFLayers } from '../sheet/render';
import { applyLayerStateToParsers, type DXFLayerInfo, syncLayerSetsFromParsers } from '../state/layers';
import { DXFState, loadedDrawings } from '../state/state';
import { removeLayer, takingPart, toggleFrozen, toggleLocked } from './layer-actions';
import { SMALL_BUTTON } from './layer-table';
import './pane-section.css';

const ROW_BUTTON = 'btn quiet small';

/**
 * The change has to come first, since the redraw draws from the state it leaves. The promise
 * carries the redraw's own result.
 */
function changeAndDraw(change: () => void): Promise<boolean> {
  change();
  return reRenderActiveDXFLayers();
}

/**
 * The tick and the dimming follow comparedLayers alone; the frozen and locked flags only light
 * their buttons. Removal does not go through changeAndDraw, because the result of removeLayer
 * decides whether to draw: a falsy one leaves the sheet as it is.
 */
function layerRow(layer: DXFLayerInfo): TemplateResult {
  const { name, count, hexDark, frozen, locked } = layer;
  const isChosen = DXFState.comparedLayers.has(name);
  return html`<li class="row ${isChosen ? '' : 'dimmed'}" data-layer=${name}>
    ${checkField({
      title: 'Include Layer in DXF Compare',
      value: isChosen,
      onChange: (chosen) => changeAndDraw(() => applyLayerStateToParsers(name, takingPart(chosen))),
    })}
    <span class="dxf-swatch" style=${styleMap({ background: hexDark })}></span>
    <span class="grow truncate" title="${name} (${count} entities)">${name}</span>
    ${button({
      icon: 'freeze',
      title: 'Freeze / Thaw Layer',
      lit: frozen,
      className: ROW_BUTTON,
      command: () => changeAndDraw(() => toggleFrozen(layer)),
    })}
    ${button({
      icon: locked ? 'lock' : 'unlock',
      title: 'Lock / Unlock Layer',
      lit: locked,
      className: `${ROW_BUTTON} dxf-lock`,
      command: () => changeAndDraw(() => toggleLocked(layer)),
    })}
    ${button({
      icon: 'trash',
      title: 'Remove Layer & Entities',
      className: `${ROW_BUTTON} danger`,
      command: () => removeLayer(name) && reRenderActiveDXFLayers(),
    })}
  </li>`;
}

/**
 * Gives nothing unless a DXF session is active, at least one drawing is loaded and
 * showsOtherDocuments is false, so the pane lists no layers of drawings that are not the ones in
 * view.
 */
export function dxfPaneSection(): TemplateResult | typeof nothing {
  // These checks stand before the sync below, which therefore runs only when there are drawings to
  // read layers from.
  if (!DXFState._isActiveDXFSession || loadedDrawings().length === 0 || showsOtherDocuments()) return nothing;
  // Called before the rows are built, because layerRow reads DXFState.comparedLayers. The list it
  // returns also gives the number in the badge.
  const layers = syncLayerSetsFromParsers();
  return html`<section class="dxf-pane-section">
    <div class="row"><h3 class="grow">${t('DXF Layers')}</h3><span class="badge">${layers.length}</span></div>
    <div class="columns">
      ${button({ label: t('Compare Setup'), title: 'Select Which DXF Layers to Compare', className: SMALL_BUTTON, command: 'showDXFPreCompareModal' })}
      ${button({ label: t('DXF Studio', 'dxfStudioTab'), title: 'Open in DXF Studio Editor', className: SMALL_BUTTON, command: 'showDXFStudio' })}
    </div>
    <ul>${repeat(layers, ({ name }) => name, layerRow)}</ul>
  </section>`;
}
