import type { PDFDocument } from '@cantoo/pdf-lib';
import { loadAndReadComments } from '../comments/reader';
import type { PdfComment } from './comment';

const pdfFiles = () => import('#engines/pdf/load-save');

/** What only the writer can tell about one version of a document. */
interface VersionFacts {
  comments: readonly PdfComment[];
  /** The writer refuses such bytes even when the renderer shows them without a password. */
  encrypted: boolean;
}

const knownFacts = new WeakMap<Uint8Array, VersionFacts>();

async function factsFrom(writer: PDFDocument): Promise<VersionFacts> {
  try {
    return { comments: await loadAndReadComments(writer), encrypted: false };
  } catch {
    return { comments: [], encrypted: false };
  }
}

export const loadWriter = async (bytes: Uint8Array, password?: string): Promise<PDFDocument> =>
  (await pdfFiles()).loadPdf(bytes, password);

/** The comments are read from the document in hand, which spares parsing the new bytes again. */
export async function saveWriter(writer: PDFDocument): Promise<Uint8Array> {
  const bytes = await (await pdfFiles()).savePdf(writer);
  knownFacts.set(bytes, await factsFrom(writer));
  return bytes;
}

/** Parses each version at most once. A file that the writer cannot read simply has no comments. */
export async function factsOf(bytes: Uint8Array): Promise<VersionFacts> {
  const { loadPdf, isEncryptedPdfError } = await pdfFiles();
  const facts =
    knownFacts.get(bytes) ??
    (await loadPdf(bytes).then(factsFrom, (error) => ({ comments: [], encrypted: isEncryptedPdfError(error) })));
  knownFacts.set(bytes, facts);
  return facts;
}

export const isKnownEncrypted = (bytes: Uint8Array): boolean => knownFacts.get(bytes)?.encrypted === true;
