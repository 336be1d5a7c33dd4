import { applyWorkspaceLanguage } from './languages/apply-language';
import { initSettings } from './settings/init';
import { initSmartManager } from './smart/init';

export { workspaceAutomation } from './automation';
export { loadPhraseCatalog } from './languages/apply-language';
export { topBarMasters } from './settings/master-controls';

export function initWorkspace(): void {
  initSmartManager();
  initSettings();
  // Every run begins in English.
  applyWorkspaceLanguage('en', true);
}
