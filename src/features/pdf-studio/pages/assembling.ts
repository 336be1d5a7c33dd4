/** Pages that come from other files: PDFs and pictures. */
import type { PDFDocument } from '@cantoo/pdf-lib';
import type { NamedBytes } from '#bridge/native';
import { messageOf } from '#core/errors';
import { IMAGE_EXTENSIONS } from '#core/file-kinds';
import { bytesOf } from '#platform/blob';
import { embedPicture, paperSize } from '#platform/image-pdf';
import { native } from '#platform/native';
import { openPdf, PasswordRefused, withoutPasswordPrompt } from '#platform/pdf-renderer';
import { dialog } from '#ui/dialog/dialog';
import { currentDocument, hasDocument } from '../document/state';
import { st } from '../document/status';
import { loadWriter } from '../document/writer';
import { choices } from './form';
import { editPages, openNewDocument, type PageEngine } from './operation';

/** Scripts hand over the browser's file objects. */
type GivenFile = NamedBytes | File;

const contentOf = async (file: GivenFile): Promise<Uint8Array> => (file instanceof File ? bytesOf(file) : file.bytes);

async function loadSource(engine: PageEngine, file: GivenFile) {
  try {
    const bytes = await contentOf(file);
    const renderer = await withoutPasswordPrompt(() => openPdf(bytes));
    const { numPages } = renderer;
    await renderer.loadingTask.destroy();
    return new engine.PageSource(await loadWriter(bytes, numPages));
  } catch (cause) {
    const reason =
      cause instanceof PasswordRefused || engine.isEncryptedPdfError(cause)
        ? 'it is encrypted. Open it and save an editable copy first.'
        : messageOf(cause);
    throw new Error(`Could not read ${file.name}: ${reason}`, { cause });
  }
}

async function loadPicture(writer: PDFDocument, file: GivenFile) {
  try {
    return await embedPicture(writer, await contentOf(file));
  } catch (cause) {
    throw new Error(`Could not read ${file.name}: ${messageOf(cause)}`, { cause });
  }
}

export async function insertpdf([file]: readonly GivenFile[]): Promise<void> {
  if (!file) return;
  const pageNumber = currentDocument().cur + 1;
  let count = 0;
  const inserted = await editPages(async (engine, writer) => {
    const source = await loadSource(engine, file);
    count = source.document.getPageCount();
    engine.insertPages(writer, pageNumber, source);
  });
  if (inserted) st(`Inserted ${count} page(s) after page ${pageNumber}`);
}

export async function merge(files: readonly GivenFile[]): Promise<void> {
  if (files.length === 0) return;
  const append = async (engine: PageEngine, writer: PDFDocument): Promise<void> => {
    for (const file of files) engine.insertPages(writer, writer.getPageCount(), await loadSource(engine, file));
  };
  if (hasDocument()) await editPages(append, `Merged ${files.length} file(s) at the end`);
  else await openNewDocument(append, { name: 'merged.pdf', unsaved: true, message: `Merged ${files.length} files` });
}

/** `mode` is "a4", or "img" for pages of each picture's own size. */
export async function images(files: readonly GivenFile[], mode = 'a4'): Promise<void> {
  if (files.length === 0) return;
  const append = async (engine: PageEngine, writer: PDFDocument): Promise<void> => {
    for (const file of files) {
      const picture = await loadPicture(writer, file);
      engine.appendImagePage(writer, picture.image, mode === 'a4' ? null : paperSize(picture));
    }
  };
  if (hasDocument()) await editPages(append, `Added ${files.length} image page(s) at the end`);
  else
    await openNewDocument(append, {
      name: 'images.pdf',
      unsaved: true,
      message: `Created PDF from ${files.length} image(s)`,
    });
}

export const askToInsertPdf = async (): Promise<void> =>
  insertpdf(await native.openFiles({ title: 'Insert PDF after the current page', multi: false }));

export const askToMerge = async (): Promise<void> =>
  merge(await native.openFiles({ title: 'Merge PDFs (choose the files to add)', multi: true }));

export async function askForImages(): Promise<void> {
  const filters = [{ name: 'Images', extensions: IMAGE_EXTENSIONS }];
  const files = await native.openFiles({ title: 'Choose images', multi: true, filters });
  if (files.length === 0) return;
  const options = choices({ a4: 'A4, image fitted', img: 'Same size as image' });
  const answer = await dialog('Images to PDF', [{ id: 'mode', type: 'select', label: 'Page size', options }], 'Create');
  if (answer) await images(files, answer.mode);
}
