/*
 * Fills the shortcut store first, then registers the shortcut commands, then starts listening for
 * keys.
 */
import { registerShortcutCommands } from './commands';
import { initKeyboardNavigation } from './dispatcher';
import { ShortcutManager } from './manager';

export function initShortcuts(): void {
  ShortcutManager.init();
  registerShortcutCommands();
  initKeyboardNavigation();
}
