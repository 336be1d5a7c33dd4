import { applyLayerStateToParsers, deleteLayerFromParsers, syncLayerSetsFromParsers } from './state/layers';
import { DXFState } from './state/state';

/** The names by which scripts know this feature. */
export const dxfWorkbenchAutomation = () => ({
  DXFState: Object.assign(DXFState, { syncLayerSetsFromParsers, applyLayerStateToParsers, deleteLayerFromParsers }),
});
