import type { DXFEntityDiff } from '#engines/dxf';
import { invalidateSnapIndex } from '#features/markup';
import { showDXFPreCompareModal } from './dialogs/precompare-dialog';
import { promptDXFExport, showDXFWorkbenchModal } from './dialogs/workbench-dialog';
import { openExternalCADOrCAM } from './intake/router';
import { promptDXFImport, stageAndPromptDXFFiles } from './intake/stage';
import { isSheetOutdated } from './sheet/doc-proxy';
import { reRenderActiveDXFLayers } from './sheet/render';
import { currentEntityDiff } from './state/entity-diff';
import { applyLayerStateToParsers, deleteLayerFromParsers, syncLayerSetsFromParsers } from './state/layers';
import { DXFState } from './state/state';

/** The comparison is put off until somebody asks for it, and a script asks by reading `lastEntityDiff`. */
function publishedState() {
  const members = {
    syncLayerSetsFromParsers,
    applyLayerStateToParsers,
    deleteLayerFromParsers,
    lastEntityDiff: DXFState.keptDiff,
    _studioDirty: false,
  };
  return Object.defineProperties(Object.assign(DXFState, members), {
    lastEntityDiff: {
      get: currentEntityDiff,
      set: (diff: DXFEntityDiff | null) => Object.assign(DXFState, { keptDiff: diff }),
    },
    _studioDirty: { get: isSheetOutdated },
  });
}

/** The names by which scripts know this feature, page-wide and as members of `UIRibbon`. */
export const dxfWorkbenchAutomation = () => ({
  DXFState: publishedState(),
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
