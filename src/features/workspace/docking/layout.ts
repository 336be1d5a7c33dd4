/** Where the panels are, as plain data. Nothing of it is stored: every run starts from `startLayout`. */
import { createEvent } from '#core/events';
import { DOCK_ZONES, type DockPanel, type DockZone, PANEL_IDS, type PanelId, startPanels, type Zone } from './panels';

export const START_BOTTOM_HEIGHT = 220;

export interface DockLayout {
  /** The id last given to `applyPreset`, known or not. */
  activePreset: string;
  /** The stacking number of the floating pane that was raised last. */
  topZ: number;
  leftDockWidth: number;
  bottomDockHeight: number;
  /** The upper zone's share of its column. */
  leftSplitRatio: number;
  rightSplitRatio: number;
  panels: Record<PanelId, DockPanel>;
  /** May name a panel that has left the zone, until the layout is settled. */
  zoneActivePanel: Record<DockZone, PanelId>;
}

export const startLayout = (): DockLayout => ({
  activePreset: 'classic-tabbed',
  topZ: 120,
  leftDockWidth: 340,
  bottomDockHeight: START_BOTTOM_HEIGHT,
  leftSplitRatio: 0.5,
  rightSplitRatio: 0.52,
  panels: startPanels(),
  zoneActivePanel: {
    'left-up': 'vis',
    'left-down': 'markups',
    'right-up': 'diffs',
    'right-down': 'cam',
    bottom: 'text',
  },
});

export const OrvaneDockManager = startLayout();

/** A panel has moved, or was shown, hidden, shaded or brought to the front of its zone. */
export const layoutChanged = createEvent();

export const allPanels = (layout: DockLayout): DockPanel[] => PANEL_IDS.map((id) => layout.panels[id]);

export const panelsShownIn = (layout: DockLayout, zone: Zone): DockPanel[] =>
  allPanels(layout).filter((panel) => panel.visible && panel.zone === zone);

export const isOnScreen = (layout: DockLayout, { id, visible, zone }: DockPanel): boolean =>
  visible && (zone === 'float' || layout.zoneActivePanel[zone] === id);

export function raise(layout: DockLayout, panel: DockPanel): void {
  panel.z = ++layout.topZ;
}

/** Shows the whole panel in front of the others that share its place. */
export function bringForward(layout: DockLayout, panel: DockPanel): void {
  panel.visible = true;
  panel.shaded = false;
  if (panel.zone === 'float') raise(layout, panel);
  else layout.zoneActivePanel[panel.zone] = panel.id;
}

/** Gives every zone in use a front panel that is in it, and floating panels alone a stacking number. */
export function settle(layout: DockLayout): void {
  for (const zone of DOCK_ZONES) {
    const ids = panelsShownIn(layout, zone).map(({ id }) => id);
    if (ids.length > 0 && !ids.includes(layout.zoneActivePanel[zone])) layout.zoneActivePanel[zone] = ids[0];
  }
  for (const panel of allPanels(layout)) {
    if (panel.zone !== 'float') panel.z = undefined;
    else if (panel.visible && panel.z === undefined) raise(layout, panel);
  }
}
