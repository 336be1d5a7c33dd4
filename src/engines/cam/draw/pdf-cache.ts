import {
  type CAMLayerSlide,
  type CAMPdfOptions,
  type DrawableLayer,
  type PageRequest,
  type PdfSettings,
  pagesOf,
  settingsOf,
} from './pdf-request';

const CACHED_DOCUMENTS = 6;

/** By signature, the oldest first. */
const _vectorStackPdfCache = new Map<string, Uint8Array>();

const serialNumbers = new WeakMap<object, number>();
let parsesSeen = 0;

/** A parse never changes, so the object stands for its picture; two files may well share a name and a length. */
function serialOf(parse?: object | null): number {
  if (!parse) return 0;
  const serial = serialNumbers.get(parse) ?? ++parsesSeen;
  serialNumbers.set(parse, serial);
  return serial;
}

function signatureOf(pages: readonly PageRequest[], settings: PdfSettings): string {
  const describe = ({ parsedGbr, parsedDrl, parsedIPC, customColor, layerMeta }: DrawableLayer) => [
    [parsedGbr, parsedDrl, parsedIPC].map(serialOf),
    [customColor, layerMeta?.color, layerMeta?.side, layerMeta?.category],
  ];
  return JSON.stringify([pages.map(({ title, layers }) => [title, layers.map(describe)]), settings]);
}

async function pdfOf(pages: readonly PageRequest[], settings: PdfSettings): Promise<Uint8Array> {
  const signature = signatureOf(pages, settings);
  const cached = _vectorStackPdfCache.get(signature);
  if (cached) return cached;

  const { writeLayerPdf } = await import('./pdf-document');
  const bytes = await writeLayerPdf(pages, settings);
  _vectorStackPdfCache.set(signature, bytes);
  const [oldest] = _vectorStackPdfCache.keys();
  if (_vectorStackPdfCache.size > CACHED_DOCUMENTS) _vectorStackPdfCache.delete(oldest);
  return bytes;
}

/**
 * Draws each slide as one page of a vector PDF. A repeated request answers the very same array, which callers rely on
 * and must neither change nor hand to a worker.
 */
export const layersToVectorPDFBytes = async (
  slides: readonly CAMLayerSlide[] = [],
  options: CAMPdfOptions = {},
): Promise<Uint8Array> => pdfOf(pagesOf(slides, options), settingsOf(options));

/** The same pages, each to be drawn as a PDF of its own. */
export function layerPages(slides: readonly CAMLayerSlide[], options: CAMPdfOptions) {
  const requests = pagesOf(slides, options);
  const settings = settingsOf(options);
  return {
    /** Equal for requests that give the same pages. */
    key: signatureOf(requests, settings),
    size: settings.sheet,
    pages: requests.map((request) => () => pdfOf([request], settings)),
  };
}
