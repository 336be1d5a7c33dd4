import { createNewBlankDXF } from './document/blank';
import { BUILTIN_CAD_BLOCKS } from './document/builtin-blocks';
import { refreshAllUI } from './document/events';
import { redo, trimMemory, undo } from './document/history';
import { handleDroppedFiles } from './document/open';
import { StudioState } from './document/state';
import { VIEW_PRESETS } from './document/tables';
import { init, onShow, syncFromDXFState } from './lifecycle';
import { renderCanvas } from './render/frame';
import { setViewAngles, setViewPreset, setVisualStyle } from './view/orientation';
import { project3DPoint, screenToWorld, worldToScreen } from './view/viewport';
import { zoomExtents } from './view/zoom';

const DXFStudio = {
  StudioState,
  VIEW_PRESETS,
  BUILTIN_CAD_BLOCKS,
  init,
  onShow,
  renderCanvas,
  syncFromDXFState,
  createNewBlankDXF,
  setViewPreset,
  setViewAngles,
  setVisualStyle,
  project3DPoint,
  worldToScreen,
  screenToWorld,
  zoomExtents,
  trimMemory,
  handleDroppedFiles,
  undo,
  redo,
  refreshAllUI,
};

/** The names by which scripts know this feature. */
export const dxfStudioAutomation = { DXFStudio };
