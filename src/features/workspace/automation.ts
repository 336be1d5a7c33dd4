/*
 * Gathers the workspace functions and objects that scripts may use into one flat record, keyed by
 * the names they are called by. Each call builds a new record, but the dock manager in it is the
 * shared layout object itself, which `dockManagerForScripts` extends in place.
 */
import { dockManagerForScripts } from './docking/automation';
import {
  applyWorkspaceLanguage,
  I18N_DICTIONARY,
  OrvaneI18nCatalog,
  translateUIString,
} from './languages/apply-language';
import { openWorkstationSettingsModal, refreshSettingsShortcutsPane } from './settings/page';
import { shortcutsAutomation } from './shortcuts/automation';
import { openCommandPaletteModal } from './smart/command-palette';
import { smartPurgeMemory } from './smart/purge';
import { SmartManager } from './smart/smart-manager';
import { toggleWorldView } from './world-view/minimap';
import { isWorldViewActive } from './world-view/mode';

/**
 * `shortcutsAutomation` is spread first, so a key listed below wins over one of the same name
 * there.
 */
export const workspaceAutomation = () => ({
  ...shortcutsAutomation,
  SmartManager,
  openCommandPaletteModal,
  openWorkstationSettingsModal,
  refreshSettingsShortcutsPane,
  qvTrimMemory: smartPurgeMemory,
  applyWorkspaceLanguage,
  I18N_DICTIONARY,
  OrvaneI18nCatalog,
  translateUIString,
  OrvaneDockManager: dockManagerForScripts(),
  isWorldViewActive,
  toggleWorldView,
});
