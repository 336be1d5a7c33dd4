/** What leaves the document as it is and writes other files, or hands it to Compare. */

import type { Slot } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { pagesOfRange, parseRanges } from '#engines/pdf/pages/ranges';
import { readItems } from '#engines/pdf/text-runs';
import { compareLoadBytes } from '#features/compare';
import { contentOf } from '#platform/page-text';
import { dialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { setView } from '#ui/views';
import { commit, enqueueForCurrent, writeDrawn, writerFor } from '../document/changes';
import { markNotInFile } from '../document/compared-versions';
import { save, TEXT_FILTER } from '../document/save';
import { baseName, currentDocument, hasDocument, type StudioDocument, targets } from '../document/state';
import { OPEN_A_PDF_FIRST, st } from '../document/status';
import { loadWriter } from '../document/writer';
import { readableTexts } from '../text/page/readable';
import { startsAnew } from '../text/selection/reading-flow';
import { choices } from './form';
import { allPages, type PageChoice, pageEngine, pickSet, which } from './operation';
import { DEFAULT_DPI, pictureOf, renderablePages } from './page-pictures';
import { saveMany } from './save-many';

/** The document's bytes once its pending markups are part of them. */
export async function committedBytes(): Promise<Uint8Array> {
  const document = currentDocument();
  await commit();
  if (!document.bytes) throw new Error(OPEN_A_PDF_FIRST);
  return document.bytes;
}

/**
 * Makes other files of the document with its markups, which become part of the pages once `write` answers that there are such
 * files. Until then the user may cancel.
 */
const exportDrawn = (write: (bytes: Uint8Array, document: StudioDocument) => Promise<boolean>) =>
  enqueueForCurrent((document) => writeDrawn(document, (bytes) => write(bytes, document)));

/** Answers a function that makes a PDF of some of the pages. */
async function extractorOf(
  bytes: Uint8Array,
  document: StudioDocument,
): Promise<(pages: number[]) => Promise<Uint8Array>> {
  const engine = await pageEngine();
  const isDrawn = bytes !== document.bytes;
  const source = new engine.PageSource(await (isDrawn ? loadWriter(bytes, document.n) : writerFor(document)));
  return async (pages) => engine.savePdf(await engine.extractPages(source, pages));
}

export async function extract(): Promise<void> {
  const [pages, base] = [targets(), baseName()];
  await exportDrawn(async (...drawn) => {
    const part = await whileBusy(async () => (await extractorOf(...drawn))(pages));
    return (await save(`${base}_pages.pdf`, part)) !== null;
  });
}

async function* partsOf(
  groups: readonly number[][],
  ...drawn: Parameters<typeof extractorOf>
): AsyncGenerator<Uint8Array, void> {
  const partOf = await extractorOf(...drawn);
  for (const pages of groups) yield await partOf(pages);
}

export async function split({ mode = 'each', ranges = '' } = {}): Promise<void> {
  const document = currentDocument();
  const groups =
    mode === 'each' ? allPages().map((index) => [index]) : parseRanges(ranges, document.n).map(pagesOfRange);
  if (groups.length === 0) throw new Error('No page range was given.');
  const base = baseName(document);
  const names = groups.map((_, at) => `${base}_part${at + 1}.pdf`);
  await exportDrawn((...drawn) => saveMany(names, partsOf(groups, ...drawn)));
}

export async function askToSplit(): Promise<void> {
  const answer = await dialog(
    'Split PDF',
    [
      {
        id: 'mode',
        type: 'select',
        label: 'Split',
        options: choices({ each: 'Every page to its own file', ranges: 'Custom ranges' }),
      },
      { id: 'ranges', label: 'Ranges', value: '1-3,4-' },
      {
        type: 'note',
        text: 'Ranges are used only for Custom ranges. Each range becomes one file. You choose the folder next.',
      },
    ],
    'Split',
  );
  if (answer) await split(answer);
}

async function* picturesOf(bytes: Uint8Array, pages: readonly number[], dpi: number): AsyncGenerator<Uint8Array, void> {
  for await (const { page } of renderablePages(bytes, pages)) yield await pictureOf(page, dpi, 'image/png');
}

export async function png(options: PageChoice & { dpi?: number } = {}): Promise<void> {
  const [pages, base] = [pickSet(options.which), baseName()];
  const names = pages.map((index) => `${base}_p${index + 1}.png`);
  await exportDrawn((bytes) => saveMany(names, picturesOf(bytes, pages, options.dpi || DEFAULT_DPI)));
}

export async function askForPng(): Promise<void> {
  const answer = await dialog(
    'Export pages as PNG',
    [
      which,
      { id: 'dpi', type: 'number', label: 'Resolution (dpi)', value: DEFAULT_DPI, min: 72, max: 600 },
      { type: 'note', text: 'You choose the folder next.' },
    ],
    'Export',
  );
  if (answer) await png(answer);
}

async function textOfPages(bytes: Uint8Array, pages: readonly number[]): Promise<string> {
  let content = '';
  for await (const { page, renderer } of renderablePages(bytes, pages)) {
    const texts = await contentOf(page, renderer);
    const runs = readItems(texts, page.getViewport({ scale: 1 }).transform);
    const readable = readableTexts(runs);
    const byPlace = new Map(runs.map((run) => [run.index, run]));
    const pieces = texts.items.map(({ str, hasEOL }, i) => {
      const [run, next] = [byPlace.get(i), byPlace.get(i + 1)];
      const gap = run && next && startsAnew(run, next) ? ' ' : '';
      return (readable.get(i) ?? str) + (hasEOL ? '\n' : gap);
    });
    content += `--- Page ${page.pageNumber} ---\n${pieces.join('').trimEnd()}\n\n`;
  }
  return content;
}

export async function text(): Promise<void> {
  const [pages, base] = [allPages(), baseName()];
  await exportDrawn(async (bytes) => {
    const content = await whileBusy(() => textOfPages(bytes, pages));
    return (await save(`${base}.txt`, encodeUtf8(content), TEXT_FILTER)) !== null;
  });
}

export async function send(slot: Slot): Promise<void> {
  if (!hasDocument()) return st(OPEN_A_PDF_FIRST);
  const document = currentDocument();
  const { name, path } = document;
  const bytes = await committedBytes();
  if (bytes !== document.savedBytes) markNotInFile(bytes);
  setView('compare');
  await compareLoadBytes(slot, bytes, name, path);
}
