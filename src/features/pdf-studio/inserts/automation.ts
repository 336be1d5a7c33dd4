/*
 * Gathers the openers, painters and text converters of the equation, GD&T, table and block inserts
 * into one object for scripted use. A new object is made on each call, but apart from the one
 * wrapper its members are the imported functions themselves.
 */
import { openBlockLibraryModal } from './blocks/library';
import { renderMathFormulaToCanvas } from './equation/paint';
import { exprToPlainUnicode } from './equation/plain-text';
import { openEquationStudio } from './equation/studio';
import { openGDTBuilder } from './gdt/builder';
import { renderGDTFrameToCanvas } from './gdt/paint';
import { cancelInlineTableEditor, commitInlineTableEditor, openInlineTableEditor } from './table/inline-editor';
import { renderTableToCanvas } from './table/paint';
import { createTableSpec } from './table/spec';
import { openTableStudio } from './table/studio';

/** Members of `QE`. */
export const insertOperations = () => ({
  cancelInlineTableEditor,
  // The async wrapper takes no arguments, gives the caller a promise in any case, and turns a
  // thrown error into a rejection.
  commitInlineTableEditor: async () => commitInlineTableEditor(),
  createTableSpec,
  exprToPlainUnicode,
  openBlockLibraryModal,
  openEquationStudio,
  openGDTBuilder,
  openInlineTableEditor,
  openTableStudio,
  renderGDTFrameToCanvas,
  renderMathFormulaToCanvas,
  renderTableToCanvas,
});
