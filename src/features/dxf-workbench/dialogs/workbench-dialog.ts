/*
 * Opens the workbench window and switches its body and footer together between three tabs. Each
 * opening builds new panes, which hold the layer draft and the export choices; these outlast a
 * change of tab or a redraw, but not another opening. The active tab is a local variable that the
 * tab strip sets and that body and footer read whenever they are drawn.
 */
import { html } from 'lit-html';
import { button } from '#ui/controls';
import { type Modal, openModal } from '#ui/modal';
import { type Tab, tabStrip } from '#ui/tabs';
import { dxfChanged } from '../state/events';
import { type DXFLayerInfo, syncLayerSetsFromParsers } from '../state/layers';
import { activeDrawing } from '../state/state';
import { exportFooter, exportTab, newExportChoices } from './export-tab';
import { inspectorTab } from './inspector-tab';
import { layersFooter, layersTab, newLayersDraft } from './layers-tab';

export type WorkbenchTab = 'layers' | 'inspector' | 'export';

interface Pane {
  body(layers: readonly DXFLayerInfo[], modal: Modal): unknown;
  footer(modal: Modal): unknown;
}

const tabsFor = (layerCount: number): Tab<WorkbenchTab>[] => [
  { key: 'layers', icon: 'layers', label: `1. CAD Layers (${layerCount}) — Lock, Freeze & Remove` },
  { key: 'inspector', icon: 'tabCad', label: '2. Native Vector Entity Diff & Inspector' },
  { key: 'export', icon: 'dxfOut', label: '3. Export Modified .dxf' },
];

/**
 * Describes the active drawing, or names the formats in general when there is none. A missing or
 * empty $ACADVER is shown as AC1015.
 */
function formatBadge(): string {
  const drawing = activeDrawing();
  if (!drawing) return 'R12 / R2000 / R2018 ASCII';
  const version = drawing.header.get('$ACADVER') || 'AC1015';
  return `$ACADVER: ${version} · UNITS: ${drawing.unitName.toUpperCase()} · NATIVE VECTOR`;
}

/**
 * Must run once per opening and not per draw, or entries would be lost. Body and footer of a tab
 * share one object, which is how Apply in the footer knows the ticks made in the body.
 */
function newPanes(): Record<WorkbenchTab, Pane> {
  const draft = newLayersDraft();
  const choices = newExportChoices();
  return {
    layers: { body: (layers, modal) => layersTab(layers, draft, modal), footer: (modal) => layersFooter(draft, modal) },
    inspector: { body: inspectorTab, footer: (modal) => button({ label: 'Close', command: modal.close }) },
    export: { body: () => exportTab(choices), footer: (modal) => exportFooter(choices, modal) },
  };
}

export function showDXFWorkbenchModal(initialTab: WorkbenchTab = 'layers'): void {
  const panes = newPanes();
  // The type does not protect against callers that are not type-checked, so an unknown key falls
  // back to the layers tab.
  let active = initialTab in panes ? initialTab : 'layers';
  const onSelect = (tab: WorkbenchTab): void => {
    active = tab;
  };
  openModal({
    id: 'qv-dxf-workbench-modal',
    icon: 'cadDxf',
    title: 'DXF Studio & Layer Properties Workbench',
    badge: formatBadge,
    className: 'dxf-dialog',
    width: 1000,
    height: 700,
    signals: [dxfChanged],
    // Syncs at each draw, so the count on the tab and the table come from the same list.
    body(modal) {
      const layers = syncLayerSetsFromParsers();
      return html`${tabStrip({ tabs: tabsFor(layers.length), active, onSelect })}${panes[active].body(layers, modal)}`;
    },
    footer: (modal) => panes[active].footer(modal),
  });
}

export const promptDXFExport = (): void => showDXFWorkbenchModal('export');
