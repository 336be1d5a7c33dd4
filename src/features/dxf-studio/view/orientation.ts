/** The view angles and the visual style. */
import { clamp } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { announceChange } from '#features/dxf-workbench';
import { currentView } from '#ui/views';
import { getActiveParser } from '../document/active-drawing';
import { activeOrBlankDrawing } from '../document/blank';
import { logCommand } from '../document/command-log';
import { refreshAllUI } from '../document/events';
import { StudioState, type ViewAngles, type VisualStyle } from '../document/state';
import { isViewPresetKey, VIEW_PRESETS, type ViewPresetKey } from '../document/tables';
import { FLAT_ANGLE, is3DViewActive } from './viewport';
import { center3DPivotInViewport, zoomExtents } from './zoom';

const VISUAL_STYLES: readonly VisualStyle[] = ['2d', '3d_wire', '3d_shaded', '3d_hidden'];

/** Something with height to look at on a blank sheet. */
function referenceSolids(): DXFEntity[] {
  const post = (_id: string, cx: number, cy: number): DXFEntity => ({
    _id,
    type: 'CIRCLE',
    layer: 'MOUNTING_HOLES',
    cx,
    cy,
    r: 8,
    thickness: 12,
  });
  const layer = 'CONNECTOR_CUTOUTS';
  return [
    post('ref_c1', 20, 20),
    post('ref_c2', 180, 20),
    post('ref_c3', 180, 120),
    post('ref_c4', 20, 120),
    { _id: 'ref_boss', type: 'CIRCLE', layer, cx: 100, cy: 70, r: 28, thickness: 18 },
    {
      _id: 'ref_slot',
      type: 'LWPOLYLINE',
      layer,
      closed: true,
      thickness: 24,
      points: [
        [76, 54, 0],
        [124, 54, 0],
        [124, 86, 0],
        [76, 86, 0],
      ],
    },
  ];
}

/** Turning an empty editor would show nothing, so it gets a blank sheet with a few solids. */
function ensure3DModelspaceReady(): DXFParser | null {
  if (getActiveParser() || currentView() !== 'dxf') return getActiveParser();
  const drawing = activeOrBlankDrawing();
  drawing?.entities.push(...referenceSolids());
  zoomExtents();
  announceChange('edit');
  return drawing;
}

function turnTo(viewPreset: ViewPresetKey | 'custom', { yaw, pitch, roll }: ViewAngles): void {
  Object.assign(StudioState, { viewPreset, yaw, pitch, roll });
  center3DPivotInViewport();
}

const looksDown = (): boolean => Math.abs(StudioState.yaw) < FLAT_ANGLE && Math.abs(StudioState.pitch) < FLAT_ANGLE;

/** False, with nothing changed, for a name that is no preset. */
export function setViewPreset(name?: string | null): boolean {
  const key = (name || 'top').toLowerCase();
  if (!isViewPresetKey(key)) return false;
  const preset = VIEW_PRESETS[key];
  ensure3DModelspaceReady();
  turnTo(key, preset);
  if (key === 'top' && StudioState.visualStyle === '3d_shaded') StudioState.visualStyle = '2d';
  if (key !== 'top' && StudioState.visualStyle === '2d') StudioState.visualStyle = '3d_shaded';
  refreshAllUI();
  logCommand(`View preset set to ${preset.label} (Yaw=${preset.yaw}°, Pitch=${fixed(preset.pitch, 1)}°).`);
  return true;
}

export function setViewAngles(yaw: number, pitch: number, roll = 0): ViewAngles {
  const angles = { yaw: yaw % 360 || 0, pitch: clamp(pitch, -180, 180) || 0, roll: roll % 360 || 0 };
  ensure3DModelspaceReady();
  turnTo('custom', angles);
  if (is3DViewActive() && StudioState.visualStyle === '2d') StudioState.visualStyle = '3d_shaded';
  refreshAllUI();
  return angles;
}

/** A name that is no style means "2d". Seen from straight above, a 3D style shows nothing new, so the view tilts. */
export function setVisualStyle(name: string): VisualStyle {
  const style = VISUAL_STYLES.find((known) => known === name) ?? '2d';
  ensure3DModelspaceReady();
  StudioState.visualStyle = style;
  if (style !== '2d' && looksDown()) turnTo('sw_iso', VIEW_PRESETS.sw_iso);
  refreshAllUI();
  logCommand(`Visual style set to ${style.toUpperCase()}.`);
  return style;
}

/** Gives the orbit tool a view worth turning: tilted, shaded and centred. */
export function prepareOrbit(): void {
  ensure3DModelspaceReady();
  if (looksDown()) turnTo('sw_iso', VIEW_PRESETS.sw_iso);
  if (StudioState.visualStyle === '2d') StudioState.visualStyle = '3d_shaded';
  center3DPivotInViewport();
}
