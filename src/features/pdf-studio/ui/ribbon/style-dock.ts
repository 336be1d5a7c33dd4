/*
 * Draws the Style group, the controls for width, colour, opacity, dash and fill. Values come from
 * styleFields and go back through the apply functions, so the dock keeps no copy. The layout from
 * dockLayout chooses between stroke, eraser and badge rows, and takesStyle decides on dash and
 * fill. Rows that do not apply stay in the page and are merely hidden, which keeps their ids
 * present. Fields that send a stream of values use streamedField, which groups them into one undo
 * step.
 */
import { html } from 'lit-html';
import { perform } from '#ui/commands';
import { button, checkField, selectField } from '#ui/controls';
import { t, tOption } from '#ui/i18n/language';
import { dashField, swatches } from '#ui/pen-controls';
import type { RibbonGroup } from '#ui/ribbon';
import { takesStyle } from '../../annotations/style-options';
import { ERASER_MODES } from '../../tools/catalog';
import { type DockRows, dockKind, dockLayout, isDockShown } from '../../tools/dock';
import { styleFields } from '../../tools/state';
import {
  applyColour,
  applyDash,
  applyEditorSizeValue,
  applyEraserMode,
  applyFill,
  applyFillColour,
  applyOpacity,
  OPACITY_RANGE,
  SIZE_RANGE,
  stepSize,
} from '../../tools/styling';
import { streamedField } from './streamed-field';
import './style-dock.css';

const SWATCHES = {
  '#e11d48': 'Crimson',
  '#2563eb': 'Cobalt',
  '#059669': 'Emerald',
  '#d97706': 'Amber',
  '#7c3aed': 'Violet',
  '#111827': 'Black',
};

/**
 * The names appear only in the tooltip: the entry for 3 is labelled "3px" and titled "3px Standard
 * Pen". Eraser presets have no names, and badge presets show theirs in the label, as in "M (24)".
 */
const PEN_WIDTHS = { Fine: 1, Thin: 2, 'Standard Pen': 3, Medium: 5, 'Bold Marker': 8, Highlighter: 14 };
const ERASER_RADII = [8, 18, 36, 64];
const BADGE_SIZES = { S: 18, M: 24, L: 32, XL: 42 };
/**
 * The Record type makes the compiler ask for a label as soon as a new kind of row is added.
 */
const SIZE_LABELS: Record<DockRows, string> = { stroke: 'Stroke (px)', eraser: 'Eraser (px)', badge: 'Badge (px)' };

/**
 * With no layout this is false for every kind, so all three sets of presets are hidden then.
 */
const shows = (rows: DockRows): boolean => dockLayout()?.rows === rows;

/**
 * The pen shares the stroke rows with other tools, so its label is chosen by kind before the table
 * is consulted.
 */
function sizeLabel(): string {
  const layout = dockLayout();
  if (!layout) return 'Width (px)';
  return dockKind() === 'draw' ? 'Pen (px)' : SIZE_LABELS[layout.rows];
}

/**
 * The attribute name tells the three sets apart: sz for pen widths, er for eraser radii, psz for
 * badges. Sizes are rounded before comparing, so 17.6 lights the preset 18, and a size of 20
 * lights none of the eraser presets.
 */
const preset = (attribute: string, size: number, label: string, title?: string) =>
  button({
    label,
    title,
    className: 'chip',
    data: { [attribute]: String(size) },
    lit: Math.round(styleFields.size) === size,
    // Called without the second argument, unlike the size field, which passes on whether this is
    // the first change of an edit.
    command: () => applyEditorSizeValue(size),
  });

/**
 * Stepping is offered for stroke sizes; erasers and badges have their presets and the number field
 * instead.
 */
const stepButton = (id: string, label: string, title: string, direction: 1 | -1) =>
  html`<button type="button" id=${id} class="btn small icon-only" title=${title} aria-label=${title}
    ?hidden=${shows('eraser') || shows('badge')} @click=${() => perform(() => stepSize(direction))}>${label}</button>`;

const eraserOptions = () => html`
  <div class="ribbon-line">${ERASER_RADII.map((radius) => preset('er', radius, `${radius}px`))}</div>
  <div class="ribbon-line">
    ${selectField({
      id: 'eEraserMode',
      title: 'Eraser Mode',
      value: styleFields.eraserMode,
      options: (['object', 'brush'] as const).map((value) => ({ value, label: tOption(ERASER_MODES[value]) })),
      onChange: applyEraserMode,
    })}
    ${button({
      id: 'eErasePageBtn',
      label: t('Clear Page'),
      title: 'Clear All Markups on Current Page',
      className: 'btn small danger',
      command: 'eClearPage',
    })}
  </div>
`;

/**
 * The number field is shared by all three kinds, and just the label and the presets change around
 * it. An emptied field has no whenEmpty here, so it counts as 0, is turned down by streamedField,
 * and the size stays as it was.
 */
const sizeColumn = () => html`<div id="eRowSize" class="dock-column">
  <div class="ribbon-line">
    <label id="eSizeLbl" class="dock-label" for="eSize">${t(sizeLabel())}</label>
    ${stepButton('eStrokeDec', '−', 'Decrease Width / Size', -1)}
    ${streamedField({
      id: 'eSize',
      type: 'number',
      title: 'Width / Size',
      value: () => styleFields.size,
      ...SIZE_RANGE,
      apply: (text, first) => applyEditorSizeValue(Number(text), first),
    })}
    ${stepButton('eStrokeInc', '+', 'Increase Width / Size', 1)}
  </div>
  <div id="ePenPresets" class="dock-presets" ?hidden=${!shows('stroke')}>
    ${Object.entries(PEN_WIDTHS).map(([name, width]) => preset('sz', width, `${width}px`, `${width}px ${name}`))}
  </div>
  <div id="eEraserOpts" class="dock-column" ?hidden=${!shows('eraser')}>${eraserOptions()}</div>
  <div id="ePinOpts" class="dock-presets badges" ?hidden=${!shows('badge')}>
    ${Object.entries(BADGE_SIZES).map(([name, size]) => preset('psz', size, `${name} (${size})`))}
  </div>
</div>`;

const dashList = () => dashField({ id: 'eDash', title: 'Line Style', value: styleFields.dash, onChange: applyDash });

/**
 * An emptied opacity field stands for 100, so clearing it makes the markup fully opaque instead of
 * keeping the old value. The whole column is hidden for the eraser. applyColour serves both the
 * picker, which also passes the flag for the first change, and the swatches.
 */
const colourColumn = () => html`<div id="eColorStrokeCol" class="dock-column" ?hidden=${shows('eraser')}>
  <div class="ribbon-line">
    ${streamedField({ id: 'eColor', type: 'color', title: 'Colour', value: () => styleFields.color, apply: applyColour })}
    <span id="eSwatches" class="ribbon-line">${swatches(SWATCHES, styleFields.color, applyColour)}</span>
  </div>
  <div class="ribbon-line">
    <label class="dock-label" for="eOp">${t('Alpha')}</label>
    ${streamedField({
      id: 'eOp',
      type: 'number',
      title: 'Opacity in Percent',
      value: () => styleFields.op,
      ...OPACITY_RANGE,
      whenEmpty: '100',
      apply: (text, first) => applyOpacity(Number(text), first),
    })}
    <span class="dock-label">%</span>
  </div>
  <div class="ribbon-line">
    <span id="eDashWrap" ?hidden=${!takesStyle(dockKind(), 'dash')}>${dashList()}</span>
    <span id="eFillWrap" class="ribbon-line" ?hidden=${!takesStyle(dockKind(), 'fill')}>
      ${checkField({ id: 'eFill', label: t('Fill'), value: styleFields.fill, onChange: applyFill })}
      ${streamedField({ id: 'eFillColor', type: 'color', title: 'Fill Colour', value: () => styleFields.bgColor, apply: applyFillColour })}
    </span>
  </div>
</div>`;

/** The options of the tool in hand, or of the selected markup. */
export const styleDockGroup: RibbonGroup = {
  id: 'eStyleDock',
  caption: 'Style',
  captionId: 'eStyleCap',
  // A function, because the title follows the tool in hand; the fixed text covers the case of no
  // layout.
  captionTitle: () => dockLayout()?.title ?? 'Active Tool Options',
  data: { egrp: 'style' },
  lines: 1,
  // The group is appended to the active tab regardless, so this test alone keeps it out of sight.
  hidden: () => !isDockShown(),
  items: [() => html`<div id="eCtxControls" class="style-dock">${sizeColumn()}${colourColumn()}</div>`],
};
