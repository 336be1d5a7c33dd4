/*
 * Registers the commands that open the equation, GD&T and block dialogs, adds two of them as
 * buttons to the compare ribbon, and listens for the equation shortcut. A command first switches
 * to the studio's view and then opens its dialog, whereas the shortcut works only when that view
 * is already shown.
 */
import { addToCompareRibbon } from '#features/compare';
import { registerCommands } from '#ui/commands';
import { keyOf } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { currentView, setView } from '#ui/views';
import { openBlockLibraryModal } from './blocks/library';
import { openEquationStudio } from './equation/studio';
import { openGDTBuilder } from './gdt/builder';

/**
 * Merges these names into the shared command type, so that registrations and uses are checked by
 * the compiler.
 */
declare module '#ui/commands' {
  interface Commands {
    /** These three bring PDF Studio forward when another view is shown. */
    eEquation(): void;
    eGdt(): void;
    eBlockLibrary(): void;
  }
}

const inStudio = (open: () => void) => (): void => {
  // The view changes before the dialog opens, so the insert has the studio to go to.
  if (currentView() !== 'edit') setView('edit');
  open();
};

/** Also while typing on the page, where the formula may go into the text. */
function onEquationKey(event: KeyboardEvent): void {
  // Leaves the key alone when another handler has taken it or a dialog is already open.
  if (event.defaultPrevented || currentView() !== 'edit' || isModalOpen()) return;
  // On many keyboards = and + share a key, so both forms are accepted.
  if (!['alt+=', 'alt++'].includes(keyOf(event))) return;
  event.preventDefault();
  openEquationStudio();
}

/**
 * The buttons name their commands by string, which must match the keys registered below.
 */
function addCompareButtons(): void {
  addToCompareRibbon('inspection', 3, [
    {
      id: 'rib-gdt',
      icon: 'gdt',
      label: 'GD&T',
      title: 'ASME Y14.5 / ISO 1101 GD&T Feature Control Frame Builder',
      command: 'eGdt',
    },
  ]);
  addToCompareRibbon('stamps', 6, [
    {
      id: 'rib-sym-lib',
      icon: 'blockLib',
      label: 'Symbols',
      title: 'Reusable Engineering Schematic Symbol, Stamp & Block Library',
      command: 'eBlockLibrary',
    },
  ]);
}

export function registerInsertCommands(): void {
  registerCommands({
    eEquation: inStudio(openEquationStudio),
    eGdt: inStudio(openGDTBuilder),
    eBlockLibrary: inStudio(openBlockLibraryModal),
  });
  addCompareButtons();
  addEventListener('keydown', onEquationKey);
}
