/** The feature's commands, and the controls of the Compare view that name them. */
import { addLaunchCard, addToCompareRibbon, contextMenuSources, type LaunchCard } from '#features/compare';
import { registerCommands } from '#ui/commands';
import type { MenuEntry } from '#ui/menu';
import type { RibbonButton } from '#ui/ribbon';
import { setView } from '#ui/views';
import { showDXFPreCompareModal } from './dialogs/precompare-dialog';
import { promptDXFExport, showDXFWorkbenchModal, type WorkbenchTab } from './dialogs/workbench-dialog';
import { promptDXFImport } from './intake/stage';

/**
 * Merges these names into the shared Commands interface. The buttons, the card and the menu entry
 * refer to commands by the same strings, so a rename has to be made here, in those tables and in
 * the registration below.
 */
declare module '#ui/commands' {
  interface Commands {
    promptDXFImport(): Promise<void>;
    promptDXFExport(): void;
    showDXFPreCompareModal(): void;
    showDXFWorkbenchModal(tab?: WorkbenchTab): void;
    showDXFStudio(): void;
  }
}

const DXF_BUTTONS: readonly RibbonButton[] = [
  {
    id: 'rib-cad-import',
    icon: 'dxfIn',
    label: 'Import DXF',
    phrase: 'importDxf',
    command: 'promptDXFImport',
    title: 'Import One or Two DXF Drawings for the Native Vector Compare',
  },
  {
    id: 'rib-dxf-precompare',
    icon: 'tabCompare',
    label: 'Layers',
    phrase: 'compareLayers',
    command: 'showDXFPreCompareModal',
    title: 'Select Which DXF Layers to Compare, Lock/Unlock or Remove Layers Before Native Vector Compare',
  },
  {
    id: 'rib-open-dxf-studio',
    icon: 'cadDxf',
    label: 'DXF Studio',
    phrase: 'dxfStudioTab',
    command: 'showDXFStudio',
    title: 'Switch to the DXF Studio Editor: Draw, Modify, Trim, Offset, Layer Manager & Properties (Ctrl+3)',
  },
];

/**
 * Kept apart from the buttons above because it goes into the ribbon's 'export' group, not the
 * 'dxf' one.
 */
const EXPORT_BUTTON: RibbonButton = {
  id: 'rib-export-dxf',
  icon: 'dxfOut',
  label: 'Export .dxf',
  phrase: 'exportDxf',
  command: 'promptDXFExport',
  title: 'Export the Vector Geometry and Revision Clouds as a DXF Drawing',
};

const IMPORT_CARD: LaunchCard = {
  id: 'qv-cmp-launch-dxf',
  row: 'operations',
  position: 3,
  icon: 'dxfIn',
  title: 'DXF Studio Compare',
  titlePhrase: 'cardCmpDxf',
  line: 'ASCII R12/R2000 Vector Diff',
  tooltip: 'Import DXF drawings',
  command: 'promptDXFImport',
};

/**
 * The source below is given this function itself, not a finished list, so the entries are built
 * whenever it is called.
 */
const exportEntries = (): MenuEntry[] => [{ l: 'Layered drawing (DXF)...', ic: 'dxfOut', a: 'promptDXFExport' }];

/**
 * The tables above are only data until this runs: it ties the command names to their functions,
 * then hands the controls that use those names to the Compare view.
 */
export function registerDXFCommands(): void {
  registerCommands({
    promptDXFImport,
    promptDXFExport,
    showDXFPreCompareModal,
    showDXFWorkbenchModal,
    // The only command without a function of its own in this feature: it just switches the page to
    // the 'dxf' view.
    showDXFStudio: () => setView('dxf'),
  });
  addToCompareRibbon('dxf', 1, DXF_BUTTONS);
  addToCompareRibbon('export', 3, [EXPORT_BUTTON]);
  addLaunchCard(IMPORT_CARD);
  contextMenuSources.add({ section: 'export', entries: exportEntries });
}
