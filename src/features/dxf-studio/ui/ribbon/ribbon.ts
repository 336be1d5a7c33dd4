/*
 * Assembles the studio's ribbon from the groups of the six tab modules and adds the active-tool
 * pill and the dock toggles at its end. The tab list is fetched through tabs(), both for rendering
 * and for choosing a tab by position, so the two share one order. StudioState.activeRibbonTab
 * holds the selection: onSelect and showRibbonTabAt write it, and ribbonView reads it.
 */
import { html, type TemplateResult } from 'lit-html';
import { lazy } from '#core/lazy';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { type RibbonButton, type RibbonTab, ribbon, toolPill } from '#ui/ribbon';
import { StudioState, type RibbonTab as TabKey } from '../../document/state';
import { isDockShown } from '../docks';
import { annotateGroups } from './annotate-tab';
import { compareGroups } from './compare-tab';
import { homeGroups } from './home-tab';
import { layerGroups } from './layers-tab';
import { modifyGroups } from './modify-tab';
import { viewGroups } from './view-tab';

const PILL_BUTTONS: readonly RibbonButton[] = [
  { id: 'dxf-finish-tool-btn', label: 'Done', title: 'Done', command: 'dxfToolDone' },
  { id: 'dxf-rewind-tool-btn', label: 'Rewind', title: 'Rewind', command: 'dxfToolRewind' },
  { id: 'dxf-cancel-tool-btn', label: 'Cancel', title: 'Cancel', command: 'dxfToolCancel' },
  { id: 'dxf-off-tool-btn', label: 'Off', title: 'Turn Off Tool', command: 'dxfToolOff' },
];

/**
 * Copies the tab and its groups, putting the tab's key on each as a data attribute, so that a
 * group can be traced to its tab in the page.
 */
const marked = (tab: RibbonTab<TabKey>): RibbonTab<TabKey> => ({
  ...tab,
  data: { dxfrtab: tab.key },
  groups: tab.groups.map((group) => ({ ...group, data: { dxfgrp: tab.key } })),
});

/**
 * The order counts: showRibbonTabAt addresses tabs by their position here.
 */
const tabs = lazy(() => [
  marked({ key: 'home', icon: 'cadDxf', label: 'Home & Draw', phrase: 'dxfTabHome', groups: homeGroups() }),
  marked({ key: 'modify', icon: 'move', label: 'Modify & Construct', phrase: 'dxfTabModify', groups: modifyGroups() }),
  marked({ key: 'annotate', icon: 'dim', label: 'Annotate & Dim', groups: annotateGroups() }),
  marked({ key: 'view3d', icon: 'cube3d', label: '2D / 3D Views & Orbit', groups: viewGroups() }),
  marked({
    key: 'layers',
    icon: 'layers',
    label: 'Layers & Properties',
    phrase: 'dxfTabLayers',
    groups: layerGroups(),
  }),
  marked({
    key: 'compare',
    icon: 'tabCompare',
    label: 'Native DXF Compare',
    phrase: 'dxfTabCompare',
    groups: compareGroups(),
  }),
]);

/**
 * Index 0 is 'home' and 5 is 'compare'. An index past the end finds nothing and keeps the current
 * tab; a negative one counts from the end, so -1 also means 'compare'.
 */
export function showRibbonTabAt(index: number): void {
  StudioState.activeRibbonTab = tabs().at(index)?.key ?? StudioState.activeRibbonTab;
}

/**
 * 'select' counts as having no tool, so the pill gets no name then. For 'line' the name is "Tool:
 * LINE".
 */
function activeToolPill(): TemplateResult {
  const { activeTool } = StudioState;
  return toolPill({
    id: 'dxf-active-tool-pill',
    nameId: 'dxf-active-tool-name',
    name: activeTool === 'select' ? undefined : `Tool: ${activeTool.toUpperCase()}`,
    buttons: PILL_BUTTONS,
  });
}

const dockToggles = (): TemplateResult[] => [
  button({
    id: 'dxf-toggle-left-dock',
    icon: 'layers',
    label: t('Layers', 'dxfLayersBtn'),
    title: 'Show or Hide the Layers Dock',
    className: 'btn quiet small dxf-dock-toggle',
    lit: isDockShown('layers'),
    command: ['dxfToggleDock', 'layers'],
  }),
  button({
    id: 'dxf-toggle-right-dock',
    icon: 'gear',
    label: t('Inspector', 'dxfInspectorBtn'),
    title: 'Toggle Properties & Vector Diffs Dock',
    className: 'btn quiet small dxf-dock-toggle',
    lit: isDockShown('props'),
    command: ['dxfToggleDock', 'props'],
  }),
];

export const ribbonView = (): TemplateResult =>
  ribbon({
    id: 'dxf-studio-ribbon',
    tabRowId: 'dxf-studio-tabs',
    tabs: tabs(),
    active: StudioState.activeRibbonTab,
    onSelect(key) {
      StudioState.activeRibbonTab = key;
    },
    trailing: html`${activeToolPill()}${dockToggles()}`,
  });
