/** The commands of the editor's frame: files, views, docks and layers. Tools and edits declare their own. */
import type { Slot } from '#core/slots';
import { native } from '#platform/native';
import { registerCommands } from '#ui/commands';
import { getActiveParser } from '../document/active-drawing';
import { createNewBlankDXF } from '../document/blank';
import { refreshAllUI } from '../document/events';
import { handleDroppedFiles } from '../document/open';
import { StudioState } from '../document/state';
import type { ViewPresetKey } from '../document/tables';
import { sendDXFToPDFStudio, syncAndSendToCompare } from '../output/handover';
import { DXF_FILES, exportDXFStudioPNG, exportDXFStudioSVG, saveModifiedDXFFile } from '../output/save';
import { redoWithTool, undoWithTool } from '../tools/save-points';
import { setViewPreset } from '../view/orientation';
import { is3DViewActive } from '../view/viewport';
import { zoomBy, zoomExtents } from '../view/zoom';
import { type Dock, toggleDock, toggleDocks } from './docks';
import { type DraftingAid, toggleAid } from './drafting-aids';
import { addNewLayerPrompt, purgeUnused, setAllLayersVis, unlockAll } from './layers/actions';
import { showRibbonTabAt } from './ribbon/ribbon';
import { commitTyping } from './typing';

declare module '#ui/commands' {
  interface Commands {
    /** In the active drawing's unit unless one is given. */
    dxfNew(unit?: string): void;
    /** Without a slot, one file to edit or two to compare. */
    dxfOpen(slot?: Slot): Promise<void>;
    dxfSave(): Promise<unknown>;
    dxfExportSVG(): Promise<unknown>;
    dxfExportPNG(): Promise<void>;
    dxfSendToPDFStudio(): Promise<void>;
    dxfSendToCompare(): Promise<void>;
    dxfUndo(): void;
    dxfRedo(): void;
    dxfDeselect(): void;
    dxfZoomIn(): void;
    dxfZoomOut(): void;
    dxfZoomExtents(): void;
    dxfViewPreset(preset: ViewPresetKey): void;
    dxfToggle3D(): void;
    dxfToggleAid(aid: DraftingAid): void;
    dxfToggleDock(dock: Dock): void;
    dxfToggleDocks(show?: boolean): void;
    /** By position, from 0. */
    dxfRibbonTab(index: number): void;
    dxfNewLayer(): Promise<void>;
    dxfAllLayers(on: boolean): void;
    dxfUnlockLayers(): void;
    dxfPurgeLayers(): void;
  }
}

const ZOOM_STEP = 1.25;

async function openDxfForSlot(slot?: Slot): Promise<void> {
  const title = slot
    ? `Open AutoCAD DXF into Slot ${slot}`
    : 'Open AutoCAD DXF in DXF Studio (Select 1 File to Edit or 2 Files to Compare)';
  await handleDroppedFiles(await native.openFiles({ title, multi: !slot, filters: [DXF_FILES] }), slot);
}

function deselect(): void {
  StudioState.selectedIds.clear();
  refreshAllUI();
}

/** A key starts these with the caret still in a field, and what they write must hold the value shown there. */
function withTypedValue<Result>(output: () => Result): () => Result {
  return () => {
    commitTyping();
    return output();
  };
}

export function registerFrameCommands(): void {
  registerCommands({
    dxfNew: (unit) => createNewBlankDXF(unit ?? getActiveParser()?.unitName),
    dxfOpen: openDxfForSlot,
    dxfSave: withTypedValue(saveModifiedDXFFile),
    dxfExportSVG: withTypedValue(exportDXFStudioSVG),
    dxfExportPNG: withTypedValue(exportDXFStudioPNG),
    dxfSendToPDFStudio: withTypedValue(sendDXFToPDFStudio),
    dxfSendToCompare: withTypedValue(syncAndSendToCompare),
    dxfUndo: undoWithTool,
    dxfRedo: redoWithTool,
    dxfDeselect: deselect,
    dxfZoomIn: () => zoomBy(ZOOM_STEP),
    dxfZoomOut: () => zoomBy(1 / ZOOM_STEP),
    dxfZoomExtents: zoomExtents,
    dxfViewPreset: setViewPreset,
    dxfToggle3D: () => setViewPreset(is3DViewActive() ? 'top' : 'sw_iso'),
    dxfToggleAid: toggleAid,
    dxfToggleDock: toggleDock,
    dxfToggleDocks: toggleDocks,
    dxfRibbonTab: showRibbonTabAt,
    dxfNewLayer: addNewLayerPrompt,
    dxfAllLayers: setAllLayersVis,
    dxfUnlockLayers: unlockAll,
    dxfPurgeLayers: purgeUnused,
  });
}
