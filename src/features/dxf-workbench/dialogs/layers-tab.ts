/*
 * Draws the layers page of the workbench and applies what was entered on it. The On and Compare
 * ticks and the display settings gather in a LayersDraft that the caller makes once and passes in
 * at each draw; apply then writes them to the layers and settings, closes the window and redraws
 * the sheet. Colour, linetype, lineweight, lock and removal do not wait for that and act at once.
 * Actions that set the layers' states themselves clear the pending ticks first, so the table falls
 * back to what the layers say.
 */
import { html, type TemplateResult } from 'lit-html';
import { ACT } from '#ui/commands';
import { type ButtonOptions, button, checkField, numberField, type Option, selectField } from '#ui/controls';
import type { Modal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { setView } from '#ui/views';
import { reRenderActiveDXFLayers } from '../sheet/render';
import { setDXFSettings } from '../state/changes';
import { applyLayerStateToParsers, type DXFLayerInfo, syncLayerSetsFromParsers } from '../state/layers';
import { DARK_BACKGROUND, type DXFSettings, DXFState, loadedDrawings } from '../state/state';
import {
  changeEveryLayer,
  isolateLayer,
  promptNewLayer,
  purgeUnusedLayers,
  removeLayer,
  selectAllLayers,
  takingPart,
  toggleFrozen,
  toggleLocked,
  unlockAllLayers,
} from './layer-actions';
import { freezeButton, type LayerColumn, layerNameCell, layerTable, lockButton, SMALL_BUTTON } from './layer-table';

/**
 * The keys are those of a layer change, so apply can hand a pair to changeEveryLayer as it is.
 */
type Ticks = Record<'visible' | 'compared', boolean>;

/** What has been entered but not applied. */
export interface LayersDraft {
  /**
   * Keyed by layer name. It holds an entry only for a layer whose box was changed; ticksOf reads
   * the others from the current state.
   */
  ticks: Map<string, Ticks>;
  /**
   * A copy of three settings, changed in place by the fields until apply passes it to
   * setDXFSettings.
   */
  display: Pick<DXFSettings, 'background' | 'lineWidth' | 'showGrid'>;
}

/**
 * The least width the draft takes, in pixels. If the field reports 0.1, 0.25 is stored; 0 or NaN
 * becomes 1 through "width || 1" before the limit is applied.
 */
const MIN_LINE_WIDTH = 0.25;

/**
 * The values are in upper case because linetypeCell upper-cases the layer's linetype before
 * looking it up, so a layer with "Dashed" still finds its option.
 */
const LINETYPES = ['CONTINUOUS', 'DASHED', 'HIDDEN', 'CENTER', 'PHANTOM', 'DOT'].map((name) => ({
  value: name,
  label: name,
}));

/** In hundredths of a millimetre. */
const LINEWEIGHTS: readonly Option<number>[] = [
  { value: -3, label: 'Default' },
  ...[9, 13, 18, 25, 35, 50, 70, 100].map((value) => ({ value, label: `${(value / 100).toFixed(2)} mm` })),
];

const BACKGROUNDS: readonly Option<string>[] = [
  { value: DARK_BACKGROUND, label: 'Dark Modelspace (#0c1017)' },
  { value: '#ffffff', label: 'Crisp White Paper (#ffffff — A/B Tavrick Overlay)' },
  { value: '#08182b', label: 'Blueprint CAD Navy (#08182b)' },
];

/**
 * Takes the settings by value, so editing display leaves DXFState as it is until Apply.
 */
export function newLayersDraft(): LayersDraft {
  const { background, lineWidth, showGrid } = DXFState;
  return { ticks: new Map(), display: { background, lineWidth, showGrid } };
}

/**
 * A pending pair wins over the layer's own state. Reading stores nothing, so a layer nobody has
 * ticked keeps following its visible flag and its place in comparedLayers.
 */
const ticksOf = ({ name, visible }: DXFLayerInfo, draft: LayersDraft): Ticks =>
  draft.ticks.get(name) ?? { visible, compared: DXFState.comparedLayers.has(name) };

/** An action that sets the layers' states itself starts the ticks again from them. */
const droppingTicks = (draft: LayersDraft, action: () => void) => (): void => {
  // Cleared before the action runs, so a redraw that the action sets off cannot show the old ticks
  // over the new states.
  draft.ticks.clear();
  action();
};

function toolbar(draft: LayersDraft, modal: Modal): TemplateResult {
  // Closes the workbench first, so that it does not cover the view or prompt the action leads to,
  // and passes on what the action returns.
  const leaveFor = (action: () => unknown) => () => {
    modal.close();
    return action();
  };
  // Shows the workbench on its layers tab again only if the prompt resolves to something truthy; a
  // prompt that was given up leads nowhere.
  const newLayer = async () => (await promptNewLayer()) && ACT.showDXFWorkbenchModal('layers');
  const left: ButtonOptions[] = [
    { icon: 'dxfIn', label: 'Import DXF File(s)', command: leaveFor(ACT.promptDXFImport) },
    { icon: 'tabCompare', label: 'Pre-Compare Layer Selector', command: 'showDXFPreCompareModal' },
    { icon: 'cadDxf', label: 'Open DXF Studio Editor', command: leaveFor(() => setView('dxf')) },
    { label: '+ New Layer', disabled: loadedDrawings().length === 0, command: newLayer },
    { label: 'Purge Unused', title: 'Remove layers with 0 entities', command: purgeUnusedLayers },
  ];
  // Each of these runs through droppingTicks. Invert therefore works from the layer's visible flag
  // and not from the draft: a visible layer that was just unticked but not applied loses that tick
  // and comes out off.
  const right: ButtonOptions[] = [
    { label: 'All On', action: selectAllLayers },
    { label: 'All Off', action: () => changeEveryLayer(() => takingPart(false)) },
    { label: 'Invert', action: () => changeEveryLayer(({ visible }) => takingPart(!visible)) },
    { label: 'Unlock All', action: unlockAllLayers },
  ].map(({ label, action }) => ({ label, command: droppingTicks(draft, action) }));
  const row = (buttons: ButtonOptions[]) =>
    html`<div class="dxf-button-row">${buttons.map((options) => button({ ...options, className: SMALL_BUTTON }))}</div>`;
  return html`<div class="dxf-toolbar">${row(left)}${row(right)}</div>`;
}

/**
 * Freeze and Solo drop the pending ticks of all layers, because they set layer states themselves.
 * Lock and Delete leave the draft alone, so ticks made on other rows survive them.
 */
const actionsCell = (layer: DXFLayerInfo, draft: LayersDraft): TemplateResult => html`<div class="dxf-layer-buttons">
  ${freezeButton(
    layer,
    'Freeze / Thaw Layer',
    droppingTicks(draft, () => toggleFrozen(layer)),
  )}
  ${lockButton(layer, 'Lock / Unlock Layer', () => toggleLocked(layer))}
  ${button({
    label: 'Solo',
    title: 'Isolate / Solo only this layer',
    className: SMALL_BUTTON,
    command: droppingTicks(draft, () => isolateLayer(layer.name)),
  })}
  ${button({
    icon: 'trash',
    title: 'Delete / Remove Layer and its entities',
    className: `${SMALL_BUTTON} danger`,
    command: () => removeLayer(layer.name),
  })}
</div>`;

/**
 * Every cell closes over the same draft, so boxes in different rows and columns add to one map.
 */
function columns(draft: LayersDraft): LayerColumn[] {
  const tickCell = (tick: keyof Ticks, title: string) => (layer: DXFLayerInfo) =>
    checkField({
      title,
      value: ticksOf(layer, draft)[tick],
      // Stores the whole pair, starting from what is shown now. For a layer that is visible and
      // compared, unticking Compare stores visible true and compared false; a later click on On
      // starts from that pair and keeps the false.
      onChange: (on) => draft.ticks.set(layer.name, { ...ticksOf(layer, draft), [tick]: on }),
    });
  const linetypeCell = ({ name, linetype }: DXFLayerInfo) =>
    selectField({
      title: 'Linetype',
      options: LINETYPES,
      value: linetype.toUpperCase(),
      onChange: (chosen) => applyLayerStateToParsers(name, { linetype: chosen }),
    });
  const lineweightCell = ({ name, lineweight }: DXFLayerInfo) =>
    selectField({
      title: 'Lineweight',
      options: LINEWEIGHTS,
      value: lineweight,
      onChange: (chosen) => applyLayerStateToParsers(name, { lineweight: chosen }),
    });
  return [
    { heading: 'On', className: 'dxf-tick', cell: tickCell('visible', 'Layer Visibility (On/Off)') },
    { heading: 'Compare', className: 'dxf-tick', cell: tickCell('compared', 'Include in DXF Compare') },
    { heading: 'Layer Name & Color', cell: (layer) => layerNameCell(layer, 'Pick Layer Color') },
    { heading: 'Linetype', cell: linetypeCell },
    { heading: 'Lineweight', cell: lineweightCell },
    { heading: 'Entities', className: 'numeric', cell: ({ count }) => count },
    { heading: 'Layer State & Removal', className: 'dxf-actions', cell: (layer) => actionsCell(layer, draft) },
  ];
}

/**
 * The handlers write into the draft's own display object rather than replacing it, so the footer's
 * Apply, which holds the same draft, sees the last values.
 */
const displaySettings = ({ display }: LayersDraft): TemplateResult => html`<div class="columns">
  <section class="dxf-section">
    <h3>CAD Modelspace / Paper Background</h3>
    ${selectField({
      title: 'CAD Modelspace / Paper Background',
      options: BACKGROUNDS,
      value: display.background,
      onChange: (background) => Object.assign(display, { background }),
    })}
  </section>
  <section class="dxf-section">
    <h3>Vector Stroke Weight & Grid</h3>
    <div class="dxf-checks">
      <div class="row">
        ${numberField({
          label: 'Line Width',
          min: 0.5,
          max: 6,
          step: 0.5,
          value: display.lineWidth,
          onChange: (width) => Object.assign(display, { lineWidth: Math.max(MIN_LINE_WIDTH, width || 1) }),
        })}
        <span class="muted">px</span>
      </div>
      ${checkField({ label: 'Show CAD Grid', value: display.showGrid, onChange: (showGrid) => Object.assign(display, { showGrid }) })}
    </div>
  </section>
</div>`;

/**
 * Layer states and settings are written before the redraw, which has to draw from them. The window
 * closes without waiting for the drawing, and the layers are counted only afterwards.
 */
async function apply(draft: LayersDraft, modal: Modal): Promise<void> {
  // Runs over all layers, not just the ticked ones; an untouched layer gets back the values it
  // already has.
  changeEveryLayer((layer) => ticksOf(layer, draft));
  setDXFSettings(draft.display);
  modal.close();
  // A falsy result means there is no new drawing to report, so the toast is left out.
  if (!(await reRenderActiveDXFLayers())) return;
  const layerCount = syncLayerSetsFromParsers().length;
  showToast(`Updated Native DXF View: ${DXFState.comparedLayers.size}/${layerCount} layers active.`);
}

export const layersTab = (layers: readonly DXFLayerInfo[], draft: LayersDraft, modal: Modal): TemplateResult => html`
  ${toolbar(draft, modal)}
  ${layerTable({ layers, columns: columns(draft), emptyText: 'No DXF file loaded. Click "Import DXF File(s)" below.' })}
  ${displaySettings(draft)}
`;

export const layersFooter = (draft: LayersDraft, modal: Modal): TemplateResult =>
  button({ label: 'Apply Layer & Display Settings', className: 'btn primary', command: () => apply(draft, modal) });
