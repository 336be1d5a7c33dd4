/*
 * Builds the ribbon groups for exporting, for opening and sending revisions, and for showing two
 * revisions against each other. The mode list folds two pieces of state, the view mode and the
 * active slot, into one choice, which chooseMode splits again. Tints and box size are owned by
 * other features, so the fields read them there and send changes back through setCompareColors or
 * a command.
 */
import type { TemplateResult } from 'lit-html';
import type { Slot } from '#core/slots';
import { CMP, setCompareColors } from '#features/compare';
import { DXFState } from '#features/dxf-workbench';
import { ACT } from '#ui/commands';
import { colorField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { RibbonGroup } from '#ui/ribbon';
import { translatedOptions } from '#ui/translated-options';
import { dropPicks, setActiveSlot } from '../../document/active-drawing';
import { refreshAllUI } from '../../document/events';
import { StudioState, type ViewMode } from '../../document/state';
import { keepFitted } from '../../view/zoom';
import { including } from '../choices';
import { action } from './buttons';

/**
 * 'single' is left out because picking a slot already implies it: 'A' and 'B' each mean the single
 * view on that slot.
 */
type Mode = Slot | Exclude<ViewMode, 'single'>;

const MODES: readonly [Mode, string][] = [
  ['B', 'Edit Revised (Rev B)'],
  ['A', 'Edit Base (Rev A)'],
  ['overlay', 'Vector Diff Overlay (A↔B)'],
  ['side', 'Side-by-Side CAD (A | B)'],
];

const BOX_SIZES_MILS = [5, 7.5, 10];

function chooseMode(mode: Mode): void {
  const isSlot = mode === 'A' || mode === 'B';
  // Must be worked out before viewMode is overwritten, since the old mode is gone afterwards.
  // Going from 'side' to 'A' gives true and ends in keepFitted; going from 'overlay' to 'B' gives
  // false and skips it.
  const changesPaneWidth = (mode === 'side') !== (StudioState.viewMode === 'side');
  StudioState.viewMode = isSlot ? 'single' : mode;
  // Overlay and side-by-side don't set a slot, so the one chosen earlier stays recorded in
  // activeSlot.
  if (isSlot) setActiveSlot(mode);
  dropPicks();
  refreshAllUI();
  if (changesPaneWidth) keepFitted();
}

const modeField = (): TemplateResult =>
  selectField({
    id: 'dxf-st-slot-sel',
    label: t('Mode:'),
    title: 'Active Revision Slot or Native Vector Compare Mode',
    value: StudioState.viewMode === 'single' ? StudioState.activeSlot : StudioState.viewMode,
    options: translatedOptions(MODES),
    onChange: chooseMode,
  });

/**
 * Returns a function, so label and tint are looked up at each rendering. Slot 'A' gives the id
 * dxf-st-col-a and the key tintA, and a change sends that one key alone.
 */
const tintField = (tint: Slot | 'C', label: string, title: string) => (): TemplateResult =>
  colorField({
    id: `dxf-st-col-${tint.toLowerCase()}`,
    label: t(label),
    title,
    value: CMP[`tint${tint}`],
    onChange: (hex) => setCompareColors({ [`tint${tint}`]: hex }),
  });

/**
 * The current size goes to including with a label of its own, for the case that it is none of 5,
 * 7.5 and 10.
 */
function boxSizeField(): TemplateResult {
  const value = DXFState.highlightBoxMils;
  return selectField({
    id: 'dxf-st-box-mils',
    label: t('Box'),
    title: 'Stepped Difference Highlight Box Size (5 mils to 10 mils)',
    value,
    options: including(translatedOptions(BOX_SIZES_MILS.map((mils) => [mils, `${mils} mils`])), value, `${value} mils`),
    onChange: (mils) => ACT.dxfBoxMils(mils),
  });
}

export const compareGroups = (): RibbonGroup[] => [
  {
    caption: 'Deliverables',
    items: [
      action('svg', 'dxfExportSVG', 'dxfOut', 'Export SVG', 'Export CAD Modelspace as Vector SVG (.svg)', 'exportSvg'),
      action('png', 'dxfExportPNG', 'png', 'Export PNG', 'Export Modelspace Snapshot as PNG (.png)', 'exportPng'),
      action(
        'to-pdf',
        'dxfSendToPDFStudio',
        'pdfStudio',
        'To PDF Studio',
        'Convert DXF to Vector PDF & Open in PDF Studio',
        'toPdfStudio',
      ),
    ],
  },
  {
    caption: 'DXF Revisions (A / B)',
    items: [
      action(
        'open-b',
        ['dxfOpen', 'B'],
        'openB',
        'Open Rev B',
        'Open Revised AutoCAD .dxf into Slot B (Rev B)',
        'openRevB',
      ),
      action(
        'precompare',
        'showDXFPreCompareModal',
        'tabCompare',
        'Compare Layers',
        'Choose Which DXF Layers to Compare, Lock or Remove Before Comparing',
        'compareLayers',
      ),
      action('send-cmp', 'dxfSendToCompare', 'sendA', 'To Compare', 'Send Modified DXF to Compare View', 'toCompare'),
    ],
  },
  {
    caption: 'Compare View, Colors & 5-10 Mil Boxes',
    lines: 2,
    items: [
      { row: [modeField, boxSizeField] },
      {
        row: [
          tintField('A', 'Rev A', 'Rev A (Removed) Color'),
          tintField('B', 'Rev B', 'Rev B (Added) Color'),
          tintField('C', 'Common', 'Common (Unchanged) Color'),
        ],
      },
      {
        ...action(
          'box-toggle',
          'dxfToggleDiffBoxes',
          'box',
          'Boxes',
          'Toggle Stepped 5-10 Mil Difference Highlight Boxes On/Off (DIFFBOXES)',
        ),
        // Set after the spread because action provides no lit. As a function it follows
        // showDiffBoxes without the groups being rebuilt.
        lit: () => StudioState.showDiffBoxes,
      },
    ],
  },
];
