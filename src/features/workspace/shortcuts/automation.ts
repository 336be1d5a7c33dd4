/*
 * Collects the shortcut table, the manager and the functions for keyboard navigation and the HUD
 * in one object, without behaviour of its own.
 */
import { initKeyboardNavigation } from './dispatcher';
import { buildKeyboardHUDHTML, closeKeyboardHUD, showKeyboardHUD } from './editor-modal';
import { ShortcutManager } from './manager';
import { KEYBOARD_SHORTCUTS_SPEC } from './table/sections';

export const shortcutsAutomation = {
  KEYBOARD_SHORTCUTS_SPEC,
  ShortcutManager,
  buildKeyboardHUDHTML,
  closeKeyboardHUD,
  initKeyboardNavigation,
  showKeyboardHUD,
};
