/** The inks, view aids, detection thresholds and alignment of Compare in one place. It keeps no state of its own. */
import { html, type TemplateResult } from 'lit-html';
import {
  addComparePane,
  applyPalette,
  compareChanged,
  compareParams,
  currentPalette,
  type Ink,
  type NudgeStep,
  opacityField,
  PALETTES,
  setAnalysisSettings,
  setLayerVisibility,
  shownNudge,
  tintField,
} from '#features/compare';
import { QV_MEASURE, toolChanged } from '#features/markup';
import { THRESHOLDS } from '#platform/preferences';
import { callCommand } from '#ui/commands';
import { button, checkField, selectField, sliderField } from '#ui/controls';
import { t, tOption } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import './panels.css';

/**
 * The values go to applyPalette as they stand, so each must be one that it knows.
 */
const PALETTE_CHOICES = [
  { value: 'std', label: 'Red / Green (Std)' },
  { value: 'cb', label: 'Cyan / Magenta' },
  { value: 'ba', label: 'Blue / Amber' },
  { value: 'cam', label: 'Gold / Emerald (CAM)' },
  { value: 'po', label: 'Purple / Orange' },
];

/**
 * The ink letter builds both the state key and the element ids: A reads compareParams.lA and gives
 * alg-eye-a, alg-col-a and alg-op-a. Changing a letter changes all of them.
 */
const INKS: readonly { ink: Ink; label: string; layer: string; colorTitle: string; opacityTitle: string }[] = [
  {
    ink: 'A',
    label: 'Rev A (Old · Red)',
    layer: 'Rev A (Base)',
    colorTitle: 'Rev A Color',
    opacityTitle: 'Rev A Opacity %',
  },
  {
    ink: 'B',
    label: 'Rev B (New · Green)',
    layer: 'Rev B (Revised)',
    colorTitle: 'Rev B Color',
    opacityTitle: 'Rev B Opacity %',
  },
  {
    ink: 'C',
    label: 'Common',
    layer: 'Common Geometry',
    colorTitle: 'Common Geometry Color',
    opacityTitle: 'Common Opacity %',
  },
];

/**
 * aid names the QV_MEASURE flag that the box shows, and toggle the command that flips it. The two
 * must belong together, since viewAidBox compares the one to decide whether to call the other.
 */
const VIEW_AIDS = [
  { id: 'alg-chk-grid', label: 'CAD Grid', aid: 'gridEnabled', toggle: 'cGrid' },
  { id: 'alg-chk-cross', label: 'Crosshair', aid: 'crosshairEnabled', toggle: 'cCrosshair' },
  { id: 'alg-chk-loupe', label: '4x Loupe', aid: 'loupeEnabled', toggle: 'cLoupe' },
] as const;

/**
 * setting serves as the key in THRESHOLDS and in compareParams and as the middle of the ids: minpx
 * gives alg-minpx-rng and alg-minpx-txt, which reads 9px at a value of 9.
 */
const THRESHOLD_SLIDERS = [
  { setting: 'tol', label: 'Threshold', unit: '' },
  { setting: 'minpx', label: 'Min Defect', unit: 'px' },
  { setting: 'edge', label: 'Edge Filter', unit: 'px' },
] as const;

/**
 * The code goes to cNudge as its argument and into data-algnudge. A leading zero marks tenths: x-1
 * is one whole step back, x-01 a tenth of one.
 */
const NUDGES: readonly [NudgeStep, string][] = [
  ['x-1', 'X −1'],
  ['x-01', 'X −0.1'],
  ['x01', 'X +0.1'],
  ['x1', 'X +1'],
  ['y-1', 'Y −1'],
  ['y-01', 'Y −0.1'],
  ['y01', 'Y +0.1'],
  ['y1', 'Y +1'],
];

/**
 * The palette in use is looked up at each draw. An extra entry is thus present only as long as its
 * palette is, and disappears once one of the five regular choices is applied.
 */
function paletteField(): TemplateResult {
  const value = currentPalette();
  const isOffered = PALETTE_CHOICES.some((choice) => choice.value === value);
  // The ribbon has more palettes; one of those is listed while it is in use.
  const choices = isOffered
    ? PALETTE_CHOICES
    : [...PALETTE_CHOICES, ...PALETTES.filter((palette) => palette.value === value)];
  // Labels are translated here, while the value stays the same in every language.
  return selectField({
    id: 'odock-vis-palette',
    title: 'Quick Color Palette Preset',
    value,
    options: choices.map((choice) => ({ value: choice.value, label: tOption(choice.label) })),
    onChange: applyPalette,
  });
}

/**
 * The eye button shows and toggles the same flag, because both use the key made from the ink. The
 * colour and opacity fields come ready-made from Compare and are only given an ink, an id and a
 * title.
 */
function inkRow({ ink, label, layer, colorTitle, opacityTitle }: (typeof INKS)[number]): TemplateResult {
  const suffix = ink.toLowerCase();
  const shown = compareParams[`l${ink}`];
  return html`<div class="vis-ink">
    ${button({
      id: `alg-eye-${suffix}`,
      icon: shown ? 'eye' : 'eyeOff',
      title: `Toggle ${layer} Visibility`,
      className: 'btn small',
      lit: shown,
      command: ['toggleCompareLayer', `l${ink}`],
    })}
    ${tintField(ink, `alg-col-${suffix}`, colorTitle)}
    <span class="truncate">${t(label)}</span>
    ${opacityField(ink, `alg-op-${suffix}`, opacityTitle)}
  </div>`;
}

const viewAidBox = ({ id, label, aid, toggle }: (typeof VIEW_AIDS)[number]): TemplateResult =>
  checkField({
    id,
    label: t(label),
    value: QV_MEASURE[aid],
    // The command flips the aid and takes no target state, so it is called only if the box and the
    // flag differ. With gridEnabled already true, a box changed to on would otherwise turn the
    // grid off.
    onChange: (on) => on !== QV_MEASURE[aid] && callCommand(toggle),
  });

/**
 * The slider's limits come from the slider part of the threshold entry, separate from the min and
 * max that readEngineNumber clamps to. value and readout follow the spread, so nothing in it can
 * override them.
 */
const thresholdSlider = ({ setting, label, unit }: (typeof THRESHOLD_SLIDERS)[number]): TemplateResult =>
  sliderField({
    id: `alg-${setting}-rng`,
    readoutId: `alg-${setting}-txt`,
    label: t(label),
    ...THRESHOLDS[setting].slider,
    value: compareParams[setting],
    readout: `${compareParams[setting]}${unit}`,
    // The computed key limits the change to one threshold: moving Min Defect to 9 passes { minpx:
    // 9 }.
    onChange: (value) => setAnalysisSettings({ [setting]: value }),
  });

/**
 * Error Markers passes the box's new value straight to a setter, whereas the three view aids have
 * toggling commands and need the comparison in viewAidBox.
 */
const layersSection = (): TemplateResult => html`<section>
  <header><h4 class="section-label">${t('LAYER VISIBILITY & COLOR FILTERS')}</h4>${paletteField()}</header>
  ${INKS.map(inkRow)}
  <div class="vis-aids">
    ${checkField({ id: 'alg-chk-markers', label: t('Error Markers'), value: compareParams.lM, onChange: (lM) => setLayerVisibility({ lM }) })}
    ${VIEW_AIDS.map(viewAidBox)}
  </div>
</section>`;

const detectionSection = (): TemplateResult => html`<section class="vis-thresholds">
  <h4 class="section-label">${t('DETECTION SENSITIVITY & NOISE FILTER')}</h4>
  ${THRESHOLD_SLIDERS.map(thresholdSlider)}
</section>`;

/**
 * The shift shown is read from shownNudge and never computed here. The buttons only issue
 * commands, so the labels change with the next draw.
 */
function alignmentSection(): TemplateResult {
  const { dx, dy } = shownNudge();
  const className = 'btn small';
  return html`<section>
    <header>
      <h4 class="section-label">${t('SUB-PIXEL ALIGNMENT & SKEW')}</h4>
      ${button({ id: 'alg-btn-autoalign', label: t('Auto-Align'), title: 'Run Sub-Pixel Auto-Align (A)', className, command: 'align' })}
      ${button({ id: 'alg-btn-reset', label: t('Reset'), title: 'Reset X/Y Shift & Rotation Skew', className, command: 'cResetAlign' })}
    </header>
    <div class="vis-nudge-pad">
      ${NUDGES.map(([step, label]) => button({ label, className, data: { algnudge: step }, command: ['cNudge', step] }))}
    </div>
    <div class="columns muted">
      <span>${t('Shift ΔX:')} <b id="alg-dx-lbl">${dx}</b> px</span>
      <span>${t('Shift ΔY:')} <b id="alg-dy-lbl">${dy}</b> px</span>
    </div>
  </section>`;
}

/**
 * The sections are called inside the function given to mount, so that they read the current values
 * at every draw rather than once.
 */
export function addVisibilityPanel(): void {
  const pane = element('div', { className: 'vis-panel scroll' });
  addComparePane('vis', pane);
  // The values shown belong to two features, compareParams to Compare and QV_MEASURE to markup,
  // hence a signal from each.
  mount(pane, () => [layersSection(), detectionSection(), alignmentSection()], [compareChanged, toolChanged]);
}
