import { applyWorkspaceLanguage } from './languages/apply-language';

export { workspaceAutomation } from './automation';
export { loadPhraseCatalog } from './languages/apply-language';

export function initWorkspace(): void {
  // Every run begins in English.
  applyWorkspaceLanguage('en', true);
}
