/*
 * Builds the ribbon groups for the current layer, canvas background, drawing style and units, and
 * for layer commands. The colour and linetype fields do two jobs: they store the active style in
 * StudioState and restyle the present selection. Choosing a listed colour takes effect at once,
 * whereas the colour picker previews while it moves and is closed by finishColorPick. Units go
 * through an edit of the drawing, because they belong to the document and not to the view.
 */
import { html, type TemplateResult } from 'lit-html';
import { aciToHex, type UnitKey } from '#engines/dxf';
import { setDXFSettings, syncLayerSetsFromParsers } from '#features/dxf-workbench';
import { colorField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { RibbonGroup } from '#ui/ribbon';
import { translatedOptions } from '#ui/translated-options';
import { getActiveParser } from '../../document/active-drawing';
import { edit } from '../../document/edit';
import { StudioState } from '../../document/state';
import { letteredUnit, reletterDimensions } from '../../tools/annotate';
import { activeColorFields } from '../../tools/new-entity';
import { BY_LAYER, including, linetypeChoices } from '../choices';
import { finishColorPick } from '../color-pick';
import { setCurrentLayer } from '../layers/actions';
import { CHANGE_COLOR, previewSelectionColor, restyleSelection, setSelectionLinetype } from '../selection-style';
import { action } from './buttons';

/**
 * A choice without a colour number, like BY_LAYER, so neither may be passed to aciToHex.
 */
const CUSTOM = 'CUSTOM';

const BACKGROUNDS: readonly [string, string][] = [
  ['#0c1017', 'Dark Modelspace'],
  ['#ffffff', 'White Paper'],
  ['#08182b', 'Blueprint Navy'],
];

const COLORS: readonly [string, string][] = [
  [BY_LAYER, 'ByLayer'],
  ['1', '1 Red'],
  ['2', '2 Yellow'],
  ['3', '3 Green'],
  ['4', '4 Cyan'],
  ['5', '5 Blue'],
  ['6', '6 Magenta'],
  ['7', '7 White/Black'],
  ['8', '8 Gray'],
  ['30', '30 Orange'],
  [CUSTOM, 'Custom'],
];

const UNITS: readonly UnitKey[] = ['mm', 'mils', 'in'];

/**
 * Choosing '1' also moves the picker to the hex of that colour number, while ByLayer and Custom
 * leave the picker's last colour alone. The state is written first because activeColorFields is
 * called without being told the choice.
 */
function chooseColor(choice: string): void {
  StudioState.activeColor = choice;
  if (choice !== BY_LAYER && choice !== CUSTOM) StudioState.activeCustomHex = aciToHex(choice, true);
  restyleSelection(CHANGE_COLOR, activeColorFields());
}

/**
 * Switching to CUSTOM keeps the list in step with the picker. The selection is only previewed
 * here, as this can run many times during one pick; onDone ends it.
 */
function pickColor(hex: string): void {
  Object.assign(StudioState, { activeColor: CUSTOM, activeCustomHex: hex });
  previewSelectionColor(hex);
}

/** Says what the numbers mean; nothing is converted. */
export function declareUnit(unit: UnitKey): void {
  edit({
    label: 'Change Units',
    change(drawing) {
      // Has to be read before setUnit, because reletterDimensions needs the former unit and the
      // drawing has the new one by then.
      const former = letteredUnit(drawing);
      drawing.setUnit(unit);
      reletterDimensions(drawing, former);
    },
    toast: `Drawing units set to ${unit.toUpperCase()}.`,
  });
}

function currentLayerField(): TemplateResult {
  // The lock mark is part of the label only; the value stays the bare name that setCurrentLayer
  // expects. With no layers at all, the list falls back to '0', the layer each DXF drawing has by
  // default.
  const options = syncLayerSetsFromParsers().map(({ name, locked }) => ({
    value: name,
    label: locked ? `${name} [LOCKED]` : name,
  }));
  return selectField({
    id: 'dxf-clayer-sel',
    label: t('Layer'),
    title: 'Current Drawing Layer (CLAYER)',
    value: StudioState.currentLayer,
    options: options.length > 0 ? options : [{ value: '0', label: '0' }],
    onChange: setCurrentLayer,
  });
}

const backgroundField = (): TemplateResult =>
  selectField({
    id: 'dxf-st-bg-sel',
    label: t('Canvas'),
    title: 'Modelspace Background',
    value: StudioState.background,
    options: translatedOptions(BACKGROUNDS),
    onChange(background) {
      // Stored twice: this copy is the one the field shows, the next call passes the choice to the
      // workbench settings.
      StudioState.background = background;
      setDXFSettings({ background });
    },
  });

const colorFields = (): TemplateResult => html`
  ${selectField({
    id: 'dxf-st-col-mode',
    label: t('Color'),
    title: 'Active Entity Color',
    value: StudioState.activeColor,
    options: translatedOptions(COLORS),
    onChange: chooseColor,
  })}
  ${colorField({
    id: 'dxf-st-col-pick',
    title: 'Active Entity Color',
    value: StudioState.activeCustomHex,
    onChange: pickColor,
    onDone: finishColorPick,
  })}
`;

const linetypeField = (): TemplateResult =>
  selectField({
    id: 'dxf-st-lt-sel',
    label: t('LType'),
    title: 'Active Linetype',
    value: StudioState.activeLinetype,
    options: linetypeChoices(),
    // With no editable entity selected, the second call makes no edit, so only the linetype for
    // later use changes.
    onChange(linetype) {
      StudioState.activeLinetype = linetype;
      setSelectionLinetype(linetype);
    },
  });

/**
 * Shows mm while no drawing is open. The drawing's own unit is passed to including for the case
 * that it is not among the three offered.
 */
function unitsField(): TemplateResult {
  const value = getActiveParser()?.unitName ?? 'mm';
  const options = UNITS.map((unit) => ({ value: unit, label: unit }));
  return selectField({
    id: 'dxf-st-units-sel',
    label: t('Units'),
    title: 'Drawing Units ($INSUNITS)',
    value,
    options: including(options, value),
    onChange: declareUnit,
  });
}

export const layerGroups = (): RibbonGroup[] => [
  {
    caption: 'Active Layer & Style',
    lines: 2,
    items: [currentLayerField, backgroundField, colorFields, linetypeField, unitsField],
  },
  {
    caption: 'Layer Management',
    items: [
      action('add-lyr', 'dxfNewLayer', 'plus', 'New Layer', 'Create a New Layer', 'newLayer'),
      action('unlock-all', 'dxfUnlockLayers', 'unlock', 'Unlock All', 'Unlock All Layers', 'unlockAll'),
      action('thaw-all', ['dxfAllLayers', true], 'eye', 'All On/Thaw', 'Thaw & Turn On All Layers', 'allOn'),
      action('purge', 'dxfPurgeLayers', 'trash', 'Purge Unused', 'Purge Unused Empty Layers', 'purgeUnused'),
      action(
        'wb-btn',
        ['showDXFWorkbenchModal', 'layers'],
        'gear',
        'Workbench',
        'Open Full DXF Layer & Export Workbench',
        'dxfWorkbench',
      ),
    ],
  },
];
