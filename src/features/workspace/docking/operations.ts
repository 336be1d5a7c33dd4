/** What can be done to the layout. Scripts call these too, so an unknown panel or zone is ignored. */
import { createEvent } from '#core/events';
import { compareSidePanel } from '#features/compare';
import { showToast } from '#ui/toast';
import { allPanels, bringForward, layoutChanged, OrvaneDockManager, settle } from './layout';
import { type DockPanel, HOME_ZONE, type PanelId, ZONE_LABELS, ZONES, type Zone } from './panels';
import { arrangeByPreset } from './presets';
import { windowSize } from './window-space';

/** The panel was asked for by name and is now in view. */
export const panelActivated = createEvent<PanelId>();

const findPanel = (id: string): DockPanel | undefined => allPanels(OrvaneDockManager).find((panel) => panel.id === id);

export function syncLayout(): void {
  settle(OrvaneDockManager);
  layoutChanged.emit();
}

/** A collapsed sidebar stays collapsed. */
export function dockPanel(id: PanelId, zone: Zone, silent = false): void {
  const panel = findPanel(id);
  if (!panel || !ZONES.includes(zone)) return;
  panel.zone = zone;
  bringForward(OrvaneDockManager, panel);
  syncLayout();
  if (!silent) showToast(`Docked "${panel.title}" → ${ZONE_LABELS[zone].name}`);
}

export function setPanelVisibility(id: PanelId, visible: boolean): void {
  const panel = findPanel(id);
  if (!panel) return;
  panel.visible = visible;
  if (visible && panel.zone !== 'float') OrvaneDockManager.zoneActivePanel[panel.zone] = id;
  syncLayout();
}

/** Brings a panel to view where it sits. */
export function activatePanel(id: PanelId): void {
  const panel = findPanel(id);
  if (!panel) return;
  if (panel.zone === 'right-up' || panel.zone === 'right-down') compareSidePanel().toggle(false);
  bringForward(OrvaneDockManager, panel);
  syncLayout();
  panelActivated.emit(id);
}

export function applyPreset(presetId: string, silent = false): void {
  arrangeByPreset(OrvaneDockManager, presetId, windowSize().width);
  compareSidePanel().toggle(false);
  syncLayout();
  if (!silent) showToast(`Applied Workspace Layout Preset: ${presetId.replaceAll('-', ' ').toUpperCase()}`);
}

export function toggleShade(panel: DockPanel): void {
  panel.shaded = !panel.shaded;
  syncLayout();
}

/** Sends a separated panel home, and hides one that is at home. */
export function closePanel({ id, title, zone }: DockPanel): void {
  if (zone !== HOME_ZONE) {
    dockPanel(id, HOME_ZONE);
    return;
  }
  setPanelVisibility(id, false);
  showToast(`Hidden "${title}" — Reopen anytime from Settings → Panels & Layout.`);
}
