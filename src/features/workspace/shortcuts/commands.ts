/** The commands that reach across views, and so belong to none of them. */
import { ACT, type CommandRef, callCommand, registerCommands } from '#ui/commands';
import { showToast } from '#ui/toast';
import { toggleUnitSystem } from '#ui/unit-system';
import { currentView, setView, type ViewName } from '#ui/views';
import { showKeyboardHUD } from './editor-modal';

declare module '#ui/commands' {
  interface Commands {
    /** Opens the shortcut editor. */
    shortcuts(): void;
    showView(view: ViewName): void;
    openBInCompare(): unknown;
    openInPdfStudio(): unknown;
    openInDxfStudio(): unknown;
    /** In DXF Studio it flips both docks. */
    collapseSidebar(): void;
    expandSidebar(): void;
    toggleUnitSystem(): void;
  }
}

const inView = (view: ViewName, command: CommandRef) => (): unknown => {
  setView(view);
  return callCommand(command);
};

/** Compare's panel and PDF Studio's drawer go together, whichever of the two views is shown. */
function showSidebars(shown: boolean): void {
  ACT.cSidePanel(!shown);
  ACT.eShowPanel(shown);
  showToast(shown ? 'Sidebar expanded' : 'Sidebar collapsed (Press ] to expand)');
}

export function registerShortcutCommands(): void {
  registerCommands({
    shortcuts: showKeyboardHUD,
    showView: setView,
    openBInCompare: inView('compare', 'openB'),
    openInPdfStudio: inView('edit', 'eOpen'),
    openInDxfStudio: inView('dxf', 'dxfOpen'),
    collapseSidebar: () => (currentView() === 'dxf' ? ACT.dxfToggleDocks() : showSidebars(false)),
    expandSidebar: () => (currentView() === 'dxf' ? ACT.dxfToggleDocks(true) : showSidebars(true)),
    toggleUnitSystem,
  });
}
