export { dxfStudioAutomation } from './automation';
export { historyChanged } from './document/events';
export { redo, trimHistory, undo } from './document/history';
export { StudioState } from './document/state';
export { initDxfStudio } from './lifecycle';
export { requestRender } from './render/frame';
export { canvasElements } from './view/canvas';
export { zoomExtents } from './view/zoom';
