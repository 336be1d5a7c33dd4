import type { PDFDocument } from '@cantoo/pdf-lib';
import { messageOf } from '#core/errors';
import type { PlacedBadge } from '../annotations/badges';
import { loadAndReadComments } from '../comments/reader';
import type { Overprint, PdfComment } from './comment';

const pdfFiles = () => import('#engines/pdf/load-save');

async function numberComments(writer: PDFDocument): Promise<PDFDocument> {
  const { numberAnnotations } = await import('../comments/read');
  numberAnnotations(writer);
  return writer;
}

const PAGES_MISSING = 'This PDF is damaged: some of its pages cannot be written.';

/** What only the writer can tell about one version of a document. */
export interface VersionFacts {
  comments: readonly PdfComment[];
  overprints: readonly Overprint[];
  badges: readonly PlacedBadge[];
  /** The renderer would leave some of the comments out. */
  hasBareComments?: boolean;
  pageCount?: number;
  /** The writer refuses such bytes even when the renderer shows them without a password. */
  encrypted?: boolean;
  /** Why else it refuses them. */
  damage?: string;
}

const NO_ANNOTATIONS: VersionFacts = { comments: [], overprints: [], badges: [] };

const knownFacts = new WeakMap<Uint8Array, VersionFacts>();

async function factsFrom(writer: PDFDocument): Promise<VersionFacts> {
  const pageCount = writer.getPageCount();
  try {
    const { readOverprints } = await import('../comments/overprints');
    const { bareComments } = await import('../comments/bare');
    const { readBadges } = await import('#engines/pdf/badges');
    return {
      comments: await loadAndReadComments(writer),
      overprints: readOverprints(writer),
      badges: writer.getPages().flatMap((page, index) => readBadges(page).map((badge) => ({ ...badge, page: index }))),
      hasBareComments: bareComments(writer).length > 0,
      pageCount,
    };
  } catch {
    return { ...NO_ANNOTATIONS, pageCount };
  }
}

/**
 * The one way from a file into the writer. `shownPages` is the renderer's count: pages are told to the writer by
 * number, so with one that it cannot find, the others would be mixed up.
 */
export async function loadWriter(bytes: Uint8Array, shownPages: number, password?: string): Promise<PDFDocument> {
  const writer = await (await pdfFiles()).loadPdf(bytes, password);
  if (writer.getPageCount() < shownPages) throw new Error(PAGES_MISSING);
  return numberComments(writer);
}

/** The comments are read from the document in hand, which spares parsing the new bytes again. */
export async function saveWriter(writer: PDFDocument): Promise<Uint8Array> {
  const bytes = await (await pdfFiles()).savePdf(await numberComments(writer));
  knownFacts.set(bytes, await factsFrom(writer));
  return bytes;
}

/** Parses each version at most once. A file that the writer cannot read simply has no comments. */
export async function factsOf(bytes: Uint8Array): Promise<VersionFacts> {
  const { loadPdf, isEncryptedPdfError } = await pdfFiles();
  const refusal = (error: unknown): VersionFacts =>
    isEncryptedPdfError(error)
      ? { ...NO_ANNOTATIONS, encrypted: true }
      : { ...NO_ANNOTATIONS, damage: messageOf(error) };
  const facts = knownFacts.get(bytes) ?? (await loadPdf(bytes).then(numberComments).then(factsFrom, refusal));
  knownFacts.set(bytes, facts);
  return facts;
}

export const knownFactsOf = (bytes: Uint8Array): VersionFacts | undefined => knownFacts.get(bytes);

export const isKnownEncrypted = (bytes: Uint8Array): boolean => knownFacts.get(bytes)?.encrypted === true;

/** What `loadWriter` would say against these bytes, once their facts have been read. */
export function knownDamage(bytes: Uint8Array, shownPages: number): string | undefined {
  const { damage, pageCount = shownPages } = knownFacts.get(bytes) ?? {};
  return pageCount < shownPages ? PAGES_MISSING : damage;
}
