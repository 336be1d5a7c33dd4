/*
 * Builds the two form sections of a CAM setup, one for units and coordinate format, one for
 * compare mode, alignment and rules. Both exported functions take the same mutable draft, fill the
 * controls from it and return lit-html templates. The handlers written here put a choice straight
 * into the draft or its settings and ask for no redraw themselves. A control that depends on
 * another, such as a rule field on the chosen units, therefore gets its new input when its section
 * is built again.
 */
import { html, type TemplateResult } from 'lit-html';
import { SLOTS } from '#core/slots';
import { selectField } from '#ui/controls';
import type { UnitSystem } from '#ui/unit-system';
import { settingsOfClass } from '../state/rules';
import type { CoordFormat } from '../state/state';
import { classOptions } from '../view/ipc-classes';
import {
  type Choices,
  COORDINATE_FORMATS,
  draftCheck,
  draftSelect,
  optionsOf,
  ruleField,
} from '../view/setting-fields';
import { type SetupDraft, unitsOf } from './draft';

const unitChoice = (draft: SetupDraft): TemplateResult =>
  selectField({
    id: 'cam-pre-units',
    label: 'Are these CAM layers in Metric (mm) or English (mils / inches)?',
    value: unitsOf(draft),
    options: optionsOf<UnitSystem>([
      ['english', 'IPC English / Imperial — Mils & Inches (1 in = 1000 mil)'],
      ['metric', 'IPC Metric / SI — Millimeters & Microns (1 mm = 39.37 mil)'],
    ]),
    // Goes to the draft itself, not to its settings. The select reads back through unitsOf(draft),
    // as the rule fields of modeSection do.
    onChange: (chosenUnits) => Object.assign(draft, { chosenUnits }),
  });

export function formatSection(draft: SetupDraft): TemplateResult {
  const { settings } = draft;
  // The setting's key and the element's id both come from the slot: A gives unitsOverrideA and
  // cam-pre-units-a.
  const overrides = SLOTS.map((slot) =>
    draftSelect(
      settings,
      `unitsOverride${slot}`,
      `cam-pre-units-${slot.toLowerCase()}`,
      `Rev ${slot} File Unit Override:`,
      [
        ['AUTO', 'Auto Header (Fallback to Selected)'],
        ['ENGLISH', 'Force English (IN / MILS)'],
        ['METRIC', 'Force Metric (MM)'],
      ],
    ),
  );
  const zeros = draftSelect(settings, 'zeroSuppression', 'cam-pre-zeros', 'Zero Suppression:', [
    ['AUTO', 'Auto (%FS / M48)'],
    ['L', 'Leading Zeros (LZ)'],
    ['T', 'Trailing Zeros (TZ)'],
    ['D', 'Explicit Decimal'],
  ]);
  // Cuts each entry down to the value and label pair that a choice consists of, in the order of
  // the list.
  const formats: Choices<CoordFormat> = COORDINATE_FORMATS.map(([value, label]) => [value, label]);
  const digits = draftSelect(settings, 'coordFormat', 'cam-pre-fmt', 'Integer.Decimal (M.N):', formats);
  const mode = draftSelect(settings, 'coordMode', 'cam-pre-coordmode', 'Coordinate Mode:', [
    ['AUTO', 'Auto (G90 / G91)'],
    ['A', 'Absolute (G90)'],
    ['I', 'Incremental (G91)'],
  ]);
  return html`<section class="card cam-section">
    <h3>1. Confirm Measurement Units (Metric vs. English) & Format</h3>
    <div class="form-grid cam-key-question">${unitChoice(draft)}</div>
    <div class="form-grid cam-halves">${overrides}</div>
    <div class="form-grid cam-thirds">${zeros}${digits}${mode}</div>
  </section>`;
}

const classChoice = ({ settings }: SetupDraft): TemplateResult =>
  selectField({
    id: 'cam-pre-ipc',
    label: 'IPC DFM / DRC Class:',
    value: settings.ipcClass,
    options: classOptions('setup'),
    // Merges every field that settingsOfClass returns, so rule values among them replace what was
    // set before, and fields it does not return stay as they are.
    onChange: (ipcClass) => Object.assign(settings, settingsOfClass(ipcClass)),
  });

export function modeSection(draft: SetupDraft): TemplateResult {
  // The draft's own object, not a copy: classChoice(draft) writes into the same settings that the
  // other controls are given.
  const { settings } = draft;
  const stackMode = draftSelect(
    settings,
    'stackCompareMode',
    'cam-pre-stackmode',
    'Multi-Layer Compare Mode (1–100+ Layers):',
    [
      ['multipage', 'Layer-by-Layer (1 CAM File = 1 Page, 1..100+ Layers)'],
      ['composite', 'Composite Stackup (Merge Checked Layers onto 1 Sheet)'],
      ['single', 'Single Active Layer Pair Only'],
    ],
  );
  const alignment = draftSelect(settings, 'alignmentMode', 'cam-pre-align', 'Board Datum / Registration Alignment:', [
    ['origin', 'Shared Physical Origin (Datum 0,0)'],
    ['center', 'Align by Board Extents / Outline Center'],
    ['autoalign', 'Sub-Pixel Auto-Align After Compare'],
  ]);
  // With `as const` each name stays a literal type instead of widening to string, so it can still
  // be checked as a rule's key. The unit is the draft's at the time the section is built.
  const rules = [
    { id: 'cam-pre-tol', labelId: 'cam-pre-tol-lbl', label: 'Compare Tol', name: 'compareTolMils' as const },
    { id: 'cam-pre-clr', labelId: 'cam-pre-clr-lbl', label: 'Min Clearance', name: 'minClearanceMils' as const },
  ].map((field) => ruleField(settings.customRules, unitsOf(draft), field));
  return html`<section class="card cam-section">
    <h3>2. Stackup Compare Mode, Polarity, Alignment & IPC Rules</h3>
    <div class="form-grid cam-wide-narrow">${stackMode}${alignment}</div>
    <div class="form-grid cam-thirds">${classChoice(draft)}${rules}</div>
    <div class="form-grid cam-wide-narrow">
      ${draftCheck(settings, 'autoMirrorBottom', 'cam-pre-automirror', 'Auto-Mirror Bottom Layers (GBL/GBS/GBO)')}
      ${draftCheck(settings, 'mirrorX', 'cam-pre-mirror', 'Mirror All Layers (Flip X)')}
      ${draftCheck(settings, 'invertPolarity', 'cam-pre-neg', 'Negative Plane (%LPC*%)')}
      ${draftCheck(settings, 'runDFMOnCompare', 'cam-pre-rundfm', 'Run IPC DFM / Clearance Check')}
    </div>
  </section>`;
}
