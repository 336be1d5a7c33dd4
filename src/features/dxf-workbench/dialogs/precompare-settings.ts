/*
 * Draws the comparison settings of the pre-compare dialog. Each field takes its value from
 * DXFState and sends a change straight to setDXFSettings, so nothing waits for the start button.
 * Undoing the changes is left to the dialog around it.
 */
import { html, type TemplateResult } from 'lit-html';
import { checkField, numberField, type Option, selectField } from '#ui/controls';
import { setDXFSettings } from '../state/changes';
import { type AlignmentMode, DXFState, roundedTolerance, toleranceUnit } from '../state/state';

const BOX_SIZES: readonly Option<number>[] = [
  { value: 5, label: '5 mils (Fine Box)' },
  { value: 7.5, label: '7.5 mils (Medium)' },
  { value: 10, label: '10 mils (Standard)' },
];

const REGISTRATIONS: readonly Option<AlignmentMode>[] = [
  { value: 'origin', label: 'Shared CAD Origin (0,0)' },
  { value: 'center', label: 'Auto-Center Extents' },
  { value: 'entities', label: 'Auto-Align by Entities' },
];

/**
 * Each setting is used twice, to read DXFState and as the key of the change, so it must be the
 * name of an on/off setting there. The const assertion keeps the names as literal types, which
 * makes a misspelt one fail to compile.
 */
const IGNORE_OPTIONS = [
  { setting: 'ignoreLockedLayers', label: 'Skip Locked Layers in Compare' },
  { setting: 'ignoreText', label: 'Ignore TEXT/MTEXT' },
  { setting: 'ignoreDimensions', label: 'Ignore Dimensions' },
] as const;

/** DXF Studio can set sizes that are not offered here. */
const boxSizesWith = (mils: number): readonly Option<number>[] =>
  BOX_SIZES.some(({ value }) => value === mils) ? BOX_SIZES : [...BOX_SIZES, { value: mils, label: `${mils} mils` }];

/**
 * A tolerance of 0, a negative one or NaN fails the "> 0" test and is dropped, so the stored value
 * stays. Rounding touches only what is shown, as nothing is written until the field changes. A box
 * size of 8 mils set elsewhere gets an option "8 mils" at the end, so the field can show it.
 */
export const compareSettingsSection = (): TemplateResult => html`
  <section class="dxf-section">
    <h3>2. Native Vector Compare Tolerance & Layer Rules</h3>
    <div class="form-grid">
      ${numberField({
        id: 'dxf-pre-tol',
        label: `Vector Tolerance (${toleranceUnit()}):`,
        min: 0.00001,
        step: 0.001,
        value: roundedTolerance(DXFState.compareTol),
        onChange: (compareTol) => compareTol > 0 && setDXFSettings({ compareTol }),
      })}
      ${selectField({
        id: 'dxf-pre-box-mils',
        label: 'Highlight Box Size (Mils):',
        title: 'Stepped small highlight box size along differing lines/curves (Stepped 5-10 mil line boxes)',
        options: boxSizesWith(DXFState.highlightBoxMils),
        value: DXFState.highlightBoxMils,
        onChange: (highlightBoxMils) => setDXFSettings({ highlightBoxMils }),
      })}
      ${selectField({
        id: 'dxf-pre-align',
        label: 'Registration Mode:',
        options: REGISTRATIONS,
        value: DXFState.alignmentMode,
        onChange: (alignmentMode) => setDXFSettings({ alignmentMode }),
      })}
    </div>
    <div class="dxf-checks">
      ${IGNORE_OPTIONS.map(({ setting, label }) =>
        checkField({ label, value: DXFState[setting], onChange: (on) => setDXFSettings({ [setting]: on }) }),
      )}
    </div>
  </section>
`;
