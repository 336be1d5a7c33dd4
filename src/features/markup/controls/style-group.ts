/** The ribbon's "Style" group: the options of the active tool, or of the pen while none is active. */
import { html } from 'lit-html';
import { addToCompareRibbon, describeCompareGroup } from '#features/compare';
import { button, colorField, numberField, selectField, textField } from '#ui/controls';
import { t, tOption } from '#ui/i18n/language';
import { dashField, swatches } from '#ui/pen-controls';
import { showToast } from '#ui/toast';
import { DEFAULT_REV_TEXT } from '../records/annotation';
import { type EraserMode, QV_MEASURE, type ToolName, toolChanged } from '../state';
import {
  OPACITY_RANGE,
  optionsTool,
  SIZE_RANGE,
  setCmpColor,
  setCompareToolSize,
  setToolDash,
  setToolOpacity,
  shownSize,
} from '../tools/style';
import './style-group.css';

/**
 * Partial on purpose: tools without an entry, such as the distance tool, get the general text in
 * `addStyleGroup`.
 */
const TOOLTIPS: Partial<Record<ToolName, string>> = {
  pen: 'Freehand Pen Options (Thickness, Colour, Opacity & Dash)',
  eraser: 'Eraser Options (Mode & Brush Radius)',
  pin: 'Pin Marker Options (Badge Size & Colour)',
  cloud: 'Revision Cloud Options (Thickness, Delta Label & Colour)',
  leader: 'Leader Callout Options (Stroke Width & Colour)',
  redact: 'Redaction Box Options',
};

/**
 * Tools without an entry here show "Stroke (px)".
 */
const SIZE_CAPTIONS: Partial<Record<ToolName, string>> = { eraser: 'Radius (px)', pin: 'Pin (px)', pen: 'Pen (px)' };

/**
 * Also offered for shapes such as the cloud and the leader, since the row is hidden only for the
 * eraser and the pin.
 */
const PEN_SIZES = [1, 3, 5, 8, 12];
const ERASER_RADII = [10, 20, 40, 64];
/**
 * The names are part of the label: M is shown as "M (24)".
 */
const PIN_SIZES = { S: 18, M: 24, L: 32, XL: 42 };

/**
 * Being a full `Record`, it makes the type checker ask for a caption when a mode is added.
 */
const ERASER_MODES: Record<EraserMode, string> = { object: 'Whole Markup', brush: 'Brush Radius' };

const SWATCHES = {
  '#e11d48': 'Tavrick Crimson',
  '#2563eb': 'Blueprint Cobalt',
  '#059669': 'QA Emerald',
  '#f59e0b': 'Inspection Gold',
  '#7c3aed': 'Engineering Violet',
  '#111827': 'Carbon Black',
};

/**
 * Links each kind of preset to the number on `QV_MEASURE` that it is compared with. `as const`
 * keeps the field names literal, so that reading `QV_MEASURE[field]` is typed as one of those
 * numbers.
 */
const PRESET_KINDS = {
  pen: { className: 'qv-cmp-sz', attribute: 'sz', field: 'strokeWidth' },
  eraser: { className: 'qv-cmp-er', attribute: 'er', field: 'eraserRadius' },
  pin: { className: 'qv-cmp-pin', attribute: 'psz', field: 'pinSize' },
} as const;

/**
 * The size in use is rounded before it is compared: a stroke of 2.6 lights the 3px button, and one
 * of 4 lights none of the pen presets.
 */
function preset(kind: keyof typeof PRESET_KINDS, size: number, label = `${size}px`) {
  const { className, attribute, field } = PRESET_KINDS[kind];
  return button({
    label,
    className: `btn quiet small ${className}`,
    data: { [attribute]: String(size) },
    lit: Math.round(QV_MEASURE[field]) === size,
    // The kind is not passed on, only the size. A preset therefore relies on its row being hidden
    // while another kind of tool has the options.
    command: () => setCompareToolSize(size),
  });
}

function setEraserMode(mode: EraserMode): void {
  QV_MEASURE.eraserMode = mode;
  showToast(`Compare Eraser Mode: ${ERASER_MODES[mode]}`);
}

const eraserModeField = () =>
  selectField({
    id: 'rib-mk-eraser-mode',
    title: 'Choose Whole Markup vs Brush Radius Eraser',
    value: QV_MEASURE.eraserMode,
    options: (['object', 'brush'] as const).map((value) => ({ value, label: tOption(ERASER_MODES[value]) })),
    onChange: setEraserMode,
  });

/**
 * All preset rows are always rendered and merely hidden, so their ids exist whichever tool is
 * active. The number field ignores anything not above zero, so an emptied or half-typed field does
 * not change the size. The revision tag appears for the cloud alone.
 */
const sizeRow = (tool: ToolName) => html`<div class="ribbon-line">
  <label id="rib-mk-size-lbl" class="muted" for="rib-mk-size">${t(SIZE_CAPTIONS[tool] ?? 'Stroke (px)')}</label>
  ${numberField({
    id: 'rib-mk-size',
    title: 'Active Tool Stroke Thickness, Pin Size, or Eraser Radius (px)',
    ...SIZE_RANGE,
    continuous: true,
    value: shownSize(),
    onChange: (size) => size > 0 && setCompareToolSize(size),
  })}
  <div id="rib-mk-pen-presets" class="ribbon-line" title="Quick Pen & Shape Thickness Presets" ?hidden=${tool === 'eraser' || tool === 'pin'}>
    ${PEN_SIZES.map((size) => preset('pen', size))}
  </div>
  <div id="rib-mk-pin-presets" class="ribbon-line" title="Pin Marker Size Presets" ?hidden=${tool !== 'pin'}>
    ${Object.entries(PIN_SIZES).map(([name, size]) => preset('pin', size, `${name} (${size})`))}
  </div>
  <div class="ribbon-line" ?hidden=${tool !== 'cloud'}>${revisionTagField()}</div>
</div>`;

/**
 * Emits `toolChanged` because a plain write to the state tells nobody.
 */
function setRevisionTag(text: string): void {
  QV_MEASURE.cloudRevText = text;
  toolChanged.emit();
}

/**
 * Used by `sizeRow` further up, which is fine because that runs only when the group is drawn,
 * after this constant has been set.
 */
const revisionTagField = () =>
  textField({
    id: 'rib-mk-revtxt',
    title: 'Revision Delta Tag',
    placeholder: DEFAULT_REV_TEXT,
    continuous: true,
    value: QV_MEASURE.cloudRevText,
    onChange: setRevisionTag,
  });

/**
 * The eraser's mode and radius presets sit in one row and are hidden together for other tools.
 */
const eraserRow = (tool: ToolName) => html`
  <div id="rib-mk-eraser-presets" class="ribbon-line" title="Eraser Mode & Radius Presets" ?hidden=${tool !== 'eraser'}>
    ${eraserModeField()} ${ERASER_RADII.map((radius) => preset('eraser', radius))}
  </div>
`;

const dashList = () =>
  dashField({ id: 'rib-mk-dash', title: 'Line Dash Style', value: QV_MEASURE.dash, onChange: setToolDash });

/** The 5 on the way to 50 counts as the least opacity, but must stay in the field as it was typed. */
let typedOpacity: { percent: number; opacity: number } | undefined;

/**
 * The state holds a fraction and the field shows a percentage. Rounding hides the error of the
 * multiplication: 0.29 times 100 gives 28.999999999999996 and is shown as 29. The typed number is
 * shown instead only while the field has the focus and the opacity is still the one that typing
 * produced; a change from elsewhere or a lost focus brings back the real value.
 */
const opacityField = () =>
  numberField({
    id: 'rib-mk-op',
    title: 'Markup Opacity %',
    ...OPACITY_RANGE,
    continuous: true,
    value:
      typedOpacity?.opacity === QV_MEASURE.opacity && document.activeElement?.id === 'rib-mk-op'
        ? typedOpacity.percent
        : Math.round(QV_MEASURE.opacity * 100),
    // The opacity is read back after the setter, so the limited value is what gets remembered.
    // Storing it before the call would keep the old opacity, the comparison above would fail, and
    // a typed 5 would be replaced at once.
    onChange(percent) {
      setToolOpacity(percent);
      typedOpacity = { percent, opacity: QV_MEASURE.opacity };
    },
  });

/**
 * Hidden as a whole for the eraser, and for the pin without the dash list. The colour field and
 * the swatches read and set the same `strokeColor`, so they agree.
 */
const styleRow = (tool: ToolName) => html`<div id="rib-mk-style-row" class="ribbon-line" ?hidden=${tool === 'eraser'}>
  ${colorField({ id: 'rib-mk-color', title: 'Active Markup / Pen / Pin Colour', value: QV_MEASURE.strokeColor, onChange: setCmpColor })}
  <div id="rib-mk-swatches" class="ribbon-line" title="Quick Tavrick Colours">${swatches(SWATCHES, QV_MEASURE.strokeColor, setCmpColor)}</div>
  <span class="muted">α</span>
  ${opacityField()}
  <span class="muted">%</span>
  <div class="ribbon-line" ?hidden=${tool === 'pin'}>${dashList()}</div>
</div>`;

const styleGroup = (tool: ToolName) =>
  html`<div class="markup-style">${sizeRow(tool)} ${eraserRow(tool)} ${styleRow(tool)}</div>`;

/**
 * Both registrations pass functions that ask `optionsTool` when they are called, so the tooltip
 * and the fields follow the tool. Calling it once here would tie the group to the tool of that
 * moment.
 */
export function addStyleGroup(): void {
  describeCompareGroup('style', () => TOOLTIPS[optionsTool()] ?? 'Pen, Pin & Eraser Tool Options');
  addToCompareRibbon('style', 1, [() => styleGroup(optionsTool())]);
}
