import type { Rect } from '#core/geometry';
import type { ComparePaneId } from '#features/compare';
import type { IconName } from '#ui/icons/icon';

export type PanelId = ComparePaneId;

export const PANEL_IDS: readonly PanelId[] = ['diffs', 'cam', 'vis', 'text', 'markups'];

export const DOCK_ZONES = ['left-up', 'left-down', 'right-up', 'right-down', 'bottom'] as const;
export type DockZone = (typeof DOCK_ZONES)[number];

export const ZONES = [...DOCK_ZONES, 'float'] as const;
export type Zone = (typeof ZONES)[number];

/** The zone whose tabs are the sidebar's own. Panels start there and return there. */
export const HOME_ZONE: DockZone = 'right-up';

export const ZONE_LABELS: Record<Zone, { short: string; name: string; tooltip: string }> = {
  'left-up': { short: 'LU', name: 'Left-Up Dock', tooltip: 'Dock Left-Up (Top-Left)' },
  'left-down': { short: 'LD', name: 'Left-Down Dock', tooltip: 'Dock Left-Down (Bottom-Left)' },
  'right-up': { short: 'RU', name: 'Right-Up Dock', tooltip: 'Dock Right-Up (Top-Right)' },
  'right-down': { short: 'RD', name: 'Right-Down Dock', tooltip: 'Dock Right-Down (Bottom-Right)' },
  bottom: { short: 'BTM', name: 'Bottom Console Dock', tooltip: 'Dock Bottom Console' },
  float: { short: 'FLT', name: 'Separate Floating Window', tooltip: 'Separate Floating Window' },
};

export interface DockPanel {
  readonly id: PanelId;
  readonly title: string;
  /** On its tab in a zone's own strip. */
  readonly shortTitle: string;
  readonly icon: IconName;
  zone: Zone;
  /** A hidden panel keeps its zone. */
  visible: boolean;
  /** Only the header shows. */
  shaded: boolean;
  /** Its place as a floating window, in pixels of the window. */
  floatRect: Rect;
  /** Its stacking number while it floats. */
  z?: number;
}

export function startPanels(): Record<PanelId, DockPanel> {
  const panel = (id: PanelId, title: string, shortTitle: string, icon: IconName, floatRect: Rect): DockPanel => ({
    id,
    title,
    shortTitle,
    icon,
    zone: HOME_ZONE,
    visible: true,
    shaded: false,
    floatRect,
  });
  return {
    diffs: panel('diffs', 'Differences & DRC', 'Diffs', 'align', { x: 80, y: 120, w: 360, h: 440 }),
    cam: panel('cam', 'CAM / DFM & Stackup', 'CAM', 'pcbCam', { x: 460, y: 120, w: 360, h: 440 }),
    vis: panel('vis', 'Visibility, Color & Align', 'Vis', 'layers', { x: 110, y: 150, w: 330, h: 450 }),
    text: panel('text', 'Text & BOM Diff', 'Text', 'textDiff', { x: 180, y: 180, w: 380, h: 380 }),
    markups: panel('markups', 'Markups & BOM Tally', 'Markups', 'tally', { x: 240, y: 160, w: 350, h: 400 }),
  };
}
