/*
 * Holds the fixed plan of the compare ribbon, its tabs and groups, and collects the controls that
 * other modules put into it. A module calls addToCompareRibbon with a group and a position;
 * ribbonTabs later joins plan and controls into what the ribbon draws. The active tab is kept here
 * as well. Adding controls and choosing a tab both emit compareChanged after the state has been
 * updated, so a listener that redraws finds the new state.
 */
import { createRegistry } from '#core/events';
import type { RibbonGroup, RibbonItem, RibbonTab } from '#ui/ribbon';
import { compareChanged } from '../events';

/**
 * The names by which code refers to a tab. GROUPS is checked against them, so a group on an
 * unknown tab does not compile.
 */
export type CompareTab = 'review' | 'align' | 'cam' | 'view' | 'markup' | 'measure' | 'export';

/**
 * The order here is the order on screen and also what showCompareTabAt counts by, so moving an
 * entry changes which tab an index opens. The panelId can't be derived from the key: "align" goes
 * with tab-layers and "cam" with tab-cad.
 */
const TABS: readonly (Omit<RibbonTab<CompareTab>, 'groups'> & { panelId: string })[] = [
  {
    key: 'review',
    panelId: 'tab-compare',
    label: 'Review & Compare',
    phrase: 'ribReview',
    icon: 'tabCompare',
    title: 'Sheet Comparison, Sub-Pixel Alignment, Defect Navigation & Units',
  },
  {
    key: 'align',
    panelId: 'tab-layers',
    label: 'Layers & Align',
    phrase: 'ribAlign',
    icon: 'layers',
    title: 'Layer Visibility, Tint Colors, Opacity, Threshold, Noise Filter & Sub-Pixel Micro-Align',
  },
  {
    key: 'cam',
    panelId: 'tab-cad',
    label: 'CAD & CAM',
    phrase: 'ribCam',
    icon: 'tabCad',
    title: 'Gerber RS-274X, Excellon Drill, IPC-D-356 Netlist, IPC English & Metric Units, DXF',
  },
  {
    key: 'view',
    panelId: 'tab-view',
    label: 'View & Enhance',
    phrase: 'ribView',
    icon: 'tabView',
    title: 'Line Contrast Filters, 60 FPS Split Curtain, 4x Loupe & Grid Optics',
  },
  {
    key: 'markup',
    panelId: 'tab-markup',
    label: 'Markup & Stamps',
    phrase: 'ribMarkup',
    icon: 'tabMarkup',
    title: 'ANSI/ISO Scalloped Revision Clouds, Leader Callouts & SHA-256 Stamps',
  },
  {
    key: 'measure',
    panelId: 'tab-measure',
    label: 'Measure (OSNAP)',
    phrase: 'ribMeasure',
    icon: 'tabMeasure',
    title: 'Scale Calibration, Magnetic OSNAP, Distance, Polyline, Area & BOM Counter',
  },
  {
    key: 'export',
    panelId: 'tab-export',
    label: 'Export & Share',
    phrase: 'ribExport',
    icon: 'tabExport',
    title: 'Executive Audit PDF Reports, CSV Checklists, DXF & .tavrick Sessions',
  },
];

/** Every group in ribbon order. Several features may fill one; a group that nobody fills is not shown. */
const GROUPS = [
  { key: 'files', tab: 'review', caption: 'Files', lines: 2 },
  { key: 'mode', tab: 'review', caption: 'Mode & DPI', lines: 2 },
  { key: 'colors', tab: 'review', caption: 'Colors (A / B / Common)', id: 'rib-cmp-colors-grp', lines: 2 },
  { key: 'alignment', tab: 'review', caption: 'Alignment' },
  { key: 'filter', tab: 'review', caption: 'Filter', lines: 2 },
  { key: 'navigation', tab: 'review', caption: 'Navigation' },
  { key: 'layers', tab: 'align', caption: 'Layers (A & B)', lines: 2 },
  { key: 'channels', tab: 'align', caption: 'Channels & Palette' },
  { key: 'thresholds', tab: 'align', caption: 'Thresholds' },
  { key: 'offset', tab: 'align', caption: 'Offset & Skew' },
  { key: 'camFiles', tab: 'cam', caption: 'CAM Files' },
  { key: 'camDisplay', tab: 'cam', caption: 'Display', lines: 2 },
  { key: 'polarity', tab: 'cam', caption: 'Polarity', lines: 2 },
  { key: 'dfm', tab: 'cam', caption: 'DFM & DRC', lines: 1 },
  { key: 'pcbTools', tab: 'cam', caption: 'PCB Tools' },
  { key: 'dxf', tab: 'cam', caption: 'DXF & Studio' },
  { key: 'ceiling', tab: 'view', caption: 'View & Ceiling', lines: 1 },
  { key: 'rotate', tab: 'view', caption: 'Rotate & Mirror', lines: 2 },
  { key: 'contrast', tab: 'view', caption: 'Contrast' },
  { key: 'split', tab: 'view', caption: 'Split & Loupe' },
  { key: 'optics', tab: 'view', caption: 'World View & Optics' },
  { key: 'markup', tab: 'markup', caption: 'Markup' },
  { key: 'erase', tab: 'markup', caption: 'Erase & Redact' },
  { key: 'style', tab: 'markup', caption: 'Style', id: 'rib-cmp-tool-opts', captionId: 'rib-mk-opts-cap', lines: 1 },
  { key: 'stamps', tab: 'markup', caption: 'Stamps & Blocks' },
  { key: 'scale', tab: 'measure', caption: 'Scale & Snap' },
  { key: 'measure', tab: 'measure', caption: 'Measure' },
  { key: 'inspection', tab: 'measure', caption: 'FAI, GD&T & BOM' },
  { key: 'export', tab: 'export', caption: 'Export' },
  { key: 'reports', tab: 'export', caption: 'Reports & Audit' },
  { key: 'session', tab: 'export', caption: 'Session' },
] as const satisfies readonly (Omit<RibbonGroup, 'items'> & { key: string; tab: CompareTab })[];

/**
 * Taken from GROUPS itself, so a new entry there is accepted at once by addToCompareRibbon, and a
 * misspelt group is a compile error.
 */
export type CompareRibbonGroup = (typeof GROUPS)[number]['key'];

/**
 * Each call of addToCompareRibbon leaves one record here. The records are sorted and joined only
 * when the tabs are built, so modules may add theirs in whatever order they load.
 */
const placements = createRegistry<{ group: CompareRibbonGroup; position: number; items: readonly RibbonItem[] }>();

/** Puts items into a group; `position` is the place of the first among all the group's controls, counted from 1. */
export function addToCompareRibbon(group: CompareRibbonGroup, position: number, items: readonly RibbonItem[]): void {
  placements.add({ group, position, items });
  // Lets a ribbon that is already on screen pick up controls that are added later.
  compareChanged.emit();
}

/**
 * Holds functions rather than texts, so a tooltip can follow the current state. A group without an
 * entry gets an undefined captionTitle.
 */
const captionTitles = new Map<CompareRibbonGroup, () => string>();

/** Gives a group's caption a tooltip, which is asked for whenever the ribbon is drawn. */
export function describeCompareGroup(group: CompareRibbonGroup, title: () => string): void {
  // A second call for the same group replaces the first. Nothing is emitted, so the new tooltip
  // appears with the next drawing.
  captionTitles.set(group, title);
}

/**
 * Positions are only compared, so gaps between them do no harm: items added at 4 follow those
 * added at 1 even if nothing stands at 2 or 3. Equal positions keep the registry's order, as the
 * sort is stable. The filter yields a new array, so sorting does not disturb the registry.
 */
const itemsOf = (key: CompareRibbonGroup): RibbonItem[] =>
  placements
    .all()
    .filter(({ group }) => group === key)
    .sort((a, b) => a.position - b.position)
    .flatMap(({ items }) => items);

/**
 * Built anew on each call, so it reflects the controls present at that moment. Groups without
 * items are dropped, but a tab stays even when all of its groups are gone; its groups list is then
 * empty.
 */
export const ribbonTabs = (): RibbonTab<CompareTab>[] =>
  TABS.map((tab) => ({
    ...tab,
    data: { tab: tab.panelId, 'rib-tab': tab.key },
    groups: GROUPS.filter((group) => group.tab === tab.key)
      .map((group) => ({ ...group, captionTitle: captionTitles.get(group.key), items: itemsOf(group.key) }))
      .filter(({ items }) => items.length > 0),
  }));

/**
 * Written only by showCompareTab, so that no change of tab goes without its event.
 */
let activeTab: CompareTab = 'review';

export const activeCompareTab = (): CompareTab => activeTab;

/**
 * The tab must be set before the event goes out, or a listener that redraws at once would still
 * draw the old one. The event is sent even if the tab was already active.
 */
export function showCompareTab(tab: CompareTab): void {
  activeTab = tab;
  compareChanged.emit();
}

/**
 * Counts from 0 in the order of TABS: 0 is "review" and 6 is "export". The index has to lie in
 * that range, since beyond it there is no entry to read a key from and the call throws.
 */
export const showCompareTabAt = (index: number): void => showCompareTab(TABS[index].key);
