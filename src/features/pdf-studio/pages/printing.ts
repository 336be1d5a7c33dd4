import { messageOf } from '#core/errors';
import { lazy } from '#core/lazy';
import { createQueue } from '#core/queue';
import { blobOf } from '#platform/blob';
import { pause, yieldToEventLoop } from '#platform/scheduling';
import { dialog } from '#ui/dialog/dialog';
import { element } from '#ui/mount';
import { whileBusy } from '#ui/progress';
import { st } from '../document/status';
import { committedBytes } from './exporting';
import { resolutions } from './form';
import { type PageChoice, pickSet, which } from './operation';
import { DEFAULT_DPI, pictureOf, renderablePages } from './page-pictures';
import './printing.css';

const JPEG_QUALITY = 0.92;
/** The browser may go on reading the images for a moment after its dialog has closed. */
const CLEAN_UP_DELAY_MS = 1500;

export const printArea = lazy(() => element('div', { id: 'printarea' }));

function emptyPrintArea(): void {
  for (const { src } of printArea().querySelectorAll('img')) URL.revokeObjectURL(src);
  printArea().replaceChildren();
}

/** Waits for the load and not for the decoding, which the browser refuses once many large images are held. */
async function appendSheet(jpeg: Uint8Array): Promise<void> {
  const image = printArea().appendChild(element('img', { src: URL.createObjectURL(blobOf(jpeg, 'image/jpeg')) }));
  await new Promise((resolve, reject) => {
    image.addEventListener('load', resolve);
    image.addEventListener('error', () => reject(new Error('The picture of a page could not be read.')));
  });
  image.classList.toggle('wide', image.naturalWidth > image.naturalHeight);
}

async function fillPrintArea(bytes: Uint8Array, pages: readonly number[], dpi: number): Promise<void> {
  for await (const { page } of renderablePages(bytes, pages)) {
    st(`Preparing page ${page.pageNumber} for printing...`);
    const jpeg = await pictureOf(page, dpi, 'image/jpeg', JPEG_QUALITY);
    await appendSheet(jpeg);
  }
}

async function printPages(bytes: Uint8Array, pages: readonly number[], dpi: number): Promise<void> {
  try {
    await whileBusy(() => fillPrintArea(bytes, pages, dpi));
    st('Opening the print dialog...');
    // The dialog stops the page, so the status line is drawn first.
    await yieldToEventLoop();
    window.print();
    await pause(CLEAN_UP_DELAY_MS);
    st('Ready');
  } catch (error) {
    st(`Print failed: ${messageOf(error)}`);
  } finally {
    emptyPrintArea();
  }
}

/** There is one print area, and what lies in it is printed. */
const inTurn = createQueue();

export async function print(options: PageChoice & { dpi?: number } = {}): Promise<void> {
  const pages = pickSet(options.which);
  const bytes = await committedBytes();
  await inTurn(() => printPages(bytes, pages, options.dpi || DEFAULT_DPI));
}

export async function askToPrint(): Promise<void> {
  const quality = {
    id: 'dpi',
    type: 'select',
    label: 'Quality',
    value: DEFAULT_DPI,
    options: resolutions(150, 200, 300, 400),
  } as const;
  const answer = await dialog('Print', [which, quality], 'Print');
  if (answer) await print({ which: answer.which, dpi: Number(answer.dpi) });
}
