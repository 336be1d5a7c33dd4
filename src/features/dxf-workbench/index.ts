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
export { redactionCaveat, savedDrawingCaveat } from './export/caveats';
export { type ExportedDXF, revisedPageAsDXF } from './export/export-dxf';
export {
  copiesWithComments,
  type ExportedPage,
  exportedDefectSources,
  exportedPageSources,
} from './export/page-sources';
export { initDxfWorkbench } from './init';
export { UnreadableDXF } from './intake/load';
export { dxfSwitches } from './intake/router';
export { captureDXFSession, compareDXFPair, restoreDXFSession } from './intake/session';
export { reRenderActiveDXFLayers } from './sheet/render';
export { announceChange, beginSaving, markDrawingEdited, setDXFSettings } from './state/changes';
export { isSameFile, isUnsaved, latestEditOf, markReturnedTo, writeDrawing } from './state/drawing-record';
export { currentEntityDiff, currentUnseenChanges } from './state/entity-diff';
export {
  type DXFChange,
  dxfChanged,
  dxfRendered,
  dxfSlotReplaced,
  layerActionBegun,
  layerActionEnded,
} from './state/events';
export { sharedFrame } from './state/frame';
export {
  includeInComparison,
  isLayerCompared,
  isLayerFrozen,
  isLayerLocked,
  isLayerVisible,
} from './state/layer-switches';
export {
  applyLayerStateToParsers,
  type DXFLayerInfo,
  deleteLayerFromParsers,
  isValidLayerName,
  knownLayerName,
  purgeLayersFromParsers,
  showRestoredSwitches,
  syncLayerSetsFromParsers,
  usesLayer,
} from './state/layers';
export { describeUnseenChange, notSavedNotice, notShownNotice } from './state/left-out';
export { type DXFFile, placeDrawings, readDXFFile, type SlotContents, slotsReplacedBy } from './state/slots';
export { DXFState, drawingIn, drawingName, hasDrawingPair, loadedDrawings } from './state/state';
export { hasWorkToLose, mayReplaceDXFSlots, unfinishedWorkTests } from './state/unsaved-guard';
