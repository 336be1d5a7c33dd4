import { invalidateSnapIndex } from '#features/markup';
import { showDXFPreCompareModal } from './dialogs/precompare-dialog';
import { promptDXFExport, showDXFWorkbenchModal } from './dialogs/workbench-dialog';
import { openExternalCADOrCAM } from './intake/router';
import { promptDXFImport, stageAndPromptDXFFiles } from './intake/stage';
import { reRenderActiveDXFLayers } from './sheet/render';
import { applyLayerStateToParsers, deleteLayerFromParsers, syncLayerSetsFromParsers } from './state/layers';
import { DXFState } from './state/state';

/** The names by which scripts know this feature, page-wide and as members of `UIRibbon`. */
export const dxfWorkbenchAutomation = () => ({
  DXFState: Object.assign(DXFState, { syncLayerSetsFromParsers, applyLayerStateToParsers, deleteLayerFromParsers }),
  openExternalCADOrCAM,
  promptDXFExport,
  promptDXFImport,
  // The index takes the drawing's features in by itself whenever it is rebuilt.
  registerActiveDXFOSNAP: invalidateSnapIndex,
  reRenderActiveDXFLayers,
  showDXFPreCompareModal,
  showDXFWorkbenchModal,
  stageAndPromptDXFFiles,
});
