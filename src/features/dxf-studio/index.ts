export { dxfStudioAutomation } from './automation';
export { historyChanged } from './document/events';
export { trimMemory } from './document/history';
export { isSelectionInHand } from './document/selection';
export { initDxfStudio } from './lifecycle';
export { canvasElements } from './view/canvas';
