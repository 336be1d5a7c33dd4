/** The tabs of the zones. Those of the home zone are the sidebar's tab bar. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { compareSidePanel } from '#features/compare';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { type Tab, tabStrip } from '#ui/tabs';
import { showToast } from '#ui/toast';
import { dragPanel } from './drag';
import { layoutChanged, OrvaneDockManager, panelsShownIn } from './layout';
import { activatePanel, setPanelVisibility } from './operations';
import { DOCK_ZONES, type DockZone, HOME_ZONE, type PanelId } from './panels';
import { dockElements, zoneElements } from './skeleton';

/**
 * A row of the sidebar's tab bar; the icon and fallback hint come from the panel itself.
 */
interface SidebarTab {
  id: PanelId;
  /** By which scripts find the tab. */
  code: string;
  label: string;
  /**
   * Key of the phrase, handed to t() with the English label. Without it the label alone is looked
   * up.
   */
  phrase?: string;
  tooltip?: string;
}

/**
 * The order here is the order of the tabs, and it differs from that of PANEL_IDS.
 */
const SIDEBAR_TABS: readonly SidebarTab[] = [
  { id: 'diffs', code: 'd', label: 'Diffs', phrase: 'diffsTab' },
  { id: 'text', code: 't', label: 'Text', phrase: 'textTab' },
  {
    id: 'cam',
    code: 'cam',
    label: 'CAM/DFM',
    phrase: 'camDfmTab',
    tooltip: 'PCB CAM Layer Stackup, D-Codes, Drills, IPC Units & DFM Rules',
  },
  {
    id: 'markups',
    code: 'm',
    label: 'Markups',
    phrase: 'markupsTab',
    tooltip: 'Placed Measurements, Revision Clouds, Callouts & BOM Tally Badges',
  },
  { id: 'vis', code: 'vis', label: 'Vis', tooltip: 'Visibility, Color Swatches, Opacity & Micro-Align Control Panel' },
];

/**
 * Looks the panel up at the press, so the drag starts from the panel's current state.
 */
const dragTab = (id: PanelId, press: PointerEvent): void => dragPanel(OrvaneDockManager.panels[id], press);

/**
 * A tab stays in the list while its panel is away and is merely hidden. With cam docked at the
 * bottom, its sidebar tab is hidden; once cam is visible in the home zone again, the next render
 * shows the tab in its old place.
 */
function sidebarTab({ id, code, label, phrase, tooltip }: SidebarTab): Tab<PanelId> {
  const { title, icon, visible, zone } = OrvaneDockManager.panels[id];
  const isAway = !visible || zone !== HOME_ZONE;
  return {
    key: id,
    icon,
    label: t(label, phrase),
    title: `${tooltip ?? title} (Click to view, or drag tab out to detach/dock anywhere)`,
    hidden: isAway,
    className: isAway ? 'odock-tab-detached' : '',
    data: { t: code },
  };
}

/**
 * The toast tells the user how to get the sidebar back, since its own button goes away with it.
 */
function collapseSidebar(): void {
  compareSidePanel().toggle(true);
  showToast('Sidebar closed — Full PDF page expanded (Click edge tab or press ] to reopen).');
}

/**
 * Reads the front panel of the home zone at each render, so selecting elsewhere is reflected here
 * after layoutChanged.
 */
const sidebarTabBar = (): TemplateResult => html`
  ${tabStrip({
    tabs: SIDEBAR_TABS.map(sidebarTab),
    active: OrvaneDockManager.zoneActivePanel[HOME_ZONE],
    onSelect: activatePanel,
    onPress: dragTab,
    className: 'grow',
  })}
  ${button({
    icon: 'next',
    title: 'Collapse Sidebar to view full PDF page ([ or Ctrl+B)',
    className: 'btn quiet small qv-sidebar-collapse-btn',
    command: collapseSidebar,
  })}
`;

/**
 * A single panel needs no switching, so the strip appears from two panels on. With text and
 * markups shown at the bottom there are two tabs; hide markups and the strip renders as nothing.
 */
function zoneTabs(zone: DockZone): TemplateResult | typeof nothing {
  const panels = panelsShownIn(OrvaneDockManager, zone);
  if (panels.length < 2) return nothing;
  return tabStrip({
    tabs: panels.map(({ id, icon, shortTitle, title }) => ({
      key: id,
      icon,
      label: t(shortTitle),
      title: `${title} (Click to switch tab, or drag header/tab to move)`,
      data: { panel: id },
    })),
    active: OrvaneDockManager.zoneActivePanel[zone],
    onSelect: (id) => setPanelVisibility(id, true),
    onPress: dragTab,
  });
}

/**
 * Mounts the sidebar bar and one strip for each remaining dock. The home zone is skipped because
 * the sidebar bar already holds its tabs, and floating windows are not in DOCK_ZONES, so they get
 * no strip.
 */
export function mountDockTabs(): void {
  mount(dockElements().sidebarTabs, sidebarTabBar, [layoutChanged]);
  for (const zone of DOCK_ZONES.filter((code) => code !== HOME_ZONE)) {
    // The strip is an element of its own so that lit-html renders into it and not into the zone,
    // whose panes are moved by hand and belong to no template.
    const strip = element('div', { className: 'odock-zone-tabs' });
    // Prepending keeps the tabs above the panes that the zone holds.
    zoneElements()[zone].prepend(strip);
    // The zone is captured for each strip, and its panels are looked up anew whenever
    // layoutChanged fires.
    mount(strip, () => zoneTabs(zone), [layoutChanged]);
  }
}
