/*
 * Gathers functions from across the drawing editor into one plain object for scripts and adds no
 * logic of its own, so a call through it runs the very function that the editor's modules export.
 * `DXFStudio` holds the editor's commands together with its state object, while `DXFStudioTools`
 * holds functions taken straight from the geometry modules. The four save-point functions are
 * offered a second time under `dxfTool` names. `StudioState` is handed out by reference: a script
 * that writes to it changes the live state, and nothing here redraws afterwards, which is what
 * `refreshAllUI` is for.
 */
import { createNewBlankDXF } from './document/blank';
import { BUILTIN_CAD_BLOCKS } from './document/builtin-blocks';
import { refreshAllUI } from './document/events';
import { redo, trimMemory, undo } from './document/history';
import { handleDroppedFiles } from './document/open';
import { StudioState } from './document/state';
import { VIEW_PRESETS } from './document/tables';
import { breakEntity, lengthenEntity } from './geometry/break-lengthen';
import { purgeDrawing } from './geometry/cleanup';
import { computeSelectionMetrics, moveEntitiesToOrigin } from './geometry/metrics';
import { init, onShow, syncFromDXFState } from './lifecycle';
import { sendDXFToPDFStudio, syncToPDFStudioIfNeeded } from './output/handover';
import { exportDXFStudioPNG, exportDXFStudioSVG, saveModifiedDXFFile } from './output/save';
import { getEntityGrips } from './query/grips';
import { renderCanvas } from './render/frame';
import { setActiveTool } from './tools/activate';
import { arrayPolarSelectedEntities, arrayRectSelectedEntities } from './tools/arrays';
import { executeCommandLine } from './tools/command-line';
import { chamferTwoLines } from './tools/corner-tools';
import { applyOrthoAndSnap } from './tools/cursor-point';
import { setHighlightBoxMils, toggleDiffBoxes } from './tools/diff-boxes';
import { applyGripDrag } from './tools/grip-edit';
import {
  breakEntityAtPoint,
  computeSelectionAreaAndLength,
  lengthenSelectedEntities,
  moveSelectionToOrigin,
  overkillDuplicateEntities,
  purgeUnusedLayersAndZeroEntities,
} from './tools/precision';
import { toolCancel, toolDone, toolOff, toolRewind } from './tools/save-points';
import {
  deleteSelectedEntities,
  duplicateSelectedEntities,
  explodeSelectedEntities,
  joinSelectedEntities,
} from './tools/selection-edits';
import {
  create3DBoxEntity,
  createDonutEntity,
  createRegularPolygon,
  createRevisionCloud,
} from './tools/shape-builders';
import { setViewAngles, setViewPreset, setVisualStyle } from './view/orientation';
import { project3DPoint, screenToWorld, worldToScreen } from './view/viewport';
import { zoomExtents } from './view/zoom';

/**
 * The shorthand ties each key to the name of an import, so renaming a function in its module and
 * here also renames what scripts call. To keep scripts working after such a rename, write the old
 * key out in full, as `breakEntityAtPoint: breakEntity` does below.
 */
const DXFStudio = {
  StudioState,
  VIEW_PRESETS,
  BUILTIN_CAD_BLOCKS,
  init,
  onShow,
  renderCanvas,
  syncFromDXFState,
  createNewBlankDXF,
  setActiveTool,
  setViewPreset,
  setViewAngles,
  setVisualStyle,
  project3DPoint,
  worldToScreen,
  screenToWorld,
  executeCommandLine,
  zoomExtents,
  getEntityGrips,
  applyGripDrag,
  applyOrthoAndSnap,
  chamferTwoLines,
  createRegularPolygon,
  createDonutEntity,
  createRevisionCloud,
  create3DBoxEntity,
  arrayRectSelectedEntities,
  arrayPolarSelectedEntities,
  joinSelectedEntities,
  overkillDuplicateEntities,
  breakEntityAtPoint,
  lengthenSelectedEntities,
  moveSelectionToOrigin,
  purgeUnusedLayersAndZeroEntities,
  computeSelectionAreaAndLength,
  setHighlightBoxMils,
  toggleDiffBoxes,
  trimMemory,
  deleteSelectedEntities,
  duplicateSelectedEntities,
  explodeSelectedEntities,
  saveModifiedDXFFile,
  exportDXFStudioSVG,
  exportDXFStudioPNG,
  sendDXFToPDFStudio,
  syncToPDFStudioIfNeeded,
  handleDroppedFiles,
  toolDone,
  toolCancel,
  toolRewind,
  toolOff,
  undo,
  redo,
  refreshAllUI,
};

/**
 * `breakEntityAtPoint` here is `breakEntity` from the geometry module, while the same key in
 * `DXFStudio` is the function from `tools/precision`. They are two functions behind one name, so
 * check the arguments before swapping one for the other.
 */
const DXFStudioTools = {
  breakEntityAtPoint: breakEntity,
  lengthenEntity,
  moveEntitiesToOrigin,
  purgeDrawing,
  computeSelectionMetrics,
};

/** The names by which scripts know this feature. */
export const dxfStudioAutomation = {
  DXFStudio,
  DXFStudioTools,
  dxfToolDone: toolDone,
  dxfToolCancel: toolCancel,
  dxfToolRewind: toolRewind,
  dxfToolOff: toolOff,
};
