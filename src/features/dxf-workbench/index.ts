export { dxfWorkbenchAutomation } from './automation';
export { initDxfWorkbench } from './init';
export { announceChange, beginSaving, markDrawingEdited, setDXFSettings } from './state/changes';
export { drawingText, isUnsaved } from './state/drawing-record';
export { currentEntityDiff } from './state/entity-diff';
export { type DXFChange, dxfChanged, dxfRendered, dxfSlotReplaced } from './state/events';
export { sharedFrame } from './state/frame';
export {
  applyLayerStates,
  applyLayerStateToParsers,
  type DXFLayerInfo,
  deleteLayerFromParsers,
  type LayerChange,
  replaceLayerSets,
  syncLayerSetsFromParsers,
} from './state/layers';
export { type DXFFile, placeDrawings, readDXFFile, type SlotContents, slotsReplacedBy } from './state/slots';
export { type DXFLayerSets, DXFState, drawingIn, drawingName, hasDrawingPair, loadedDrawings } from './state/state';
export { mayReplaceDXFSlots } from './state/unsaved-guard';
