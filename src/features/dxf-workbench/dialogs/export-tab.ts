/*
 * Draws the export tab and its footer around one mutable PageExportChoices object. The caller
 * creates it with newExportChoices and passes the same object to both templates. Each control
 * writes its new value straight into it, and the footer's button hands it to exportDXF, so
 * whatever was chosen last is what gets exported.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { PRESETS } from '#engines/dxf';
import { button, checkField, type Option, selectField } from '#ui/controls';
import type { Modal } from '#ui/modal';
import { unitSystem } from '#ui/unit-system';
import { exportDXF, exportsNativeDrawing } from '../export/export-dxf';
import type { PageExportChoices } from '../export/page-sources';

const UNIT_CHOICES: readonly Option<PageExportChoices['unit']>[] = [
  { value: 'mm', label: 'IPC Metric — Millimeters (mm, $INSUNITS = 4)' },
  { value: 'mils', label: 'IPC English — Mils / Thou (mils, $INSUNITS = 9)' },
  { value: 'in', label: 'IPC English — Inches (in, $INSUNITS = 1)' },
];

/**
 * Each string serves both as the key into PRESETS and as the label, so a scale added here needs an
 * entry there as well.
 */
const SCALE_CHOICES: readonly Option<number>[] = ['1:1', '1:2', '1:5', '1:10', '1:50', '1:100', '1:1000'].map(
  (preset) => ({ value: PRESETS[preset], label: preset === '1:1' ? '1:1 (Full Native Scale)' : preset }),
);

/**
 * The keys must name boolean members of PageExportChoices, because the tab reads and writes
 * choices[key] through them. `as const` keeps them as literal types, so that this is checked.
 */
const LAYER_CHOICES = [
  { key: 'differences', label: 'Include TAVRICK_DIFFS (Scalloped Revision Clouds)' },
  { key: 'markups', label: 'Include TAVRICK_MEASUREMENTS & MARKUPS (Dims, Callouts, Stamps)' },
  { key: 'badges', label: 'Include TAVRICK_BOM (Numbered Inspection Badges)' },
  { key: 'text', label: 'Include TEXT Layer (All Extracted Labels & Notes)' },
] as const;

/**
 * Makes a new object on each call, since the controls change it in place. Inches are never
 * preselected: any unit system other than metric starts with mils.
 */
export const newExportChoices = (): PageExportChoices => ({
  unit: unitSystem() === 'metric' ? 'mm' : 'mils',
  scale: 1,
  differences: true,
  markups: true,
  badges: true,
  text: true,
});

const NATIVE_NOTICE = html`<p class="notice">
  The open DXF drawing is written as it stands, with its edits and in its own unit. The choices below apply when a PDF
  page is converted.
</p>`;

export const exportTab = (choices: PageExportChoices): TemplateResult => html`
  ${exportsNativeDrawing() ? NATIVE_NOTICE : nothing}
  <section class="dxf-section">
    <h3>DXF Units & Scale</h3>
    <div class="form-grid">
      ${selectField({
        label: 'Drawing Units ($INSUNITS):',
        options: UNIT_CHOICES,
        value: choices.unit,
        onChange: (unit) => Object.assign(choices, { unit }),
      })}
      ${selectField({
        label: 'Drawing Scale Factor Preset:',
        options: SCALE_CHOICES,
        value: choices.scale,
        onChange: (scale) => Object.assign(choices, { scale }),
      })}
    </div>
    <p class="muted">A calibrated page is written at its true size. The factor comes on top of that.</p>
  </section>
  <section class="dxf-section">
    <h3>Exported Layers</h3>
    ${LAYER_CHOICES.map(({ key, label }) =>
      checkField({ label, value: choices[key], onChange: (on) => Object.assign(choices, { [key]: on }) }),
    )}
  </section>
`;

export function exportFooter(choices: PageExportChoices, modal: Modal): TemplateResult {
  // The dialog closes before the export begins, so it does not stay open while the file is
  // written. The promise is returned to the button that ran the command.
  const run = (): Promise<void> => {
    modal.close();
    return exportDXF(choices);
  };
  return html`
    ${button({ label: 'Cancel', command: modal.close })}
    ${button({ icon: 'dxfOut', label: 'Export Layered DXF', className: 'btn primary', command: run })}
  `;
}
