/** The pieces that both layer tables are made of. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { button, colorField } from '#ui/controls';
import { applyLayerStateToParsers, type DXFLayerInfo } from '../state/layers';
import './dialogs.css';

export const SMALL_BUTTON = 'btn small';

export interface LayerColumn {
  heading: string;
  /**
   * Goes on the heading and on the cells of the column alike; when absent, lit-html's nothing
   * leaves the class attribute off.
   */
  className?: string;
  cell(layer: DXFLayerInfo): unknown;
}

interface LayerTable {
  layers: readonly DXFLayerInfo[];
  columns: readonly LayerColumn[];
  emptyText: string;
  isDimmed?(layer: DXFLayerInfo): boolean;
}

/**
 * Draws one row per layer, or a single row with emptyText across all columns when there are none.
 * Rows are keyed by layer name, so the names must be unique in layers; the key keeps a row's
 * elements with its layer when others are removed.
 */
export function layerTable({ layers, columns, emptyText, isDimmed }: LayerTable): TemplateResult {
  const row = (layer: DXFLayerInfo) => html`
    <tr data-layer=${layer.name} class=${isDimmed?.(layer) ? 'dimmed' : ''}>
      ${columns.map(({ className, cell }) => html`<td class=${className ?? nothing}>${cell(layer)}</td>`)}
    </tr>
  `;
  return html`<div class="dxf-table-box grow">
    <table class="table">
      <thead><tr>${columns.map(({ className, heading }) => html`<th class=${className ?? nothing}>${heading}</th>`)}</tr></thead>
      <tbody>
        ${repeat(layers, ({ name }) => name, row)}
        ${layers.length > 0 ? nothing : html`<tr><td colspan=${columns.length} class="dxf-no-rows">${emptyText}</td></tr>`}
      </tbody>
    </table>
  </div>`;
}

/**
 * A picked colour goes to the parsers at once, even in the workbench, where ticks wait for Apply.
 * The field shows hexDark, but the pick is stored as customHex.
 */
export const layerNameCell = ({ name, hexDark }: DXFLayerInfo, title: string, tags: unknown = nothing) => html`
  <div class="row">
    ${colorField({ title, value: hexDark, continuous: false, onChange: (customHex) => applyLayerStateToParsers(name, { customHex }) })}
    <b class="dxf-layer-name selectable">${name}</b>${tags}
  </div>
`;

/**
 * The label tells the state once frozen and the action before that, while the title comes from the
 * caller.
 */
export const freezeButton = ({ frozen }: DXFLayerInfo, title: string, command: () => void): TemplateResult =>
  button({ icon: 'freeze', label: frozen ? 'Frozen' : 'Freeze', lit: frozen, title, className: SMALL_BUTTON, command });

export const lockButton = ({ locked }: DXFLayerInfo, title: string, command: () => void): TemplateResult =>
  button({
    icon: locked ? 'lock' : 'unlock',
    label: locked ? 'Locked' : 'Lock',
    lit: locked,
    title,
    className: SMALL_BUTTON,
    command,
  });
