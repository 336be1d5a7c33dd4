/** What the ribbon's style and font controls do: to their own field, to the tool's settings and to the selection. */

import type { Dash } from '#core/dash';
import { createEvent } from '#core/events';
import { clamp } from '#core/geometry';
import { DEFAULT_FAMILY } from '#platform/fonts/catalog';
import { fontSizeOf, lineHeightOf, pinHeightFor } from '../annotations/geometry';
import { isBeingEdited } from '../annotations/identity';
import { isOnShownLayer } from '../annotations/page-records';
import { refresh, updateAnn } from '../annotations/store';
import { isFillable } from '../annotations/style-options';
import { type Ann, type AnnStyle, DEFAULT_FONT_SIZE, type LayerFilter, type TextAnn } from '../annotations/types';
import { studioChanged } from '../document/events';
import { inlineEditor } from '../document/inline-editor';
import { currentDocument } from '../document/state';
import { st } from '../document/status';
import { stampFontSize } from '../paint/text';
import { type EraserMode, isTextTool } from './catalog';
import { updateContextualToolDock } from './dock';
import { activeTool, saveToolSettings, styleFields, type TextStyle, textFields } from './state';

export const SIZE_RANGE = { min: 1, max: 200 };
export const FONT_SIZE_RANGE = { min: 4, max: 200 };
export const OPACITY_RANGE = { min: 10, max: 100 };
/**
 * Limits the step up alone: at 120 another step stays at 120, while a typed size may go up to 200.
 */
const MAX_STEPPED_SIZE = 120;

/** A font control was changed; the open text editor takes the change over. */
export const textStyleChanged = createEvent<Partial<TextStyle>>();

/** A record under an open editor is changed through the editor, in the editor's one undo step. */
export function styleTarget(): Ann | undefined {
  const { sel } = currentDocument();
  return sel && !isBeingEdited(sel) ? sel : undefined;
}

/**
 * Null takes the place of the label when the caller wants no undo step of its own.
 */
export const stepIf = (recordUndo: boolean, label: string): string | null => (recordUndo ? label : null);

/**
 * With nothing selected, or with the selection under an open editor, no record changes; the
 * callers have already set the field and the tool's settings by then.
 */
function restyle(changes: AnnStyle, step: string | null): void {
  const target = styleTarget();
  if (target) updateAnn(target, changes, step);
}

/** Sets the family of text placed from now on. The selection and an open editor keep theirs. */
export function preselectFontFamily(family: string): void {
  // Goes through `showTextStyle` alone, which neither emits `textStyleChanged` nor updates a
  // record.
  showTextStyle({ fam: family });
}

export function applyColour(color: string, recordUndo = true): void {
  styleFields.color = color;
  // Kept under the tool in hand. If a markup is restyled with the select tool, the colour is
  // remembered for `select` and not for the tool that drew it.
  saveToolSettings(activeTool(), { color });
  restyle({ color }, stepIf(recordUndo, 'Change colour'));
}

export function applyOpacity(percent: number, recordUndo = true): void {
  // Zero and NaN count as no value and give 100, 5 is raised to 10, and 55.4 becomes 55.
  const op = Math.round(clamp(percent || OPACITY_RANGE.max, OPACITY_RANGE.min, OPACITY_RANGE.max));
  styleFields.op = op;
  saveToolSettings(activeTool(), { op });
  // Records hold a fraction and the ribbon a percentage: 55 is stored as 0.55, and
  // `syncRibbonFromSelectedAnn` multiplies it by 100 again.
  restyle({ op: op / 100 }, stepIf(recordUndo, 'Change opacity'));
}

export function applyDash(dash: Dash): void {
  styleFields.dash = dash;
  saveToolSettings(activeTool(), { dash });
  restyle({ dash }, 'Change line style');
}

export function applyFill(fill: boolean): void {
  styleFields.fill = fill;
  const target = styleTarget();
  // The fill colour goes along with the switch, so a shape is filled with the colour that the
  // ribbon shows.
  if (target && isFillable(target)) updateAnn(target, { fill, bgColor: styleFields.bgColor }, 'Toggle fill');
}

export function applyFillColour(bgColor: string, recordUndo = true): void {
  styleFields.bgColor = bgColor;
  // An open text editor learns of the colour through this event, because `styleTarget` leaves out
  // a record that is being edited.
  textStyleChanged.emit({ bgColor });
  const target = styleTarget();
  // A text is let in beside the fillable shapes, as `bgColor` also colours the box behind it.
  if (target && (isFillable(target) || target.t === 'text')) {
    updateAnn(target, { bgColor }, stepIf(recordUndo, 'Change fill colour'));
  }
}

export function applyEraserMode(mode: EraserMode): void {
  styleFields.eraserMode = mode;
  st(
    mode === 'brush'
      ? 'Eraser mode: Brush Radius (splits freehand strokes)'
      : 'Eraser mode: Whole Markup (removes touched object)',
  );
}

export function applyLayerFilter(layer: LayerFilter): void {
  styleFields.activeLayer = layer;
  const document = currentDocument();
  // Dropped before the redraw, so that Delete or a drag cannot reach a markup that the filter now
  // hides.
  if (document.sel && !isOnShownLayer(document.sel)) document.sel = null;
  refresh();
  st(layer === 'all' ? 'Showing all markup discipline layers' : `Active markup layer: ${layer}`);
}

/**
 * Zero and NaN fall back to the default size, 2 is raised to 4 and 13.6 becomes 14.
 */
const wholeFontSize = (size: number): number =>
  clamp(Math.round(size) || DEFAULT_FONT_SIZE, FONT_SIZE_RANGE.min, FONT_SIZE_RANGE.max);

/** Shows values in the font controls without applying them to anything. */
export function showTextStyle({ bgColor = styleFields.bgColor, ...style }: Partial<TextStyle>): void {
  // The box colour is split off because it lives in `styleFields`; without one in the call, the
  // present colour stays.
  styleFields.bgColor = bgColor;
  // The size comes last so that the rounded value replaces the raw one in `style`.
  Object.assign(textFields, style, { size: wholeFontSize(style.size ?? textFields.size) });
  studioChanged.emit();
}

/** Applies to the font controls, the open editor and a selected text; a stamp takes family, size and colour. */
export function applyTextStyle(style: Partial<TextStyle>, step: string | null): void {
  const { fam, size, color } = style;
  showTextStyle(style);
  // Saved for the text tool, whichever is in hand. Absent values are left out, since an undefined
  // one would overwrite what was saved.
  saveToolSettings('text', { ...(size && { size }), ...(color && { color }) });
  textStyleChanged.emit(style);
  const target = styleTarget();
  if (target?.t === 'text') updateAnn(target, style, step);
  if (target?.t === 'stamp' && (fam || size || color)) {
    // A stamp keeps its font size in `fs`, so the size is passed on under that name.
    updateAnn(target, { ...(fam && { fam }), ...(size && { fs: size }), ...(color && { color }) }, step);
  }
}

export function applyFontSizeValue(points: number, recordUndo = true): void {
  applyTextStyle({ size: wholeFontSize(points) }, stepIf(recordUndo, 'Change font size'));
}

/** By one point among the small sizes, by two among the others. */
export function stepFontSize(direction: 1 | -1): void {
  const { size } = textFields;
  // The border differs by direction so that steps retrace each other: up goes 9, 10, 12 and down
  // goes 12, 10, 9.
  const isSmall = direction > 0 ? size < 10 : size <= 10;
  applyFontSizeValue(size + direction * (isSmall ? 1 : 2));
}

/**
 * Badges carry their size as width and height too, so all three change together; a pin's height is
 * worked out from its size.
 */
function applySizeTo(ann: Ann, size: number, step: string | null): void {
  if (ann.t === 'stamp') updateAnn(ann, { fs: size }, step);
  else if (ann.t === 'pin') updateAnn(ann, { size, w: size, h: pinHeightFor(size) }, step);
  else if (ann.t === 'checkmk' || ann.t === 'crossmk') updateAnn(ann, { size, w: size, h: size }, step);
  else updateAnn(ann, { size }, step);
}

export function applyEditorSizeValue(value: number, recordUndo = true): void {
  const size = clamp(value || SIZE_RANGE.min, SIZE_RANGE.min, SIZE_RANGE.max);
  // Text in any of these forms is sized by its font, whose range then applies as well: an entry of
  // 2 ends as 4 points.
  if (isTextTool(activeTool()) || currentDocument().sel?.t === 'text' || inlineEditor()?.kind === 'text') {
    applyFontSizeValue(size, recordUndo);
    return;
  }
  styleFields.size = size;
  saveToolSettings(activeTool(), { size });
  const target = styleTarget();
  if (target) applySizeTo(target, size, stepIf(recordUndo, 'Change size'));
  else refresh();
}

export function stepSize(direction: 1 | -1): void {
  const size = styleFields.size + direction;
  // Going down needs no limit here: from 1 the step gives 0, which `applyEditorSizeValue` turns
  // back into 1.
  applyEditorSizeValue(direction > 0 ? Math.min(MAX_STEPPED_SIZE, size) : size);
}

/**
 * Fills in what the record leaves out, so that no font control keeps the value of the text
 * selected before.
 */
export const styleOfText = (text: TextAnn): Omit<TextStyle, 'bgColor'> => ({
  fam: text.fam || DEFAULT_FAMILY,
  size: fontSizeOf(text),
  color: text.color ?? textFields.color,
  bold: text.bold ?? false,
  italic: text.italic ?? false,
  underline: text.underline ?? false,
  strike: text.strike ?? false,
  align: text.align ?? 'left',
  lineHeight: lineHeightOf(text),
  bgBox: text.bgBox ?? false,
});

function showSizeOf(ann: Ann): void {
  const isBadge = ann.t === 'pin' || ann.t === 'checkmk' || ann.t === 'crossmk';
  // Without `bgColor` in the style, `showTextStyle` keeps the one in `styleFields`, so the caller
  // has to copy the record's box colour first.
  if (ann.t === 'text') showTextStyle(styleOfText(ann));
  else if (ann.t === 'stamp') showTextStyle({ size: stampFontSize(ann) });
  else styleFields.size = Math.round((isBadge && ann.w) || ann.size || DEFAULT_FONT_SIZE);
}

/** Copies a record's style into the ribbon, so that the next change starts from what the user sees. */
export function syncRibbonFromSelectedAnn(ann: Ann | null): void {
  // Null leaves the fields as they are and only brings the dock back to the active tool.
  if (ann) {
    styleFields.color = ann.color ?? styleFields.color;
    styleFields.op = Math.round(100 * (ann.op ?? 1));
    styleFields.dash = ann.dash ?? 'solid';
    styleFields.fill = isFillable(ann) && ann.fill === true;
    if ('bgColor' in ann && ann.bgColor) styleFields.bgColor = ann.bgColor;
    showSizeOf(ann);
  }
  updateContextualToolDock(ann ? 'select' : activeTool());
}
