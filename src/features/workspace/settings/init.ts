/*
 * Registers the commands that open the settings page and applies the stored scale and object snap
 * at startup.
 */
import { registerCommands } from '#ui/commands';
import { applyUiScale } from './appearance';
import { addBackdropMaster } from './master-controls';
import { applyObjectSnapDefault } from './object-snap';
import { openWorkstationSettingsModal, type SettingsTab } from './page';

declare module '#ui/commands' {
  interface Commands {
    prefs(): void;
    settings(tab?: SettingsTab): void;
  }
}

export function initSettings(): void {
  // The wrapper around prefs passes no tab, so it opens the default one.
  registerCommands({ prefs: () => openWorkstationSettingsModal(), settings: openWorkstationSettingsModal });
  addBackdropMaster();
  applyUiScale();
  applyObjectSnapDefault();
}
