/** The paragraph and style controls. They serve the open editor, in its one undo step, or else the selected text. */
import { updateAnn } from '../../annotations/store';
import { DEFAULT_LINE_HEIGHT, type TextAnn } from '../../annotations/types';
import { st } from '../../document/status';
import { isTextTool } from '../../tools/catalog';
import { activeTool, saveToolSettings, type TextStyle } from '../../tools/state';
import { applyTextStyle, showTextStyle, styleTarget } from '../../tools/styling';
import { setTool } from '../../tools/switching';
import { restyleTextEditor, textEditor } from '../editing/text-editor';
import { presetStyle } from './presets';
import { CASES, type Transform, toggleBullets, toggleNumbers } from './transforms';

/**
 * The key of the preset applied last, whichever text it went to; selecting another text does not
 * change it.
 */
let lastPreset = 'normal';
/**
 * One count for all texts: the fifth press gives 4 % 4 = 0, upper case again, even if another text
 * is selected by then. A press with nothing to change counts too.
 */
let caseChanges = 0;

export const lastAppliedPreset = (): string => lastPreset;

function selectedText(): TextAnn | undefined {
  const target = styleTarget();
  return target?.t === 'text' ? target : undefined;
}

function transformInEditor(textarea: HTMLTextAreaElement, transform: Transform, whole: boolean): void {
  const { value, selectionStart: start, selectionEnd: end } = textarea;
  // Without a selection the caret's start and end are equal, and the entire text is changed.
  if (whole || start === end) textarea.value = transform(value);
  else textarea.setRangeText(transform(value.slice(start, end)), start, end, 'select');
  // A value set by script fires no input event, so listeners on the textarea would miss the change
  // without this one.
  textarea.dispatchEvent(new Event('input'));
  textarea.focus();
}

/** In the editor a selected part is changed alone, unless `whole`. Answers whether there was a text to change. */
export function transformActiveOrSelectedText(transform: Transform, label: string, whole = false): boolean {
  const editor = textEditor();
  const selected = selectedText();
  // An open editor goes first, and the selected annotation is then left to it; only without an
  // editor is the annotation updated directly.
  if (editor) transformInEditor(editor.textarea, transform, whole);
  else if (selected) updateAnn(selected, { text: transform(selected.text) }, label);
  return Boolean(editor ?? selected);
}

export function changeCase(): void {
  transformActiveOrSelectedText(CASES[caseChanges++ % CASES.length], 'Change text case');
}

/** "ul" is bullets, anything else numbers. */
export function togglePdfTextListFormat(kind: string): void {
  const toggle = kind === 'ul' ? toggleBullets : toggleNumbers;
  // An empty text gets two sample lines to mark. The list is made with `whole` set, so numbers run
  // on from 1 through all lines and not just the selected ones.
  const asList: Transform = (text) => toggle(text || 'List item 1\nList item 2');
  if (!transformActiveOrSelectedText(asList, 'Format list on PDF text', true)) {
    st('Select a text box or click on the PDF page with Type Text (T) to use Bullet / Numbered lists.');
  }
}

export const applyLineSpacing = (lineHeight: number): void => applyTextStyle({ lineHeight }, 'Change line spacing');

/** With no text to restyle, the next click types in this look. */
function applyPreset(key: string, extra: Partial<TextStyle> = {}): void {
  // What is in `extra` wins over the preset.
  const style = { ...presetStyle(key), ...extra };
  const selected = selectedText();
  lastPreset = key;
  showTextStyle(style);
  saveToolSettings('text', { size: style.size, color: style.color });
  // Just one of the three happens. The tool is switched only when there is neither an editor nor a
  // selected text, and not if a text tool is already active.
  if (textEditor()) restyleTextEditor(style);
  else if (selected) updateAnn(selected, style, 'Apply text style');
  else if (!isTextTool(activeTool())) setTool('text');
}

export const applyTextStylePreset = (key: string): void => applyPreset(key);

export function clearFormatting(): void {
  // Presets carry neither strike-through nor line spacing, so both are reset by hand here;
  // alignment stays as it was.
  applyPreset('normal', { strike: false, lineHeight: DEFAULT_LINE_HEIGHT });
  st('Cleared text formatting to Normal 12pt.');
}
