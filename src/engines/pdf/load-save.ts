import {
  EncryptedPDFError,
  PDFArray,
  type PDFContext,
  PDFDict,
  PDFDocument,
  PDFInvalidObject,
  PDFNull,
  type PDFObject,
  PDFRef,
  PDFStream,
} from '@cantoo/pdf-lib';
import { restoreCutStreams } from './cut-streams';
import { mendPageTree } from './page-tree';
import { DamagedPdf, hiddenReferences, mendUnreadObjects } from './unread-objects';

/** The writer pauses for a timer tick after this many objects; its default of 50 spends most of the time waiting. */
const OBJECTS_PER_TICK = 2000;

/** Loading never touches the producer or the modification date. */
const LOAD = { updateMetadata: false, parseSpeed: OBJECTS_PER_TICK };
const SAVE = { addDefaultPage: false, updateFieldAppearances: false, objectsPerTick: OBJECTS_PER_TICK };

async function loadAndMend(bytes: Uint8Array, password?: string): Promise<PDFDocument> {
  try {
    const document = await PDFDocument.load(bytes, { ...LOAD, password });
    mendUnreadObjects(document.context);
    restoreCutStreams(document.context, bytes);
    mendPageTree(document);
    // The pages are listed on first use, which is where a broken tree shows.
    document.getPages();
    return document;
  } catch (cause) {
    if (cause instanceof DamagedPdf || isEncryptedPdfError(cause)) throw cause;
    throw new DamagedPdf('its structure cannot be rewritten', { cause });
  }
}

/** With a password the document comes decrypted. */
export async function loadPdf(bytes: Uint8Array, password?: string): Promise<PDFDocument> {
  const document = await loadAndMend(bytes, password);
  const { trailerInfo } = document.context;
  if (password !== undefined && !trailerInfo.Info) {
    // While decrypting, the writer fails to read a cross-reference stream, and with it the way to the properties.
    trailerInfo.Info = (await PDFDocument.load(bytes, { ...LOAD, ignoreEncryption: true })).context.trailerInfo.Info;
  }
  return document;
}

/** A document without pages. */
export async function createPdf(): Promise<PDFDocument> {
  const document = await PDFDocument.create({ updateMetadata: false });
  document.setProducer('Orvane Pro');
  document.setCreationDate(new Date());
  return document;
}

export const isEncryptedPdfError = (error: unknown): boolean =>
  error instanceof EncryptedPDFError || (error instanceof Error && error.message.includes('is encrypted'));

/**
 * The one way a PDF is written. Only what can be reached from the trailer goes into the file,
 * so the content of a deleted or redacted page does not travel on inside it.
 */
export async function savePdf(document: PDFDocument): Promise<Uint8Array> {
  await document.flush();
  const kept = dropUnreachableObjects(document.context);
  // One slip in a stream of objects costs a strict reader all the others in it.
  const hasSlips = [...kept].some((object) => object instanceof PDFInvalidObject);
  return document.save({ ...SAVE, ...(hasSlips && { useObjectStreams: false }) });
}

/** Answers what is left. */
function dropUnreachableObjects(context: PDFContext): Set<PDFObject> {
  const { Root, Info, Encrypt, ID } = context.trailerInfo;
  const reached = new Set<PDFObject>();
  const waiting = [Root, Info, Encrypt, ID];
  while (waiting.length > 0) {
    const object = waiting.pop();
    if (!object || reached.has(object)) continue;
    reached.add(object);
    for (const child of childrenOf(object, context)) waiting.push(child);
  }
  // The trailer's size is taken from this number, and strict readers hold it against the objects they find.
  context.largestObjectNumber = 0;
  for (const [ref] of context.enumerateIndirectObjects()) {
    if (reached.has(ref)) context.largestObjectNumber = Math.max(context.largestObjectNumber, ref.objectNumber);
    else context.delete(ref);
  }
  return reached;
}

/** References to objects that are gone are cut on the way: a later edit may hand their numbers to new objects. */
function childrenOf(object: PDFObject, context: PDFContext): (PDFObject | undefined)[] {
  const dangles = (value: PDFObject): boolean => value instanceof PDFRef && context.lookup(value) === undefined;
  if (object instanceof PDFRef) return [context.lookup(object)];
  if (object instanceof PDFStream) return [object.dict];
  if (object instanceof PDFDict) {
    for (const [key, value] of object.entries()) if (dangles(value)) object.delete(key);
    return object.values();
  }
  if (object instanceof PDFArray) {
    for (const [index, value] of object.asArray().entries()) if (dangles(value)) object.set(index, PDFNull);
    return object.asArray();
  }
  return hiddenReferences(object);
}
