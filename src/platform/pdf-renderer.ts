import type { PDFDocumentLoadingTask, PDFDocumentProxy, PDFPageProxy, PDFWorker } from 'pdfjs-dist';
import { createEvent } from '#core/events';
import { fnv1a } from '#core/hash';
import { createQueue } from '#core/queue';
import { CanvasFactory } from './canvas-factory';

export const MAX_IMAGE_PIXELS = 45_000_000;
const REMEMBERED_PASSWORDS = 16;
const PAIR_DRAWN_AFTER_MS = 3000;
const FINGERPRINT_SAMPLE_BYTES = 4096;

type PdfRenderer = typeof import('pdfjs-dist');
type RendererParameters = Exclude<
  Parameters<PdfRenderer['getDocument']>[0],
  string | URL | ArrayBuffer | ArrayBufferView | undefined
>;

export type LoadParameters = RendererParameters & {
  /** Once a second file is open, both are drawn; no spare worker is started in the middle of that. */
  opensInPairs?: boolean;
  /** By which the user knows the file when its password is asked for. */
  fileName?: string;
};

/** Answers the password, or nothing when the user gives up. */
type PasswordPrompt = (afterWrongPassword: boolean, fileName?: string) => Promise<string | undefined>;

/** The user did not unlock a protected document. */
export class PasswordRefused extends Error {
  override name = 'PasswordException';
  constructor() {
    super('The document is password-protected.');
  }
}

export const pdfLoadStarted = createEvent();
export const pdfLoadEnded = createEvent<{ opened: boolean }>();

let renderer: Promise<PdfRenderer> | undefined;
let spareWorker: PDFWorker | undefined;
let askPassword: PasswordPrompt = async () => undefined;

const inPasswordTurn = createQueue();

/** After a wrong password the same file is asked for again, and no other in between. Answers how to end its turn. */
const passwordTurn = (): Promise<() => void> =>
  new Promise((begin) => void inPasswordTurn(() => new Promise<void>((end) => begin(end))));

/** Kept in memory only, by document fingerprint, oldest first. */
const passwords = new Map<string, string>();

const assetUrl = (path: string): string => new URL(`pdfjs/${path}`, document.baseURI).href;

/** The library itself (operator codes, text layer), loaded on first use. */
export function loadPdfRenderer(): Promise<PdfRenderer> {
  // The legacy build, because the browser is whichever one the user has installed.
  renderer ??= import('pdfjs-dist/legacy/build/pdf.mjs').then((library) => {
    library.GlobalWorkerOptions.workerSrc = assetUrl('pdf.worker.min.mjs');
    return library;
  });
  return renderer;
}

export function setPasswordPrompt(prompt: PasswordPrompt): void {
  askPassword = prompt;
}

/** For work that nobody watches: a protected document is refused without a question. */
export async function withoutPasswordPrompt<T>(work: () => Promise<T>): Promise<T> {
  const prompt = askPassword;
  askPassword = async () => undefined;
  try {
    return await work();
  } finally {
    askPassword = prompt;
  }
}

function fingerprint(bytes: Uint8Array): string {
  const head = fnv1a(bytes.subarray(0, FINGERPRINT_SAMPLE_BYTES));
  return `${bytes.length}:${fnv1a(bytes.subarray(-FINGERPRINT_SAMPLE_BYTES), head)}`;
}

/** The password with which the user unlocked these bytes in this run. */
export const passwordOf = (bytes: Uint8Array): string | undefined => passwords.get(fingerprint(bytes));

function rememberPassword(bytes: Uint8Array, password: string): void {
  passwords.set(fingerprint(bytes), password);
  const [oldest] = passwords.keys();
  if (passwords.size > REMEMBERED_PASSWORDS) passwords.delete(oldest);
}

export const startPdfWorker = ({ PDFWorker }: PdfRenderer): PDFWorker => PDFWorker.create({ verbosity: 0 });

/** A worker takes longer to start than most files take to open, so the next document's is started ahead. */
function takeWorker(library: PdfRenderer, opensInPairs: boolean): PDFWorker {
  const spare = spareWorker;
  const startSpare = (): void => {
    spareWorker ??= startPdfWorker(library);
  };
  const worker = spare ?? startPdfWorker(library);
  spareWorker = undefined;
  if (spare && opensInPairs) setTimeout(startSpare, PAIR_DRAWN_AFTER_MS);
  else startSpare();
  return worker;
}

/** The renderer ends only the workers that it has started itself. */
function endWorkerWith(task: PDFDocumentLoadingTask, worker: PDFWorker): void {
  const destroyDocument = task.destroy.bind(task);
  task.destroy = () => destroyDocument().finally(() => worker.destroy());
}

async function load(
  bytes: Uint8Array,
  { opensInPairs = false, fileName, ...parameters }: LoadParameters,
): Promise<PDFDocumentProxy> {
  const library = await loadPdfRenderer();
  const { getDocument, PasswordResponses } = library;
  const worker = parameters.worker ?? takeWorker(library, opensInPairs);
  const task = getDocument({
    worker,
    // The renderer takes the buffer over, so it gets a copy.
    data: bytes.slice(),
    password: passwordOf(bytes),
    verbosity: 0,
    // Or it draws past the canvases that it is given below.
    isOffscreenCanvasSupported: false,
    disableAutoFetch: true,
    maxImageSize: MAX_IMAGE_PIXELS,
    cMapUrl: assetUrl('cmaps/'),
    iccUrl: assetUrl('iccs/'),
    standardFontDataUrl: assetUrl('standard_fonts/'),
    wasmUrl: assetUrl('wasm/'),
    CanvasFactory,
    ...parameters,
  });
  if (!parameters.worker) endWorkerWith(task, worker);
  let password: string | undefined;
  let endTurn: (() => void) | undefined;
  const refused = new Promise<never>((_, reject) => {
    task.onPassword = async (answer: (password: string) => void, reason: number) => {
      const ask = askPassword;
      endTurn ??= await passwordTurn();
      password = await ask(reason === PasswordResponses.INCORRECT_PASSWORD, fileName);
      if (password === undefined) reject(new PasswordRefused());
      else answer(password);
    };
  });
  try {
    const pdf = await Promise.race([task.promise, refused]);
    // A broken or empty page tree only shows when a page is asked for.
    await pdf.getPage(1).catch((cause: unknown) => {
      throw new Error('Its first page cannot be read.', { cause });
    });
    if (password !== undefined) rememberPassword(bytes, password);
    return pdf;
  } catch (error) {
    await task.destroy();
    throw error;
  } finally {
    endTurn?.();
  }
}

/**
 * Opens a PDF for drawing, asking for its password when it has one. Rejects for a file that has no first page. The
 * caller destroys the document.
 */
export async function openPdf(bytes: Uint8Array, parameters: LoadParameters = {}): Promise<PDFDocumentProxy> {
  // Whoever brings a worker opens many, as a part of work that shows its own progress.
  if (parameters.worker) return load(bytes, parameters);
  let opened = false;
  pdfLoadStarted.emit();
  try {
    const pdf = await load(bytes, parameters);
    opened = true;
    return pdf;
  } finally {
    pdfLoadEnded.emit({ opened });
  }
}

/** What begins the mark that is filed where the file itself lacks something, and what to say of it. */
const LACKS = [
  ['short_', 'has an image that is cut short in the file'],
  ['missing_', 'has content that is missing from the file'],
  ['cutout_', 'has a pattern or picture in the shape of letters whose font is missing from the file'],
] as const;

const lackIn = (id: string): string | undefined => LACKS.find(([mark]) => id.startsWith(mark))?.[1];

/** The renderer files an image that it failed to decode as null, and draws on. */
const failedIn = (store: PDFPageProxy['objs']): string[] =>
  [...store].filter(([id, image]) => image === null && !lackIn(id)).map(([id]) => id);

/** An image that several pages draw is filed with the document, and only a page's operators tell whether it is one of them. */
async function drawsFailedImage(page: PDFPageProxy): Promise<boolean> {
  if (failedIn(page.objs).length > 0) return true;
  const shared = failedIn(page.commonObjs);
  return shared.length > 0 && (await page.getOperatorList()).argsArray.some((args) => shared.includes(args?.[0]));
}

/** What to say, after its name, of a page that has just been drawn without all that is on it. */
export async function undrawnOn(page: PDFPageProxy): Promise<string | null> {
  if (failedIn(page.objs).some((id) => id.startsWith('endless_'))) return 'has more nested content than can be drawn';
  return (await drawsFailedImage(page)) ? 'has an image that cannot be decoded' : null;
}

/** What to say, after its name, of a page that has just been drawn, and is not whole in the file itself. */
export const lackOn = (page: PDFPageProxy): string | null =>
  [...page.objs].map(([id]) => lackIn(id)).find(Boolean) ?? null;
