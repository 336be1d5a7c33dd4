/*
 * Draws the first tab of the workbench: how coordinates are read, and how the board is displayed.
 * Most controls write straight into the draft they are given, so nothing on the board changes
 * until that draft is saved. The unit select is the exception and reports to the caller through
 * onUnits. Nothing is remembered between draws; the draft and the shared unit system supply the
 * values.
 */
import { html, type TemplateResult } from 'lit-html';
import { selectField } from '#ui/controls';
import { type UnitSystem, unitSystem } from '#ui/unit-system';
import type { CoordFormat } from '../state/state';
import { type Choices, COORDINATE_FORMATS, draftCheck, draftSelect, optionsOf } from '../view/setting-fields';
import type { WorkbenchDraft } from './draft';

function readingSection(draft: WorkbenchDraft, onUnits: (system: UnitSystem) => void): TemplateResult {
  // A plain select and not a draftSelect, because the unit system is no member of the draft. Its
  // value comes from the shared setting, and a choice takes effect without the footer.
  const units = selectField({
    id: 'cam-wb-units',
    label: 'Primary Measurement & IPC Unit System:',
    value: unitSystem(),
    options: optionsOf<UnitSystem>([
      ['english', 'IPC English / Imperial (mils & inches — 1 in = 1000 mil)'],
      ['metric', 'IPC Metric / SI (millimeters & microns — 1 mm = 39.37 mil)'],
    ]),
    onChange: onUnits,
  });
  // The list of choices is checked against the draft's own type for this member, so a value the
  // settings do not know fails to compile.
  const zeros = draftSelect(draft, 'zeroSuppression', 'cam-wb-zeros', 'Zero Suppression (Gerber RS-274X / Excellon):', [
    ['AUTO', 'Auto-Detect from %FS / M48 Header (Recommended)'],
    ['L', 'Leading Zeros Omitted (LZ / %FSLA)'],
    ['T', 'Trailing Zeros Omitted (TZ / %FSTA)'],
    ['D', 'Explicit Decimal / No Suppression'],
  ]);
  // Each format carries a brief and a full wording; the brief one is skipped here. The '2.4' entry
  // becomes the pair of '2.4' and its longer label, which is the shape draftSelect expects.
  const formats: Choices<CoordFormat> = COORDINATE_FORMATS.map(([value, , label]) => [value, label]);
  const digits = draftSelect(draft, 'coordFormat', 'cam-wb-fmt', 'Coordinate Integer.Decimal Format (M.N):', formats);
  const mode = draftSelect(draft, 'coordMode', 'cam-wb-coordmode', 'Coordinate Mode:', [
    ['AUTO', 'Auto-Detect (Absolute G90 / Incremental G91)'],
    ['A', 'Absolute Coordinates (G90 / %FS..A)'],
    ['I', 'Incremental Coordinates (G91 / %FS..I)'],
  ]);
  return html`<section class="card cam-section">
    <h3>IPC Unit System & Coordinate Format</h3>
    <div class="form-grid cam-halves">${units}${zeros}${digits}${mode}</div>
  </section>`;
}

/**
 * The render mode here waits in the draft, unlike the select in the sidebar pane, which applies
 * its choice at once.
 */
function displaySection(draft: WorkbenchDraft): TemplateResult {
  const renderMode = draftSelect(draft, 'renderMode', 'cam-wb-rendermode', 'PCB CAM Aperture & Trace Render Mode:', [
    ['fill', 'Filled Mode (True Aperture Width & Copper Pour)'],
    ['outline', "Outline / Wireframe Mode ('W' Mode)"],
    ['skeleton', 'Centerline / Skeleton Mode (1px Vector Path + Flash Cross)'],
  ]);
  const theme = draftSelect(draft, 'pcbTheme', 'cam-wb-theme', 'PCB Color Palette / Soldermask Theme:', [
    ['standard', 'Industrial Green Soldermask & Gold ENIG'],
    ['camDark', 'CAM Classic Black / Red / Green / Yellow'],
    ['blueCAD', 'High-Contrast Blue Soldermask'],
    ['matteBlack', 'Matte Black Stealth Substrate'],
  ]);
  return html`<section class="card cam-section">
    <h3>PCB CAM Display, Polarity & Substrate Theme</h3>
    <div class="form-grid cam-halves">
      ${renderMode}${theme}
      ${draftCheck(draft, 'mirrorX', 'cam-wb-mirror', 'Mirror Layer Horizontally (Flip Bottom Copper GBL / Silk GBO)')}
      ${draftCheck(draft, 'invertPolarity', 'cam-wb-neg', 'Invert Polarity (Negative Plane %LPC*%)')}
      ${draftCheck(draft, 'showOrigin', 'cam-wb-origin', 'Show Board Extents & Datum Origin Box')}
      ${draftCheck(draft, 'showDrillRings', 'cam-wb-drillrings', 'Highlight Plated Drill Target Rings')}
    </div>
  </section>`;
}

/**
 * The controls change the draft in place, so the caller has to pass the same object on each draw.
 * A copy would take the edits and lose them.
 */
export const formatTab = (draft: WorkbenchDraft, onUnits: (system: UnitSystem) => void): TemplateResult =>
  html`${readingSection(draft, onUnits)}${displaySection(draft)}`;
