export { dxfWorkbenchAutomation } from './automation';
export {
  changeEveryLayer,
  INVALID_LAYER_NAME,
  takingPart,
  toggleFrozen,
  unlockAllLayers,
} from './dialogs/layer-actions';
export { showDXFPreCompareModal } from './dialogs/precompare-dialog';
export { showDXFWorkbenchModal } from './dialogs/workbench-dialog';
export { revisedPageAsDXF } from './export/export-dxf';
export { type ExportedPage, exportedDefectSources, exportedPageSources } from './export/page-sources';
export { initDxfWorkbench } from './init';
export { DXF_FILTER, loadDXFFiles } from './intake/load';
export { dxfSwitches, openExternalCADOrCAM } from './intake/router';
export { captureDXFSession, compareDXFPair, restoreDXFSession } from './intake/session';
export { promptDXFImport, stageAndPromptDXFFiles } from './intake/stage';
export { reRenderActiveDXFLayers } from './sheet/render';
export { announceChange, beginSaving, markDrawingEdited, setDXFSettings } from './state/changes';
export { drawingText, isUnsaved, writeDrawing } from './state/drawing-record';
export { currentEntityDiff } from './state/entity-diff';
export { type DXFChange, dxfChanged, dxfRendered, dxfSlotReplaced } from './state/events';
export { sharedFrame } from './state/frame';
export {
  applyLayerStates,
  applyLayerStateToParsers,
  type DXFLayerInfo,
  deleteLayerFromParsers,
  isValidLayerName,
  type LayerChange,
  purgeLayersFromParsers,
  replaceLayerSets,
  syncLayerSetsFromParsers,
  usesLayer,
} from './state/layers';
export { notSavedNotice, notShownNotice } from './state/left-out';
export { type DXFFile, placeDrawings, readDXFFile, type SlotContents, slotsReplacedBy } from './state/slots';
export { type DXFLayerSets, DXFState, drawingIn, drawingName, hasDrawingPair, loadedDrawings } from './state/state';
export { mayReplaceDXFSlots } from './state/unsaved-guard';
