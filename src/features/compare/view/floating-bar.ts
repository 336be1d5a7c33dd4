/*
 * Draws the toolbar that floats over the drawing, with sections for pages, differences, turning
 * and mirroring, tints, viewing aids and zoom. Every label and lit state is read afresh from `CMP`
 * and its helpers at each drawing, so the bar keeps no copy that could go stale. Buttons act by
 * naming a command or by calling into the transforms and the difference navigator. The one state
 * held here is whether the bar is enabled, and changing it emits `compareChanged` to have the bar
 * drawn again.
 */
import { html, type TemplateResult } from 'lit-html';
import { createRegistry } from '#core/events';
import { SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import { type ButtonOptions, button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { rotateCompareSlot, toggleCompareSlotMirror } from '../alignment/transforms';
import { differenceNavigator } from '../differences/navigation';
import { compareChanged } from '../events';
import { tintField } from '../ribbon/fields';
import { CMP, getSlotMirror, hasDocument, pageCount } from '../state';
import { shiftableButton } from './shift-click';

const DRAWING_NAMES = { A: 'Base Drawing (Rev A)', B: 'Revised Drawing (Rev B)' };
const BUTTON_CLASS = 'btn quiet small';

/** They stand after the blink button; each is asked for its present look whenever the bar is drawn. */
export const floatingBarButtons = createRegistry<() => ButtonOptions>();

let enabled = true;

export const isFloatingBarEnabled = (): boolean => enabled;

export function enableFloatingBar(on: boolean): void {
  enabled = on;
  compareChanged.emit();
}

/**
 * The options are spread last, so a button that brings its own `className` replaces the default
 * instead of adding to it.
 */
const barButton = (options: ButtonOptions): TemplateResult => button({ className: BUTTON_CLASS, ...options });

function pageSection(): TemplateResult[] {
  // The count is 0 while both slots are empty. The label then still reads "1 / 1" through
  // `Math.max`, and Next is disabled because 1 >= 0.
  const count = pageCount();
  return [
    barButton({
      id: 'cHudPrevPg',
      icon: 'prev',
      title: 'Previous Page / Layer (Left Arrow / PageUp)',
      command: ['cPage', -1],
      disabled: CMP.n <= 1,
    }),
    barButton({
      id: 'cHudPageLabel',
      label: `${t('Page')} ${CMP.n} / ${Math.max(1, count)}`,
      title: 'Click to Go to Page (Ctrl+G)',
      command: 'cGotoDialog',
    }),
    barButton({
      id: 'cHudNextPg',
      icon: 'next',
      title: 'Next Page / Layer (Right Arrow / PageDown)',
      command: ['cPage', 1],
      disabled: CMP.n >= count,
    }),
  ];
}

function differenceSection(): TemplateResult[] {
  const { count, step } = differenceNavigator();
  // A scan that ended in a problem may have no regions to count. A label of 0 would pass for a
  // clean result, so a question mark is shown instead.
  const isUnsure = count() === 0 && Boolean(CMP.scans.get(CMP.n)?.problem);
  return [
    barButton({ id: 'cHudPrevD', icon: 'prev', title: 'Previous Difference (P / Shift+F3)', command: () => step(-1) }),
    barButton({
      id: 'cHudDiffLabel',
      label: isUnsure ? '? Diffs' : counted(count(), 'Diff'),
      title: 'Click to Jump to Next Difference (N)',
      // The label does the same as the Next button, which gives the step a wider target.
      command: () => step(1),
    }),
    barButton({ id: 'cHudNextD', icon: 'next', title: 'Next Difference (N / F3)', command: () => step(1) }),
  ];
}

function rotateButton(slot: Slot): TemplateResult {
  const degrees = CMP[`deg${slot}`];
  // At 0 degrees Rev A reads "A↻"; after one quarter turn it reads "A:90°" and the button is lit.
  const label = degrees === 0 ? `${slot}↻` : `${slot}:${degrees}°`;
  const title = `Rotate ${DRAWING_NAMES[slot]} 90° Clockwise (Shift+Click: 90° CCW)`;
  // The click handler is told whether Shift was held, and turns by -90 or 90 from there. The same
  // button thus serves both directions.
  return shiftableButton(
    { id: `cHudRot${slot}`, icon: 'rotR', label, title, lit: degrees !== 0, className: BUTTON_CLASS },
    (shifted) => rotateCompareSlot(slot, shifted ? -90 : 90),
  );
}

function mirrorCaption({ x, y }: { x: boolean; y: boolean }): string {
  // For Rev B, x alone gives "B:FlipH", y alone "B:FlipV", both "B:HV", and neither "B⇄".
  if (x) return y ? ':HV' : ':FlipH';
  return y ? ':FlipV' : '⇄';
}

function mirrorButton(slot: Slot): TemplateResult {
  const mirror = getSlotMirror(slot);
  const label = slot + mirrorCaption(mirror);
  const title = `Mirror ${DRAWING_NAMES[slot]} Horizontally (Flip X) — Shift+Click for Vertical Flip Y`;
  // A plain click flips x and Shift flips y. Each is a toggle of its own, so both can be on, and
  // either one lights the button.
  return shiftableButton(
    { id: `cHudMir${slot}`, icon: 'flipH', label, title, lit: mirror.x || mirror.y, className: BUTTON_CLASS },
    (shifted) => toggleCompareSlotMirror(slot, shifted ? 'y' : 'x'),
  );
}

const tintSection = (): TemplateResult[] => [
  tintField('A', 'cHudTintA', 'Rev A (Base / Removed) Color — Pick Any Color'),
  tintField('B', 'cHudTintB', 'Rev B (Revised / Added) Color — Pick Any Color'),
  tintField('C', 'cHudTintC', 'Common (Unchanged Geometry) Color — Pick Any Color'),
];

/**
 * The curtain has a flag of its own because it runs under mode "B", so the mode alone could not
 * tell it from plainly showing Rev B. Blinking is a mode and is read from there. Registered
 * buttons are asked again at each drawing and get the bar's class unless they bring another.
 */
const opticsSection = (): TemplateResult[] => [
  barButton({
    id: 'cHudCurtain',
    icon: 'curtain',
    title: 'Toggle 60 FPS Split Curtain (C)',
    command: 'toggleCurtain',
    lit: CMP.curtain.active,
  }),
  barButton({
    id: 'cHudBlink',
    icon: 'swap',
    title: 'Instant Blink Toggle A / B (Space)',
    command: 'toggleBlink',
    lit: CMP.mode === 'blink',
  }),
  ...floatingBarButtons.all().map((look) => barButton(look())),
];

/**
 * The label rounds to whole percent: a scale of 0.256 reads "26%". It can stay the same through a
 * very small zoom step.
 */
const zoomSection = (): TemplateResult[] => [
  barButton({ id: 'cHudZo', icon: 'zoomout', title: 'Zoom Out (Ctrl+-)', command: 'cZoomOut' }),
  barButton({
    id: 'cHudZoomLabel',
    label: `${Math.round(CMP.view.k * 100)}%`,
    title: 'Click to Fit Drawing to Window (F)',
    command: 'cFit',
  }),
  barButton({ id: 'cHudZi', icon: 'zoomin', title: 'Zoom In (Ctrl+=)', command: 'cZoomIn' }),
  barButton({ id: 'cHudFit', icon: 'fit', title: 'Fit & Re-Sharpen Vectors (F)', command: 'cFitSharp' }),
];

/**
 * The bar is hidden by an attribute, not left out, so its elements stay in the DOM while it is
 * disabled or no document is open.
 */
export const floatingBar = (): TemplateResult => html`
  <div id="c-floating-hud" class="floating-bar" role="toolbar" aria-label="Compare" ?hidden=${!enabled || !hasDocument()}>
    <div>${pageSection()}</div>
    <div>${differenceSection()}</div>
    <div class="wide-only">${SLOTS.map(rotateButton)}${SLOTS.map(mirrorButton)}</div>
    <div class="wide-only">${tintSection()}</div>
    <div>${opticsSection()}</div>
    <div>${zoomSection()}</div>
  </div>
`;
