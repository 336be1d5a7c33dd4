/*
 * Puts a composed equation on the page, either as an image annotation that keeps its formula, size
 * and colour, or as a line of Unicode text. Adding or updating an annotation first awaits
 * prepareToInsert, and nothing happens if that answers false. An image's width and height are
 * derived from the drawing of its formula, so new and updated equations both get them from
 * equationFields.
 */
import type { Point } from '#core/geometry';
import { positiveOr } from '#core/numbers';
import { insertAtCaret } from '#ui/dialog/symbol-bar';
import { addAnn, updateAnn } from '../../annotations/store';
import type { ImageAnn } from '../../annotations/types';
import { commitInlineEditor } from '../../document/inline-editor';
import { st } from '../../document/status';
import { cancelInlineTextEditor, textEditor } from '../../text/editing/text-editor';
import { prepareToInsert } from '../placing';
import { DEFAULT_FORMULA_SIZE, formulaDrawing } from './paint';
import { exprToPlainUnicode } from './plain-text';

export interface Equation {
  formula: string;
  /** In points; missing while the field is empty. */
  size: number | undefined;
  color: string;
}

export const MIN_FORMULA_SIZE = 8;
const DEFAULT_TEXT_SIZE = 16;
const EQUATION_AT: Point = { x: 80, y: 120 };
const TEXT_AT: Point = { x: 72, y: 120 };

function equationFields({ formula, size, color }: Equation) {
  const equation = formula.trim() || 'E = mc^2';
  // A missing or zero size becomes 18, and a size of 5 is raised to 8.
  const eqSize = Math.max(MIN_FORMULA_SIZE, size || DEFAULT_FORMULA_SIZE);
  const { w, h } = formulaDrawing(equation, eqSize);
  return { w, h, equation, eqSize, color };
}

/** Closes an open editor, keeping what was typed. Answers where the text stood, if it was one of text. */
function leaveEditor(): Point | undefined {
  const editor = textEditor();
  // Blank text is discarded instead of committed. With no text editor open the comparison is
  // false, so commitInlineEditor is called then too.
  if (editor?.textarea.value.trim() === '') cancelInlineTextEditor();
  else commitInlineEditor();
  return editor ? { x: editor.state.x, y: editor.state.y } : undefined;
}

export async function placeEquation(equation: Equation, existing?: ImageAnn | null): Promise<void> {
  if (!(await prepareToInsert())) return;
  if (existing) {
    // The fields carry no x or y, so the equation stays where the user has put it.
    updateAnn(existing, equationFields(equation), 'Update 2D equation');
    st('Updated 2D mathematical equation on PDF page.');
  } else {
    // An equation begun while typing takes the place where that text stood.
    addAnn({ t: 'image', ...(leaveEditor() ?? EQUATION_AT), ...equationFields(equation) });
    st('Placed 2D equation on PDF page — drag to move or resize, or double-click anytime to edit the formula.');
  }
}

/** At the caret of the text being typed on the page, else as a text of its own. */
export async function insertEquationAsText({ formula, size, color }: Equation): Promise<void> {
  const text = exprToPlainUnicode(formula);
  const editor = textEditor();
  if (editor) {
    // Only the characters go in here; the equation's size and colour are not used.
    insertAtCaret(editor.textarea, text);
  } else if (await prepareToInsert()) {
    const style = { fam: 'Cambria Math', size: positiveOr(size, DEFAULT_TEXT_SIZE), color, italic: true };
    addAnn({ t: 'text', ...TEXT_AT, text, ...style });
    st('Inserted mathematical formula as Unicode text on PDF page.');
  }
}
