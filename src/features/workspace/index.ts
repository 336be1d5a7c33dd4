import { initDocking } from './docking/init';
import { applyWorkspaceLanguage } from './languages/apply-language';
import { initSmartDefectFilterBar } from './panels/defect-filter-bar';
import { addVisibilityPanel } from './panels/visibility-panel';
import { initSettings } from './settings/init';
import { initSmartManager } from './smart/init';
import { initWorldViewMinimap } from './world-view/init';

export { workspaceAutomation } from './automation';
export { loadPhraseCatalog } from './languages/apply-language';
export { topBarMasters } from './settings/master-controls';

export { isWorldViewActive } from './world-view/mode';

export function initWorkspace(): void {
  addVisibilityPanel();
  initSmartDefectFilterBar();
  initDocking();
  initWorldViewMinimap();
  initSmartManager();
  initSettings();
  // Every run begins in English.
  applyWorkspaceLanguage('en', true);
}
