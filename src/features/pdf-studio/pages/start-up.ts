import { addToCompareRibbon } from '#features/compare';
import { registerCommands } from '#ui/commands';
import { setView } from '#ui/views';
import { targets } from '../document/state';
import { reorder } from './arranging';
import { op } from './operations';
import { printArea } from './printing';

declare module '#ui/commands' {
  interface Commands {
    /** Runs a page or document operation of PDF Studio. */
    op(id: string): Promise<void>;
    /** The same from any view: it shows PDF Studio first. */
    studioOp(id: string): Promise<void>;
    /** Moves the selected pages before the page with this index. */
    eMovePagesBefore(page: number): Promise<void>;
  }
}

const PLACE_AMONG_STAMPS = 5;

function studioOp(id: string): Promise<void> {
  setView('edit');
  return op(id);
}

export function initPageOperations(): void {
  registerCommands({ op, studioOp, eMovePagesBefore: (page) => reorder(targets(), page) });
  document.body.append(printArea());
  addToCompareRibbon('stamps', PLACE_AMONG_STAMPS, [
    {
      id: 'rib-title-block',
      icon: 'titleBlock',
      label: 'Title Blk',
      title: 'Stamp Interactive ISO / ANSI Engineering Title Block & Revision Table',
      command: ['studioOp', 'titleblock'],
    },
  ]);
}
