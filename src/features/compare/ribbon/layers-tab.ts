/*
 * Fills the groups of the align tab that control how the two revisions are shown, how strictly
 * they are compared and how Rev B is shifted or either one skewed. Most items are functions that
 * read the live settings when the ribbon calls them, so a control shows the present value however
 * it was changed. Changes go out through the setters of the settings, the transforms or a named
 * command; nothing here writes to compareParams itself. The lists are built when the module loads
 * and reach the ribbon once fillLayersTab runs.
 */
import { html } from 'lit-html';
import { fixed } from '#core/numbers';
import type { Slot } from '#core/slots';
import { THRESHOLDS } from '#platform/preferences';
import { button, checkField, fieldValue, selectField, sliderField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import type { RibbonButton, RibbonItem } from '#ui/ribbon';
import { shownSkew } from '../alignment/shown-placement';
import { dragSkew, releaseSkew } from '../alignment/transforms';
import type { NudgeStep } from '../commands';
import { compareParams } from '../params';
import { applyPalette, setAnalysisSettings, setLayerVisibility } from '../settings';
import { currentPalette, PALETTES } from '../sheet/colors';
import { type Ink, opacityField, tintField, translated } from './fields';
import { addToCompareRibbon } from './layout';

/**
 * One row for an ink: eye button, label, tint and opacity. The ink letter selects both the setting
 * and the element ids, so "A" toggles lA and gives the ids qv-eye-a, qv-tint-a and qv-op-a.
 */
function inkLine(ink: Ink, label: string, titles: { eye: string; tint: string; opacity: string }): RibbonItem {
  const suffix = ink.toLowerCase();
  return () => {
    // Read inside the returned function. Read one level further out, it would keep the value from
    // module load and the eye would never change.
    const shown = compareParams[`l${ink}`];
    return html`
      ${button({ id: `qv-eye-${suffix}`, icon: shown ? 'eye' : 'eyeOff', title: titles.eye, lit: shown, className: 'btn quiet small', command: ['toggleCompareLayer', `l${ink}`] })}
      <b class="grow">${t(label)}</b>
      ${tintField(ink, `qv-tint-${suffix}`, titles.tint)} ${opacityField(ink, `qv-op-${suffix}`, titles.opacity)}
    `;
  };
}

const layers: RibbonItem[] = [
  inkLine('A', 'A', { eye: 'Toggle Layer A (Base Sheet)', tint: 'Layer A Tint Color', opacity: 'Layer A Opacity' }),
  inkLine('B', 'B', { eye: 'Toggle Layer B (Revised Sheet)', tint: 'Layer B Tint Color', opacity: 'Layer B Opacity' }),
];

/**
 * "Diffs" has no setting of its own; it sums up lA and lB. With only lA on it is ticked, a click
 * then turns both off, and the next click turns both on, so the one-sided choice is not restored.
 * Common ink, lC, is left out of these boxes because its row above has an eye button.
 */
function channelChecks(): unknown {
  const { lA, lB, lM } = compareParams;
  return [
    checkField({
      id: 'qv-diff-on',
      label: t('Diffs'),
      value: lA || lB,
      onChange: (on) => setLayerVisibility({ lA: on, lB: on }),
    }),
    checkField({ id: 'qv-diff-add', label: t('+Add'), value: lB, onChange: (on) => setLayerVisibility({ lB: on }) }),
    checkField({ id: 'qv-diff-del', label: t('−Rem'), value: lA, onChange: (on) => setLayerVisibility({ lA: on }) }),
    checkField({
      id: 'qv-markers-chk',
      label: t('Marks'),
      title: 'Show/Hide Difference Markers (M)',
      value: lM,
      onChange: (on) => setLayerVisibility({ lM: on }),
    }),
  ];
}

/**
 * channelChecks is listed without being called, so that it too reads the settings at drawing time.
 */
const channels: RibbonItem[] = [
  inkLine('C', 'Com', {
    eye: 'Toggle Unchanged Common Geometry',
    tint: 'Common (Unchanged) Geometry Color',
    opacity: 'Common Geometry Opacity %',
  }),
  () =>
    selectField({
      id: 'qv-palette-preset',
      title: 'Color Palette Preset',
      value: currentPalette(),
      options: translated(PALETTES),
      onChange: applyPalette,
    }),
  channelChecks,
];

/**
 * "as const" keeps each setting name as a literal type, which lets it index both THRESHOLDS and
 * compareParams.
 */
const THRESHOLD_SLIDERS = [
  {
    setting: 'tol',
    id: 'qv-diff-thresh',
    readoutId: 'qv-tol-val',
    label: 'Tol',
    title: 'How far a colour may differ and still count as the same',
  },
  {
    setting: 'minpx',
    id: 'qv-noise-thresh',
    readoutId: 'qv-noise-val',
    label: 'Noise',
    title: 'The fewest differing pixels that count as a difference',
  },
  {
    setting: 'edge',
    id: 'qv-edge-thresh',
    readoutId: 'qv-edge-val',
    label: 'Edge',
    title: 'Ignore Ink That Has a Match Within so Many Pixels',
  },
] as const;

/**
 * The later entries win: the limits from THRESHOLDS come after the ids and title, and the
 * translated label and live value come after both. The setting name is taken out first, so it is
 * not handed to the slider.
 */
const thresholds: RibbonItem[] = THRESHOLD_SLIDERS.map(
  ({ setting, label, ...slider }) =>
    () =>
      sliderField({
        ...slider,
        ...THRESHOLDS[setting].slider,
        label: t(label),
        value: compareParams[setting],
        // The computed key changes one threshold at a time: the "tol" slider moved to 30 sends {
        // tol: 30 }.
        onChange: (value) => setAnalysisSettings({ [setting]: value }),
      }),
);

/** The tenth-of-a-pixel buttons are not shown: those steps are taken from the keyboard. */
function nudge(step: NudgeStep, icon: IconName, direction: string, label: string): RibbonButton {
  // Whatever is not exactly "1" is a fine step, so both ".1" and "0.1" give a title with 0.1px and
  // the class fine-nudge. The label decides only the looks; the distance moved comes from the step
  // in the command, and the two must be kept in agreement.
  const isFine = label !== '1';
  const title = `Shift Rev B ${direction} ${isFine ? '0.1' : '1'}px`;
  return {
    icon,
    label,
    title,
    command: ['cNudge', step],
    data: { nudge: step },
    className: isFine ? 'fine-nudge' : '',
  };
}

/**
 * Moving the slider and letting go of it are handled apart: the slider's own onChange goes to
 * dragSkew, while the DOM change event goes to releaseSkew. The readout id is passed in because
 * the two revisions' ids follow no common pattern.
 */
function skewLine(slot: Slot, readoutId: string): RibbonItem {
  const release = (event: Event) => releaseSkew(slot, Number(fieldValue(event)));
  return () => {
    // Read once per drawing, so that the slider and its readout show the same angle.
    const degrees = shownSkew(slot);
    const slider = sliderField({
      id: `qv-rot-${slot.toLowerCase()}`,
      label: t(`Skew ${slot}`),
      title: `Fine Skew Angle for Rev ${slot}`,
      min: -15,
      max: 15,
      step: 0.05,
      value: degrees,
      readoutId,
      readout: `${degrees === 0 ? 0 : fixed(degrees, 2)}°`,
      onChange: (value) => dragSkew(slot, value),
    });
    // The change event bubbles from the input up to this span, which is how the release is caught
    // without the slider knowing of it.
    return html`<span class="skew" @change=${release}>${slider}</span>`;
  };
}

/**
 * Negative steps go left and up, so y grows downwards. In each direction pair the whole steps
 * stand outside and the tenths inside.
 */
const offsetAndSkew: RibbonItem[] = [
  {
    row: [
      nudge('x-1', 'nudgeL', 'Left', '1'),
      nudge('x-01', 'nudgeL', 'Left', '.1'),
      nudge('x01', 'nudgeR', 'Right', '.1'),
      nudge('x1', 'nudgeR', 'Right', '1'),
      nudge('y-1', 'nudgeU', 'Up', '1'),
      nudge('y-01', 'nudgeU', 'Up', '0.1'),
      nudge('y01', 'nudgeD', 'Down', '0.1'),
      nudge('y1', 'nudgeD', 'Down', '1'),
      {
        id: 'qv-reset-nudge',
        icon: 'reset',
        label: 'Reset',
        command: 'cResetAlign',
        title: 'Reset X, Y, Rotation & Skew to Zero',
      },
    ],
  },
  skewLine('A', 'qv-cur-rot-a'),
  skewLine('B', 'qv-cur-rot'),
];

/**
 * Position 1 puts each list at the front of its group. The order of these calls does not matter to
 * the ribbon, which takes the group order from the layout.
 */
export function fillLayersTab(): void {
  addToCompareRibbon('layers', 1, layers);
  addToCompareRibbon('channels', 1, channels);
  addToCompareRibbon('thresholds', 1, thresholds);
  addToCompareRibbon('offset', 1, offsetAndSkew);
}
