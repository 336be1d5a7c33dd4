/*
 * Loads the global styles on import and starts the shared interface services, from theme to
 * password prompt, in a single call.
 */
import '@fontsource-variable/inter/wght.css';
import './styles/fonts.css';
import './styles/tokens.css';
import './styles/base.css';
import './styles/controls.css';
import './styles/surfaces.css';
import { initDecimalComma } from './decimal-comma';
import { initEditingMenu } from './editing-menu';
import { initMenus } from './menu';
import { initModals } from './modal';
import { initPointerFocus } from './pointer-focus';
import { initProgress } from './progress';
import { initPasswordPrompt } from './protected-pdf';
import { initSymbolFonts } from './symbol-fonts';
import { initTheme } from './theme';

/** Runs before any feature, so that an open menu or modal hears a key first. */
export function initKit(): void {
  initTheme();
  initSymbolFonts();
  // Menus take keys on the window while capturing, modals on the document while bubbling, so
  // Escape closes an open menu and spares the modal.
  initMenus();
  initEditingMenu();
  initModals();
  initPointerFocus();
  initDecimalComma();
  initProgress();
  initPasswordPrompt();
}
