/** What every page operation works with. */
import type { PDFDocument } from '@cantoo/pdf-lib';
import { whileBusy } from '#ui/progress';
import { edit } from '../document/changes';
import { openDocument } from '../document/open';
import { currentDocument, type StudioDocument, targets } from '../document/state';
import { st } from '../document/status';
import { saveWriter } from '../document/writer';

export const pageEngine = () => import('#engines/pdf/pages');

export type PageEngine = Awaited<ReturnType<typeof pageEngine>>;

export const which = {
  id: 'which',
  type: 'select',
  label: 'Pages',
  options: [
    { value: 'all', label: 'All pages' },
    { value: 'sel', label: 'Selected pages' },
  ],
} as const;

/** The answer to `which`. */
export interface PageChoice {
  which?: string;
}

export const allPages = (): number[] => Array.from({ length: currentDocument().n }, (_, index) => index);

export const pickSet = (choice?: string): number[] => (choice === 'sel' ? targets() : allPages());

/** Sets texts for the engine. It needs the writer too. */
export const typesetter = async () => (await import('../commit/text-or-sprite')).loadTypesetter();

type PageChange = (engine: PageEngine, writer: PDFDocument, document: StudioDocument) => unknown;

/** One undoable step. Answers whether it succeeded; `showPage` is the page to show then. */
export const editPages = (change: PageChange, message?: string, showPage?: number): Promise<boolean> =>
  edit(
    async (writer, document) => {
      const engine = await pageEngine();
      const restoreLabels = engine.holdPageLabels(writer);
      const result = await change(engine, writer, document);
      restoreLabels();
      return result;
    },
    message,
    showPage,
  );

interface NewDocument {
  name: string;
  message: string;
  /** It holds work that would be missed, so closing it asks first. */
  unsaved?: boolean;
}

/** Opens the pages that `fill` makes in a tab of their own. */
export async function openNewDocument(
  fill: (engine: PageEngine, writer: PDFDocument) => unknown,
  { name, message, unsaved }: NewDocument,
): Promise<void> {
  const bytes = await whileBusy(async () => {
    const engine = await pageEngine();
    const writer = await engine.createPdf();
    await fill(engine, writer);
    return saveWriter(writer);
  });
  if (await openDocument({ bytes, name, unsaved })) st(message);
}

export const today = (): string => new Date().toLocaleDateString();
