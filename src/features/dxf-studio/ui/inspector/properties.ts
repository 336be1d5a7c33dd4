import { html, nothing, type TemplateResult } from 'lit-html';
import { fixed, parseDecimal } from '#core/numbers';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import type { CommandRef } from '#ui/commands';
import { button, colorField, numeralField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import { translatedOptions } from '#ui/translated-options';
import { LINEWEIGHTS } from '../../document/tables';
import { getEntityStrokeColor } from '../../render/style';
import { LAYER_COLOR } from '../../tools/new-entity';
import { BY_LAYER, including, linetypeChoices } from '../choices';
import { finishColorPick } from '../color-pick';
import { previewSelectionColor, restyleSelection, setSelectionLinetype } from '../selection-style';
import { moveSelectionToLayer, setSelectionElevation, setSelectionThickness } from './edits';
import { geometryFields } from './geometry-fields';

const LINEWEIGHT_BY_LAYER = -1;

function layerField(drawing: DXFParser, { layer }: DXFEntity, disabled: boolean): TemplateResult {
  const options = [...drawing.layers.keys()].map((name) => ({ value: name, label: name }));
  return selectField({
    id: 'dxf-prop-layer',
    label: t('CAD Layer'),
    disabled,
    value: layer,
    options: including(options, layer),
    onChange: moveSelectionToLayer,
  });
}

const colorFields = (drawing: DXFParser, lead: DXFEntity, disabled: boolean): TemplateResult => html`
  <div class="row">
    ${colorField({
      id: 'dxf-prop-col',
      label: t('Color Override'),
      disabled,
      value: lead.customHex || getEntityStrokeColor(lead, drawing, true),
      onChange: previewSelectionColor,
      onDone: finishColorPick,
    })}
    ${button({
      id: 'dxf-prop-bylayer',
      label: t('ByLayer'),
      className: 'btn small',
      disabled,
      command: () => restyleSelection('Reset Color to ByLayer', LAYER_COLOR),
    })}
  </div>
`;

function linetypeField({ linetype }: DXFEntity, disabled: boolean): TemplateResult {
  const value = linetype?.toUpperCase() || BY_LAYER;
  const options = including(linetypeChoices(), value);
  return selectField({
    id: 'dxf-prop-ltype',
    label: t('Linetype'),
    disabled,
    value,
    options,
    onChange: setSelectionLinetype,
  });
}

function lineweightField(lead: DXFEntity, disabled: boolean): TemplateResult {
  const value = Math.max(LINEWEIGHT_BY_LAYER, lead.lineweight ?? LINEWEIGHT_BY_LAYER);
  const options = [
    ...translatedOptions([[LINEWEIGHT_BY_LAYER, 'ByLayer']]),
    ...LINEWEIGHTS.filter((weight) => weight.value > 0),
  ];
  return selectField({
    id: 'dxf-prop-lw',
    label: t('Lineweight'),
    disabled,
    value,
    options: including(options, value, `${fixed(value / 100, 2)} mm`),
    onChange: (lineweight) => restyleSelection('Change Entity Lineweight', { lineweight }),
  });
}

const heightFields = (lead: DXFEntity, disabled: boolean): TemplateResult[] => [
  numeralField({
    id: 'dxf-prop-elev',
    label: t('Z Elevation'),
    step: 0.5,
    disabled,
    value: fixed(lead.elevation ?? (lead.type === 'CIRCLE' ? lead.z : undefined) ?? 0, 2),
    onChange: (text) => setSelectionElevation(parseDecimal(text) ?? 0),
  }),
  numeralField({
    id: 'dxf-prop-thk',
    label: t('3D Thickness'),
    step: 1,
    disabled,
    value: fixed(lead.thickness ?? 0, 2),
    onChange: (text) => setSelectionThickness(parseDecimal(text) ?? 0),
  }),
];

function quickActions(count: number, disabled: boolean): TemplateResult {
  const action = (id: string, icon: IconName, label: string, command: CommandRef, className?: string) =>
    button({ id: `dxf-prop-${id}-btn`, icon, label, command, className, disabled });
  return html`
    <section>
      <h3>${t('Quick Entity Actions')}</h3>
      <div class="dxf-quick-actions">
        ${action('move', 'move', t('Move', 'moveTool'), ['dxfTool', 'move'])}
        ${action('copy', 'copy', t('Duplicate'), 'dxfDuplicate')}
        ${action('rot', 'rotR', t('Rotate 90°'), 'dxfRotate90')}
        ${action('exp', 'explode', t('Explode', 'explodeTool'), 'dxfExplode')}
        ${action('del', 'trash', `Delete Selected (${count})`, 'dxfErase', 'btn danger')}
      </div>
    </section>
  `;
}

/** The first of the selection, in drawing order, fills the rows; its layer's lock disables them all. */
export function propertiesForm(drawing: DXFParser, selection: readonly DXFEntity[]): TemplateResult {
  const [lead] = selection;
  const isSingle = selection.length === 1;
  const locked = isLayerLocked(lead.layer);
  return html`
    <section>
      <div class="row">
        <h3 class="grow">${isSingle ? `${lead.type} Properties` : `Selected (${selection.length} Entities)`}</h3>
        ${locked ? html`<span class="badge tone-warning">LAYER LOCKED</span>` : nothing}
      </div>
      ${layerField(drawing, lead, locked)}${colorFields(drawing, lead, locked)}
      ${linetypeField(lead, locked)}${lineweightField(lead, locked)}${heightFields(lead, locked)}
    </section>
    ${
      isSingle
        ? html`<section><h3>Geometry Coordinates (${drawing.unitName})</h3>${geometryFields(lead, drawing.unitName, locked)}</section>`
        : nothing
    }
    ${quickActions(selection.length, locked)}
  `;
}
