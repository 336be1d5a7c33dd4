/*
 * Collects the text features of the studio for callers outside them: one function returns the
 * objects that hold the text state, the other the operations on it. Nothing is computed or cached
 * here. The state is fetched anew on each call, and `inlineText` is null while no inline editor is
 * open, so a caller that keeps an old result can miss an editor opened since.
 */
import { editFromSelection, editItems } from './editing/edit-items';
import {
  cancelInlineTextEditor,
  commitInlineTextEditor,
  openInlineTextEditor,
  textEditor,
} from './editing/text-editor';
import { F, runFind } from './find/find';
import { applyTextStylePreset, togglePdfTextListFormat } from './formatting/actions';
import { samplePdfTextColors } from './letters/colours';
import { renderOrderedSelectionBar } from './ordered/bar';
import {
  addOrderedSelectionItem,
  clearOrderedSelection,
  copyOrderedSelection,
  getOrderedSelectionText,
  moveOrderedSelectionItem,
  orderedState,
  removeOrderedSelectionItem,
} from './ordered/list';
import { markOrderedSelection } from './ordered/marks';
import { applyOrderedWordsReplacements, editOrderedSelectionInOrder } from './ordered/retype';
import { pageText } from './page/page-text';
import { itemAt, itemsIn, wordAt } from './page/readable';
import { copySel, markFromSelection, selBoxes, selInfo } from './selection/selection';

/** The objects that hold the text fields of `QE.E`. */
export const textStateHolders = () =>
  [pageText(), orderedState(), { inlineText: textEditor()?.state ?? null }] as const;

/**
 * The shorthand properties take the names of the imports, so renaming one here renames it for
 * callers too. The end-to-end tests use names such as `wordAt` and `selBoxes` on `window.QE`.
 */
export const textOperations = () => ({
  F,
  addOrderedSelectionItem,
  applyOrderedWordsReplacements,
  applyTextStylePreset,
  cancelInlineTextEditor,
  clearOrderedSelection,
  commitInlineTextEditor,
  copyOrderedSelection,
  copySel,
  editFromSelection,
  editItems,
  editOrderedSelectionInOrder,
  getOrderedSelectionText,
  itemAt,
  itemsIn,
  markFromSelection,
  markOrderedSelection,
  moveOrderedSelectionItem,
  openInlineTextEditor,
  removeOrderedSelectionItem,
  renderOrderedSelectionBar,
  runFind,
  samplePdfTextColors,
  selBoxes,
  selInfo,
  togglePdfTextListFormat,
  wordAt,
});
