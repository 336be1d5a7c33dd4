export { dxfStudioAutomation } from './automation';
export { historyChanged } from './document/events';
export { trimHistory } from './document/history';
export { initDxfStudio } from './lifecycle';
export { canvasElements } from './view/canvas';
