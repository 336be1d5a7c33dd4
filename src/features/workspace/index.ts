/*
 * Starts the workspace's features in one fixed sequence and re-exports what the rest of the
 * program uses from them. Importing it runs no setup of its own; that waits for initWorkspace.
 */
import { initDocking } from './docking/init';
import { applyWorkspaceLanguage } from './languages/apply-language';
import { initSmartDefectFilterBar } from './panels/defect-filter-bar';
import { addVisibilityPanel } from './panels/visibility-panel';
import { initSettings } from './settings/init';
import { initShortcuts } from './shortcuts/start-up';
import { initSmartManager } from './smart/init';
import { initWorldViewMinimap } from './world-view/init';

export { workspaceAutomation } from './automation';
export { loadPhraseCatalog } from './languages/apply-language';
export { topBarMasters } from './settings/master-controls';
export { formatKeyCap } from './shortcuts/key-string';
export { isVacatedKey } from './shortcuts/manager';
export { routeKey, tableKeys } from './shortcuts/route-key';
export { appliesIn, commandIn, type KeyScope, type ScopedCommand } from './shortcuts/table/row';

export { isWorldViewActive } from './world-view/mode';

/**
 * The language comes last, after the features have been set up. The silent English switch shows no
 * toast and loads no catalog, but it does overwrite the stored qv_lang.
 */
export function initWorkspace(): void {
  addVisibilityPanel();
  initSmartDefectFilterBar();
  initDocking();
  initWorldViewMinimap();
  initSmartManager();
  initSettings();
  initShortcuts();
  // Every run begins in English.
  applyWorkspaceLanguage('en', true);
}
