import { addToCompareRibbon } from '#features/compare';
import { registerCommands } from '#ui/commands';
import { setView } from '#ui/views';
import { provideServices } from '../document/services';
import { createBlankDocument, reorder } from './arranging';
import { images, merge } from './assembling';
import { op } from './operations';
import { printArea } from './printing';

declare module '#ui/commands' {
  interface Commands {
    /** Runs a page or document operation of PDF Studio. */
    op(id: string): Promise<void>;
    /** The same from any view: it shows PDF Studio first. */
    studioOp(id: string): Promise<void>;
  }
}

const PLACE_AMONG_STAMPS = 5;

function studioOp(id: string): Promise<void> {
  setView('edit');
  return op(id);
}

export function initPageOperations(): void {
  registerCommands({ op, studioOp });
  provideServices({ reorder, merge, appendImages: images, createBlankDocument });
  document.body.append(printArea());
  addToCompareRibbon('stamps', PLACE_AMONG_STAMPS, [
    {
      id: 'rib-title-block',
      icon: 'titleBlock',
      label: 'Title Blk',
      title: 'Stamp Interactive ISO / ANSI Engineering Title Block & Revision Table (Alt+B)',
      command: ['studioOp', 'titleblock'],
    },
  ]);
}
