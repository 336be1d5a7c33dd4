/*
 * Renders the floating bar that shows and changes the direction of view. Each render reads the
 * angles, the preset and the active tool from StudioState, so the templates hold no copy of them.
 * Buttons go out as commands, while a typed angle goes straight to setViewAngles, which writes the
 * state and refreshes the interface. The one thing remembered here is whether a view other than
 * the plan has been shown, which decides the text on the cube's face.
 */
import { html, type TemplateResult } from 'lit-html';
import { fixed, parseDecimal } from '#core/numbers';
import { perform } from '#ui/commands';
import { button, numeralField } from '#ui/controls';
import { StudioState, type ViewAngles } from '../document/state';
import { isViewPresetKey, VIEW_PRESETS, type ViewPresetKey } from '../document/tables';
import { setViewAngles } from '../view/orientation';
import { is3DViewActive } from '../view/viewport';

type Axis = keyof ViewAngles;

const PRESETS: readonly [preset: ViewPresetKey, label: string, title: string][] = [
  ['top', 'TOP', 'Top 2D Plan View (XY)'],
  ['front', 'FRONT', 'Front 3D Elevation (XZ)'],
  ['right', 'RIGHT', 'Right Side 3D View (YZ)'],
  ['left', 'LEFT', 'Left Side 3D View (-YZ)'],
  ['sw_iso', 'SW ISO', 'SW 3D Isometric View'],
  ['se_iso', 'SE ISO', 'SE 3D Isometric View'],
  ['ne_iso', 'NE ISO', 'NE 3D Isometric View'],
  ['nw_iso', 'NW ISO', 'NW 3D Isometric View'],
];

const AXES: readonly [axis: Axis, label: string, title: string][] = [
  ['yaw', 'Y°', '3D Yaw Angle (°)'],
  ['pitch', 'P°', '3D Pitch Angle (°)'],
  ['roll', 'R°', '3D Roll Angle (°)'],
];

/** The cube turns by these shares of the view's angles, so that its label stays legible. */
const TILT = { pitch: 0.45, yaw: -0.65 };

/** Until a view is chosen, the face names no preset. */
let hasLeftPlan = false;

/** The value and the handler of a field for one view angle. */
export const angleBinding = (axis: Axis) => ({
  value: String(Math.round(StudioState[axis])),
  onChange(text: string): void {
    // The spread supplies the two angles that were not typed, unrounded, although the fields show
    // whole degrees. Text that is no number counts as 0. setViewAngles then wraps or clamps the
    // result, so a yaw of 400 becomes 40 and a pitch of 200 becomes 180.
    const angles: ViewAngles = { ...StudioState, [axis]: parseDecimal(text) ?? 0 };
    setViewAngles(angles.yaw, angles.pitch, angles.roll);
  },
});

function faceLabel(): string {
  const { viewPreset } = StudioState;
  // Set while rendering and never cleared: back in the plan view, the face then shows the first
  // word of the preset's label instead of TOP 2D.
  hasLeftPlan ||= viewPreset !== 'top';
  if (hasLeftPlan && isViewPresetKey(viewPreset)) return VIEW_PRESETS[viewPreset].label.split(' ')[0].toUpperCase();
  return is3DViewActive() ? '3D ORBIT' : 'TOP 2D';
}

function cubeButton(): TemplateResult {
  const { pitch, yaw } = StudioState;
  // With a pitch of 60 and a yaw of 40, the cube tilts by 27° and turns by -26°; roll leaves it
  // alone.
  const tilt = `rotateX(${fixed(pitch * TILT.pitch, 1)}deg) rotateZ(${fixed(yaw * TILT.yaw, 1)}deg)`;
  return html`<button
    type="button"
    id="dxf-vc-cube-btn"
    title="Click to toggle 2D Top / 3D SW Isometric · Alt+Drag on Canvas to Free Orbit"
    @click=${() => perform('dxfToggle3D')}
  ><span id="dxf-vc-cube-svg" .style=${`transform:${tilt}`}><span id="dxf-vc-face-lbl">${faceLabel()}</span></span></button>`;
}

const presetButtons = (): TemplateResult[] =>
  PRESETS.map(([preset, label, title]) =>
    button({
      label,
      title,
      className: 'btn quiet small',
      lit: StudioState.viewPreset === preset,
      data: { 'vc-preset': preset },
      command: ['dxfViewPreset', preset],
    }),
  );

export const viewCube = (): TemplateResult => html`
  <div id="dxf-viewcube-hud" class="floating-bar" role="group" aria-label="View direction">
    ${cubeButton()}
    <div class="dxf-vc-presets">${presetButtons()}</div>
    <div class="dxf-vc-angles">
      ${AXES.map(([axis, label, title]) => numeralField({ id: `dxf-vc-${axis}`, label, title, step: 15, ...angleBinding(axis) }))}
      ${button({
        id: 'dxf-vc-orbit-btn',
        label: '↻ ORBIT',
        title: 'Interactive 3D Free Orbit Tool',
        className: 'btn quiet small',
        lit: StudioState.activeTool === 'orbit',
        data: { 'dxf-tool': 'orbit' },
        command: ['dxfToggleTool', 'orbit'],
      })}
    </div>
  </div>
`;
