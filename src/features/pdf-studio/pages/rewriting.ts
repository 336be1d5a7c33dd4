/** Operations on the file as a whole: flattening, rewriting and its properties. */
import { POINTS_PER_INCH } from '#core/numbers';
import type { DocumentProperties } from '#engines/pdf/pages/properties';
import { dialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { measureScale } from '../annotations/scale';
import { pendingPages } from '../commit/pending';
import type { Replacement } from '../commit/rasterize';
import { edit, editIntoPictures, type PdfChange, writerFor } from '../document/changes';
import { currentDocument, type StudioDocument } from '../document/state';
import { OPEN_A_PDF_FIRST, st } from '../document/status';
import { resolutions } from './form';
import { editPages, type PageChoice, pageEngine, pickSet, which } from './operation';
import { DEFAULT_DPI, renderablePages } from './page-pictures';

const BYTES_PER_KB = 1024;

/** The pictures are of the pages as the screen shows them: burnt in first, the markups would lie beneath the comments. */
async function planFlattening(document: StudioDocument, pages: readonly number[], density: number): Promise<PdfChange> {
  // Loaded when a flattening is planned and not with this module, whose import of the type
  // Replacement leaves nothing at run time.
  const { rasterize } = await import('../commit/rasterize');
  const { bytes } = document;
  if (!bytes) throw new Error(OPEN_A_PDF_FIRST);
  // A protected document is refused before the work, not after it.
  await writerFor(document);
  // Looked up by page index counted from 0, while pageNumber counts from 1: page 3 finds its
  // markups under 2. A page with no pending markups gets an empty list and is still turned into a
  // picture.
  const records = pendingPages(document);
  const scale = measureScale(document);
  // All are taken here, so that a page which cannot be drawn leaves the markups pending.
  const replacements: Replacement[] = [];
  for await (const { page } of renderablePages(bytes, pages)) {
    replacements.push(await rasterize(page, density, { list: records.get(page.pageNumber - 1) ?? [], scale }));
  }
  // By now the slow work is done. The change itself only runs the gathered replacements, one after
  // another in the order in which the pages were drawn.
  return (writer) => {
    for (const replace of replacements) replace(writer);
  };
}

export async function flatten(options: PageChoice & { dpi?: number } = {}): Promise<void> {
  const pages = pickSet(options.which);
  // Pixels per point: with 72 points to the inch, 144 dpi gives 2 and 300 dpi about 4.17. A dpi of
  // 0 or NaN takes the default as well as a missing one.
  const density = (options.dpi || DEFAULT_DPI) / POINTS_PER_INCH;
  const plan = (document: StudioDocument) => planFlattening(document, pages, density);
  await editIntoPictures(pages, plan, `Flattened ${pages.length} page(s) to images`);
}

export async function askToFlatten(): Promise<void> {
  const answer = await dialog(
    'Flatten pages to images',
    [
      which,
      {
        id: 'dpi',
        type: 'select',
        label: 'Quality',
        value: DEFAULT_DPI,
        options: resolutions(150, 200, 300, 400, 600),
      },
      {
        type: 'note',
        text: 'Each page becomes a picture. Form fields are fixed into it, and of comments only their looks. Text can no longer be selected. Undo is available.',
      },
    ],
    'Flatten',
  );
  if (answer) await flatten({ which: answer.which, dpi: Number(answer.dpi) });
}

/**
 * Runs an edit that changes nothing, so that the file is written anew, and reports the size before
 * and after. The message appears only if edit answers with something truthy.
 */
export async function opt(): Promise<void> {
  const document = currentDocument();
  // A function, because the document's bytes must be read again after the edit. It rounds to whole
  // KB: 1,536,000 bytes show as 1500 KB, and a document without bytes as 0 KB.
  const size = (): string => `${Math.round((document.bytes?.length ?? 0) / BYTES_PER_KB)} KB`;
  const before = size();
  if (await edit(() => undefined)) st(`Rewritten: ${before} to ${size()}`);
}

/**
 * Writes all four properties each time. One left out is written as an empty string and does not
 * keep its old value, so a caller who changes only the title must pass the other three along, as
 * the dialog does.
 */
export async function meta({
  title = '',
  author = '',
  subject = '',
  keywords = '',
}: Partial<DocumentProperties> = {}): Promise<void> {
  await editPages(
    (engine, writer) => engine.writeProperties(writer, { title, author, subject, keywords }),
    'Properties updated',
  );
}

export async function askForProperties(): Promise<void> {
  const document = currentDocument();
  const known = await whileBusy(async () => (await pageEngine()).readProperties(await writerFor(document)));
  // Reading the properties takes time, in which the current document can change. Without this
  // comparison the dialog would show the values of the earlier document while another one is open.
  if (document !== currentDocument()) throw new Error('Another document was opened meanwhile. Please choose again.');
  const answer = await dialog(
    'Document properties',
    [
      { id: 'title', label: 'Title', value: known.title },
      { id: 'author', label: 'Author', value: known.author },
      { id: 'subject', label: 'Subject', value: known.subject },
      { id: 'keywords', label: 'Keywords', value: known.keywords },
    ],
    'Save',
  );
  if (answer) await meta(answer);
}
