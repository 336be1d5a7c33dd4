/*
 * Renders one layer as a card with two lines, the first for comparison, colour and name, the
 * second for switches, linetype and actions. The row gets a snapshot of the layer and holds no
 * state. Its handlers pass the name or the snapshot to the layer actions, and the change is seen
 * once the dock builds a new row. The linetype alone is applied to the drawings directly from
 * here.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { classMap } from 'lit-html/directives/class-map.js';
import { applyLayerStateToParsers, type DXFLayerInfo } from '#features/dxf-workbench';
import { perform } from '#ui/commands';
import { type ButtonOptions, button, checkField, colorField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { LINETYPES } from '../../document/tables';
import { finishColorPick } from '../color-pick';
import {
  makeLayerCurrent,
  previewLayerColor,
  removeLayer,
  renameLayerPrompt,
  setLayerCompared,
  soloLayer,
  toggleLayerFrozen,
  toggleLayerLocked,
  toggleLayerOn,
} from './actions';

/** `count` is that of the active drawing. */
export interface LayerRow extends DXFLayerInfo {
  /**
   * Tells whether the name is in the shared set of compared layers, which the dock looks up when
   * it builds the row.
   */
  isCompared: boolean;
  /**
   * True for the layer that new entities are drawn on.
   */
  isCurrent: boolean;
}

const LINETYPE_LABEL_LENGTH = 6;
/**
 * Only the label is cut, to fit the narrow field; the value stays whole because it is what gets
 * applied. A name like CONTINUOUS would read CONTIN.
 */
const LINETYPE_OPTIONS = LINETYPES.map((value) => ({ value, label: value.slice(0, LINETYPE_LABEL_LENGTH) }));

/**
 * The colour field reports in two stages: each change previews the colour, and `finishColorPick`
 * closes the pick so that it becomes one undo step. Without that call the previews would stay an
 * open pick.
 */
function heading({ name, count, hexDark, locked, isCompared, isCurrent }: LayerRow): TemplateResult {
  // Marks the fields with their layer, since each row has the same set of controls.
  const data = { lyr: name };
  return html`
    ${checkField({
      title: `Include Layer '${name}' in DXF Vector Comparison`,
      data,
      value: isCompared,
      onChange: (compared) => setLayerCompared(name, compared),
    })}
    ${colorField({
      title: 'Change Layer Color',
      data,
      value: hexDark,
      onChange: (hex) => previewLayerColor(name, hex),
      onDone: finishColorPick,
    })}
    <button
      type="button"
      class="dxf-lyr-name grow"
      data-lyr=${name}
      title="Click to set '${name}' as Current Drawing Layer (${count} entities)"
      @click=${() => perform(() => makeLayerCurrent(name))}
    >
      <b class="truncate">${name}</b>
      ${isCurrent ? html`<span class="badge tone-info">ACTIVE</span>` : nothing}
      ${locked ? html`<span class="badge tone-warning">LOCKED</span>` : nothing}
    </button>
    <span class="badge dxf-lyr-count" title="${count} entities on layer">${count}</span>
  `;
}

/**
 * The switches show the state in the snapshot and their actions set the opposite, so a row must be
 * rebuilt after a change before the next press. The linetype is put in upper case to match the
 * options whatever the drawing's spelling.
 */
function controls(layer: LayerRow): TemplateResult {
  const { name, visible, frozen, locked } = layer;
  const data = { lyr: name };
  // `className` is taken out of the options and added to the shared classes. `data` and the joined
  // classes come after the spread, so they win over what a caller passes.
  const control = ({ className = '', ...options }: ButtonOptions): TemplateResult =>
    button({ ...options, data, className: `btn quiet small ${className}` });
  return html`
    ${control({
      icon: visible ? 'eye' : 'eyeOff',
      title: visible ? 'Layer On (Click to Turn Off)' : 'Layer Off (Click to Turn On)',
      className: 'dxf-lyr-switch',
      lit: visible,
      command: () => toggleLayerOn(layer),
    })}
    ${control({
      icon: 'freeze',
      title: frozen ? 'Frozen (Click to Thaw)' : 'Thawed (Click to Freeze)',
      className: 'dxf-lyr-switch tone-info',
      lit: frozen,
      command: () => toggleLayerFrozen(layer),
    })}
    ${control({
      icon: locked ? 'lock' : 'unlock',
      title: locked ? 'Locked (Click to Unlock)' : 'Unlocked (Click to Lock)',
      className: 'dxf-lyr-switch tone-warning',
      lit: locked,
      command: () => toggleLayerLocked(layer),
    })}
    ${selectField<string>({
      title: 'Layer Linetype',
      data,
      value: layer.linetype.toUpperCase(),
      options: LINETYPE_OPTIONS,
      onChange: (linetype) => applyLayerStateToParsers(name, { linetype }),
    })}
    <span class="grow"></span>
    ${control({ label: t('Solo'), title: 'Isolate / Solo Only This Layer', command: () => soloLayer(name) })}
    ${control({ icon: 'edittext', title: `Rename Layer '${name}'`, command: () => renameLayerPrompt(layer) })}
    ${control({
      icon: 'trash',
      title: `Remove / Delete Layer '${name}' and its entities`,
      className: 'danger',
      command: () => removeLayer(name),
    })}
  `;
}

/**
 * A frozen layer looks switched off even if it is visible. `is-current` is independent of that, so
 * a card can carry both classes.
 */
export const layerRow = (layer: LayerRow): TemplateResult => html`
  <div
    class="dxf-lyr-card ${classMap({ 'is-current': layer.isCurrent, 'is-off': !layer.visible || layer.frozen })}"
    role="group"
    aria-label=${layer.name}
    data-lyr=${layer.name}
  >
    <div class="dxf-lyr-heading">${heading(layer)}</div>
    <div class="dxf-lyr-controls">${controls(layer)}</div>
  </div>
`;
