/*
 * Builds the ribbon groups for preset views, the orbit tool, and the visual style, depth and
 * angles of the 3D view. Preset buttons send a command and light up by comparing their key with
 * StudioState.viewPreset. The fields are functions that read their values when rendered, and style
 * and angle changes are handed to the view modules.
 */
import type { TemplateResult } from 'lit-html';
import { parseDecimal } from '#core/numbers';
import { numeralField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import type { RibbonButton, RibbonGroup } from '#ui/ribbon';
import { translatedOptions } from '#ui/translated-options';
import { StudioState, type ViewAngles, type VisualStyle } from '../../document/state';
import type { ViewPresetKey } from '../../document/tables';
import { discardPictures } from '../../render/frame';
import { setVisualStyle } from '../../view/orientation';
import { angleBinding } from '../view-cube';
import { tool } from './buttons';

const STYLES: readonly [VisualStyle, string][] = [
  ['2d', '2D Wireframe'],
  ['3d_wire', '3D Wireframe'],
  ['3d_shaded', '3D Shaded Extrusion'],
  ['3d_hidden', '3D Hidden-Line'],
];

const view = (preset: ViewPresetKey, label: string, title: string, icon: IconName = 'cube3d'): RibbonButton => ({
  icon,
  label,
  title,
  command: ['dxfViewPreset', preset],
  // Depends on the stored preset alone, so a button stays lit until viewPreset itself changes.
  lit: () => StudioState.viewPreset === preset,
  data: { 'dxf-vpreset': preset },
});

const styleField = (): TemplateResult =>
  selectField({
    id: 'dxf-st-style-sel',
    label: t('Style'),
    value: StudioState.visualStyle,
    options: translatedOptions(STYLES),
    onChange: setVisualStyle,
  });

const depthField = (): TemplateResult =>
  numeralField({
    id: 'dxf-st-3d-depth',
    label: t('Depth'),
    title: 'Default 3D Extrusion Depth for 2D Profiles',
    min: 0,
    max: 200,
    step: 2,
    value: String(StudioState.auto3DDepth),
    // Text that can't be parsed counts as 0, and so does a negative number: "-5" gives 0, "12.5"
    // gives 12.5. The pictures are discarded after the new depth is stored, so that whatever is
    // drawn next uses it.
    onChange(text) {
      StudioState.auto3DDepth = Math.max(0, parseDecimal(text) ?? 0);
      discardPictures();
    },
  });

/**
 * Builds the field's function for one axis, with limits symmetric about zero: yaw and roll run
 * from -180 to 180, pitch from -90 to 90. angleBinding is called at each rendering and spread
 * last, so its properties win over any of the same name.
 */
const angleField = (axis: keyof ViewAngles, label: string, limit: number) => (): TemplateResult =>
  numeralField({ id: `dxf-st-${axis}`, label: t(label), min: -limit, max: limit, step: 5, ...angleBinding(axis) });

export const viewGroups = (): RibbonGroup[] => [
  {
    caption: 'Orthographic 2D / 3D Views',
    items: [
      view('top', 'Top', 'Top 2D Plan View (XY Plane)', 'fit'),
      view('front', 'Front', 'Front 3D Elevation View (XZ Plane)'),
      view('right', 'Right', 'Right Side 3D View (YZ Plane)'),
      view('left', 'Left', 'Left Side 3D View (-YZ Plane)'),
      view('back', 'Back', 'Back 3D Elevation View (-XZ Plane)'),
      view('bottom', 'Bottom', 'Bottom View (-XY Plane)'),
    ],
  },
  {
    caption: 'Isometric, Axonometric & Orbit',
    items: [
      view('sw_iso', 'SW Iso', 'South-West 3D Isometric View'),
      view('se_iso', 'SE Iso', 'South-East 3D Isometric View'),
      view('ne_iso', 'NE Iso', 'North-East 3D Isometric View'),
      view('nw_iso', 'NW Iso', 'North-West 3D Isometric View'),
      view('dimetric', 'Dimetric', 'Dimetric 3D Engineering Projection'),
      view('trimetric', 'Trimetric', 'Trimetric 3D Engineering Projection'),
      tool('orbit', 'orbit3d', 'Orbit', 'Interactive 3D Free Orbit Tool (3DORBIT / Drag on Canvas)'),
    ],
  },
  {
    caption: '3D Visual Style & Angles',
    lines: 2,
    items: [
      { row: [styleField, depthField] },
      { row: [angleField('yaw', 'Yaw°', 180), angleField('pitch', 'Pitch°', 90), angleField('roll', 'Roll°', 180)] },
    ],
  },
];
