/*
 * Gathers the state and operations of the tools for scripts that drive the studio. It does no work
 * itself: it passes on functions and live state objects from the other modules under the names
 * that scripts use.
 */
import { QVNotePreview } from '#ui/note-card';
import { annClipboard, bringSelToFront, duplicateSelectedAnn, sendSelToBack } from '../annotations/actions';
import { commentBBox, findNoteNearPoint } from '../annotations/notes';
import { hit, hitAnnAt } from '../annotations/page-records';
import { faiManagerOf } from '../annotations/schedule';
import { addAnn } from '../annotations/store';
import { applySecurityRedaction } from '../commit/redaction';
import { customFontFiles, loadCustomFontFile } from '../fonts/custom-fonts';
import { drawAnn, overlay } from '../paint/overlay';
import { hitComment } from './comments';
import { shouldShowContextualDock, updateContextualToolDock } from './dock';
import { eraseAtPoint } from './eraser';
import { showEditorNoteHover } from './note-hover';
import { toolCancel, toolDone, toolOff, toolRewind } from './session';
import { pointerState, styleFields, toolSettings, toolState } from './state';
import { applyEditorSizeValue, applyFontSizeValue } from './styling';
import { setTool } from './switching';

/**
 * The getters ask anew at each read, so a script sees the present value. Spreading this object
 * would read them once and freeze the result. They have no setters, so a script cannot replace
 * these values here.
 */
const readOnlyFields = {
  toolSettings,
  get clip() {
    return annClipboard();
  },
  get customFonts() {
    return customFontFiles();
  },
  get faiManager() {
    return faiManagerOf();
  },
};

/** The objects that hold the tools' fields of `QE.E`. */
export const toolStateHolders = () => [toolState(), styleFields, pointerState, readOnlyFields] as const;

/**
 * The shorthand makes each imported name the public one, so renaming a function renames what
 * scripts call.
 */
export const annotationOperations = () => ({
  addAnn,
  applyEditorSizeValue,
  applyFontSizeValue,
  applySecurityRedaction,
  bringSelToFront,
  commentBBox,
  drawAnn,
  duplicateSelectedAnn,
  eraseAtPoint,
  findNoteNearPoint,
  hit,
  hitAnnAt,
  hitComment,
  loadCustomFontFile,
  overlay,
  QVNotePreview,
  sendSelToBack,
  setTool,
  shouldShowContextualDock,
  showEditorNoteHover,
  toolCancel,
  toolDone,
  toolOff,
  toolRewind,
  updateContextualToolDock,
});

/**
 * The same functions as above under names with an `ed` prefix; both sets must go on working.
 */
export const toolAutomation = () => ({
  QVNotePreview,
  edToolDone: toolDone,
  edToolCancel: toolCancel,
  edToolRewind: toolRewind,
  edToolOff: toolOff,
});
