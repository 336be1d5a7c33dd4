/*
 * Draws the layer table of the dialog that stands before a comparison, with a row of preset
 * buttons above it. No draft is kept: ticks, presets and buttons act on the shared layer state
 * directly, and the table is drawn from that state. Whether a layer is chosen is its place in
 * DXFState.comparedLayers, which gives the tick, the dimming and the count in the heading. The
 * diff numbers come from one preview per draw, which the status cells share.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { type ButtonOptions, button, checkField } from '#ui/controls';
import { showToast } from '#ui/toast';
import { applyLayerStateToParsers, clearLayerChoice, type DXFLayerInfo } from '../state/layers';
import { DXFState } from '../state/state';
import {
  invertLayerChoice,
  removeLayer,
  selectAllLayers,
  selectChangedLayers,
  selectGeometryLayers,
  takingPart,
  toggleFrozen,
  toggleLocked,
  unlockAllLayers,
} from './layer-actions';
import { type LayerStatus, layerStatus, previewLayerStats } from './layer-preview';
import { freezeButton, type LayerColumn, layerNameCell, layerTable, lockButton, SMALL_BUTTON } from './layer-table';

/**
 * The commands run directly, without the wrapper the workbench needs, since there are no pending
 * ticks to drop here.
 */
const PRESETS: readonly ButtonOptions[] = [
  { label: 'All Layers', command: selectAllLayers },
  { label: 'None', command: clearLayerChoice },
  { label: 'Invert', command: invertLayerChoice },
  {
    label: 'Changed Layers Only',
    title: 'Select only layers that have entity differences between Rev A and Rev B',
    command: selectChangedLayers,
  },
  {
    label: 'Geometry Only',
    title: 'Exclude Title Block, Sheet Border, Text, and Defpoints layers',
    command: selectGeometryLayers,
  },
  {
    label: 'Unlock All',
    title: 'Unlock all locked layers',
    // Adds its own toast, because the workbench calls unlockAllLayers too and gives no such
    // message there.
    command() {
      unlockAllLayers();
      showToast('Unlocked all DXF layers.');
    },
  },
];

/**
 * Goes by name. One entry stands for the layer in both drawings, with countA and countB for the
 * two sides, so a choice covers both.
 */
const isChosen = ({ name }: DXFLayerInfo): boolean => DXFState.comparedLayers.has(name);

/**
 * Applies the same takingPart change as the On/Off button in actionsCell. The two read different
 * things, though: the tick shows membership in comparedLayers, the button the visible flag.
 */
const choiceCell = (layer: DXFLayerInfo): TemplateResult =>
  checkField({
    title: `Include Layer '${layer.name}' in DXF Vector Comparison`,
    value: isChosen(layer),
    onChange: (chosen) => applyLayerStateToParsers(layer.name, takingPart(chosen)),
  });

const stateTags = ({ locked, frozen }: DXFLayerInfo): TemplateResult => html`
  ${locked ? html`<span class="badge tone-warning">LOCKED</span>` : nothing}
  ${frozen ? html`<span class="badge tone-info">FROZEN</span>` : nothing}
`;

/**
 * One removed and one added entity read "+1 / −1 Diff"; for an identical layer the number is that
 * of its unchanged entities. Each case returns, so under strict null checks a new kind of
 * LayerStatus will not compile until it has a case here.
 */
function statusBadge(status: LayerStatus): TemplateResult {
  switch (status.kind) {
    case 'changed':
      return html`<span class="badge tone-removed">+${status.added} / −${status.removed} Diff</span>`;
    case 'identical':
      return html`<span class="badge tone-success">Identical (${status.unchanged})</span>`;
    case 'notCompared':
      return html`<span class="badge">Loaded</span>`;
  }
}

/**
 * The flags are those of the moment the row was drawn, so a click on "On" turns off the layer that
 * the button showed as on. The text given to toggleLocked is passed only from this dialog.
 */
function actionsCell(layer: DXFLayerInfo): TemplateResult {
  const { name, visible, frozen, locked } = layer;
  return html`<div class="dxf-layer-buttons">
    ${button({
      icon: visible ? 'eye' : 'eyeOff',
      label: visible ? 'On' : 'Off',
      title: visible ? 'Layer On (Click to Turn Off)' : 'Layer Off (Click to Turn On)',
      className: SMALL_BUTTON,
      command: () => applyLayerStateToParsers(name, takingPart(!visible)),
    })}
    ${freezeButton(layer, frozen ? 'Layer Frozen (Click to Thaw)' : 'Thawed (Click to Freeze)', () => toggleFrozen(layer))}
    ${lockButton(layer, locked ? 'Layer Locked (Click to Unlock)' : 'Unlocked (Click to Lock)', () =>
      toggleLocked(layer, 'Locked (protected from deletion/edits).'),
    )}
    ${button({
      icon: 'trash',
      label: 'Remove',
      title: `Remove / Delete Layer '${name}' and its entities from DXF`,
      className: `${SMALL_BUTTON} danger`,
      command: () => removeLayer(name),
    })}
  </div>`;
}

/**
 * Builds the columns at each draw, since the status cells need that draw's preview.
 */
export function layerChoiceSection(layers: readonly DXFLayerInfo[]): TemplateResult {
  // Worked out once, before the rows, and not per layer; each status cell looks up its layer in
  // the same result.
  const stats = previewLayerStats();
  const columns: LayerColumn[] = [
    { heading: 'Compare?', className: 'dxf-tick', cell: choiceCell },
    { heading: 'Layer Name & Color', cell: (layer) => layerNameCell(layer, 'Change Layer Color', stateTags(layer)) },
    { heading: 'Rev A', className: 'numeric', cell: ({ countA }) => countA },
    { heading: 'Rev B', className: 'numeric', cell: ({ countB }) => countB },
    { heading: 'Vector Diff Status', cell: (layer) => statusBadge(layerStatus(layer, stats)) },
    { heading: 'Layer Actions', className: 'dxf-actions', cell: actionsCell },
  ];
  // The number in the heading continues the numbering of the two sections above it in the dialog.
  return html`
    <div class="dxf-toolbar">
      <div>
        <h3>3. Which DXF Layers to Compare? Layer Controls (${DXFState.comparedLayers.size} of ${layers.length} Selected)</h3>
        <p class="muted">Tick/untick layers to compare, or Lock, Freeze, Recolor, and Remove layers directly before running Native DXF Compare</p>
      </div>
      <div class="dxf-button-row">${PRESETS.map((preset) => button({ ...preset, className: SMALL_BUTTON }))}</div>
    </div>
    ${layerTable({
      layers,
      columns,
      isDimmed: (layer) => !isChosen(layer),
      emptyText: 'No DXF files staged yet. Click + Load Base DXF (Rev A) and + Load Revised DXF (Rev B) below.',
    })}
  `;
}
