/*
 * Holds the ready-made dock arrangements and writes a chosen one into a layout. Each preset maps
 * zones to ordered panel lists, and arrangeByPreset walks the zones, moving the listed panels and
 * setting the front tab of each dock. It changes the given layout in place and announces nothing,
 * so redrawing is up to the caller. Every preset names all five panels exactly once, which is what
 * keeps a panel from staying behind where the former layout had it.
 */
import type { Rect } from '#core/geometry';
import type { DockLayout } from './layout';
import { type PanelId, ZONES, type Zone } from './panels';

interface Preset {
  id: string;
  name: string;
  description: string;
  /** The first panel of a zone is the one in front. */
  zones: Partial<Record<Zone, readonly PanelId[]>>;
  /**
   * Takes the window's width so that windows can be placed from its right edge. Panels left out of
   * the result keep the rectangle they have.
   */
  floatRects?(windowWidth: number): Partial<Record<PanelId, Rect>>;
}

/**
 * Keeps windows that are placed from the right edge from starting left of this in a narrow window.
 */
const LEAST_FLOAT_X = 20;

/** The first also stands for any id that is not known. */
export const PRESETS: readonly Preset[] = [
  {
    id: 'dock-right-split',
    name: 'Right Split (Up / Down)',
    description: 'Diffs (Right-Up) + CAM/DFM, Visibility & Markups (Right-Down)',
    zones: { 'right-up': ['diffs'], 'right-down': ['cam', 'vis', 'text', 'markups'] },
  },
  {
    id: 'dock-quad',
    name: 'Dual-Side Quad (LU/LD + RU/RD)',
    description: 'Visibility (Left-Up) + Markups (Left-Down) + Diffs (Right-Up) + CAM (Right-Down)',
    zones: { 'left-up': ['vis'], 'left-down': ['markups'], 'right-up': ['diffs'], 'right-down': ['cam', 'text'] },
  },
  {
    id: 'dock-left-split',
    name: 'Left Split + Right Inspector',
    description: 'Diffs (Left-Up) + CAM/DFM (Left-Down) + Visibility (Right-Up) + Text (Right-Down)',
    zones: { 'left-up': ['diffs'], 'left-down': ['cam'], 'right-up': ['vis'], 'right-down': ['text', 'markups'] },
  },
  {
    id: 'dock-bottom-console',
    name: 'Bottom Console (3-Side EDA)',
    description: 'Visibility (Left-Up) + Diffs (Right-Up) + CAM (Right-Down) + Text/Markups (Bottom)',
    zones: { 'left-up': ['vis'], 'right-up': ['diffs'], 'right-down': ['cam'], bottom: ['text', 'markups'] },
  },
  {
    id: 'dock-floating',
    name: 'Detach All as Separate Floating Windows',
    description: 'Pop out Diffs, CAM/DFM & Visibility into independent movable windows',
    zones: { 'right-up': ['text'], 'right-down': ['markups'], float: ['diffs', 'cam', 'vis'] },
    // At a width of 1440, diffs starts at 1050 and cam at 670; cam ends at 1030, which leaves 20
    // pixels between them. At a width of 700, cam would start at -70 and is held at 20, while
    // diffs starts at 310.
    floatRects: (windowWidth) => ({
      diffs: { x: Math.max(LEAST_FLOAT_X, windowWidth - 390), y: 110, w: 365, h: 410 },
      cam: { x: Math.max(LEAST_FLOAT_X, windowWidth - 770), y: 110, w: 360, h: 410 },
      vis: { x: 24, y: 110, w: 330, h: 440 },
    }),
  },
  {
    id: 'classic-tabbed',
    name: 'Single Right Dock (Tabbed)',
    description: 'Stack all panels as tabs inside the right dock',
    zones: { 'right-up': ['diffs', 'cam', 'vis', 'text', 'markups'] },
  },
];

/**
 * Zones are visited in the order of ZONES, whatever order the preset lists them in. activePreset
 * takes the requested id, not that of the preset found, so the two differ when the fallback is
 * used.
 */
export function arrangeByPreset(layout: DockLayout, presetId: string, windowWidth: number): void {
  const preset = PRESETS.find(({ id }) => id === presetId) ?? PRESETS[0];
  const floatRects = preset.floatRects?.(windowWidth);
  layout.activePreset = presetId;
  for (const zone of ZONES) {
    const ids = preset.zones[zone];
    if (!ids) continue;
    // Floating windows have no front tab, so float has no entry here. Docks that the preset does
    // not name keep their former entry. For dock-right-split, right-up gets diffs and right-down
    // gets cam.
    if (zone !== 'float') layout.zoneActivePanel[zone] = ids[0];
    for (const id of ids) {
      const panel = layout.panels[id];
      // Assigning into the existing object keeps references to the panel valid. A panel that was
      // hidden or shaded comes back open, and its stacking number z is left as it was.
      Object.assign(panel, { zone, visible: true, shaded: false, floatRect: floatRects?.[id] ?? panel.floatRect });
    }
  }
}
