/*
 * Builds two ribbon groups: buttons that toggle annotation and inquiry tools, and numeral fields
 * for the settings that tools work with. A field's fixed parts come from a table keyed by
 * parameter, while its value is read from StudioState at the moment the field is rendered. Edits
 * leave as raw text through setToolParameter, so nothing here writes the state directly.
 */
import { html, type TemplateResult } from 'lit-html';
import { numeralField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { RibbonGroup } from '#ui/ribbon';
import { StudioState } from '../../document/state';
import { setToolParameter, type ToolParameter } from '../tool-parameters';
import { tool } from './buttons';

interface ParameterField {
  id: string;
  label?: string;
  title: string;
  min: number;
  max?: number;
  step: number;
}

const ARRAY_SIZE = { title: 'Array Rows × Cols', min: 1, max: 30, step: 1 };

/**
 * The Record type makes the compiler demand an entry for each ToolParameter, so a new parameter
 * can't be left without a field description.
 */
const FIELDS: Record<ToolParameter, ParameterField> = {
  offsetDistance: { id: 'dxf-st-offset-val', label: 'Offset', title: 'Offset Distance', min: 0.1, step: 0.5 },
  filletRadius: { id: 'dxf-st-fillet-val', label: 'Fillet R', title: 'Fillet Arc Radius', min: 0, step: 0.5 },
  chamferDist1: { id: 'dxf-st-chamfer-val', label: 'Chamfer', title: 'Chamfer Distance D1/D2', min: 0.1, step: 0.5 },
  polygonSides: { id: 'dxf-st-poly-sides', label: 'Sides', title: 'Polygon Sides (3..36)', min: 3, max: 36, step: 1 },
  arrayRows: { id: 'dxf-st-arr-r', label: 'Array', ...ARRAY_SIZE },
  arrayCols: { id: 'dxf-st-arr-c', label: '×', ...ARRAY_SIZE },
  textHeight: { id: 'dxf-st-texth-val', label: 'Text H', title: 'Default Text Height', min: 0.5, step: 0.5 },
};

function parameterField(parameter: ToolParameter): TemplateResult {
  const field = FIELDS[parameter];
  const value = StudioState[parameter];
  // A fractional step marks a length, a whole step a count. A length of 5 is shown as "5.0" and
  // 2.5 as "2.5", while 6 polygon sides stay "6". Changing a step to 1 or more therefore also
  // changes how the value is written.
  const isLength = field.step < 1;
  return numeralField({
    ...field,
    label: field.label && t(field.label),
    value: isLength && Number.isInteger(value) ? `${value}.0` : String(value),
    onChange: (text) => setToolParameter(parameter, text),
  });
}

/**
 * The parameter items are arrow functions, so StudioState is read when one is called, not once
 * when the groups are built.
 */
export const annotateGroups = (): RibbonGroup[] => [
  {
    caption: 'Dimension, Annotate & Inquiry',
    items: [
      tool('text', 'text', 'Text', 'Insert CAD Text / MText (T)', 'textTab'),
      tool('dim', 'dim', 'Linear Dim', 'Place Linear Dimension (DLI)', 'dimTool'),
      tool('dimang', 'dimAng', 'Angle°', 'Place 3-Point Angular Dimension (DAN)'),
      tool('dimrad', 'dimRad', 'Radius', 'Place Radial Dimension on Circle/Arc (DRA)'),
      tool('dimdia', 'dimDia', 'Diameter', 'Place Diameter Dimension on Circle/Arc (DDI)'),
      tool('leader', 'callout', 'Leader', 'Place Arrow Callout Leader (LE)'),
      tool('hatch', 'hatch', 'Hatch', 'Draw Solid / Hatch Fill Boundary (H)', 'hatchTool'),
      tool('point', 'point', 'Point', 'Place CAD Point (PO)', 'pointTool'),
      tool('insert', 'blockLib', 'Block', 'Insert Block Reference (I)', 'blockTool'),
      tool('measure', 'dist', 'Dist', 'High-Precision Distance & Angle Inquiry (DIST / DI)'),
    ],
  },
  {
    caption: 'Precision Parameters',
    items: [
      () => parameterField('offsetDistance'),
      () => parameterField('filletRadius'),
      () => parameterField('chamferDist1'),
      () => parameterField('polygonSides'),
      () => html`<span class="dxf-array-size">${parameterField('arrayRows')}${parameterField('arrayCols')}</span>`,
      () => parameterField('textHeight'),
    ],
  },
];
