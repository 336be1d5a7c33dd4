/*
 * Finds the pages of a PDF whose drawing instructions do not decompress whole. For each page it
 * gathers the content streams and the forms reachable through its resources, and puts the deflated
 * ones to `isDamagedStream`. Verdicts are kept for the whole document, since pages often share
 * streams.
 */
import { PDFArray, PDFDict, PDFName, type PDFObject, PDFRawStream } from '@cantoo/pdf-lib';
import { loadPdf } from '#engines/pdf/load-save';
import { isDamagedStream } from './damaged-streams';

/**
 * A missing entry becomes a list holding undefined, which `isDeflated` later drops.
 */
const itemsOf = (value: PDFObject | undefined): (PDFObject | undefined)[] =>
  value instanceof PDFArray ? value.asArray().map((_, i) => value.lookup(i)) : [value];

/**
 * The first filter is the outermost encoding, so the raw bytes are deflate data just when that one
 * is `FlateDecode`.
 */
const isDeflated = (stream: PDFObject | undefined): stream is PDFRawStream =>
  stream instanceof PDFRawStream && itemsOf(stream.dict.lookup(PDFName.of('Filter')))[0] === PDFName.of('FlateDecode');

/** Forms may hold forms of their own. */
function formsOf(resources: PDFObject | undefined, found = new Set<PDFRawStream>()): Set<PDFRawStream> {
  const group = resources instanceof PDFDict ? resources.lookup(PDFName.of('XObject')) : undefined;
  if (!(group instanceof PDFDict)) return found;
  for (const form of group.keys().map((key) => group.lookup(key))) {
    if (!(form instanceof PDFRawStream) || found.has(form)) continue;
    if (form.dict.lookup(PDFName.of('Subtype')) !== PDFName.of('Form')) continue;
    // The form joins `found` before the descent, so forms that refer to each other in a circle end
    // the recursion.
    formsOf(form.dict.lookup(PDFName.of('Resources')), found.add(form));
  }
  return found;
}

/** The numbers of the pages whose content, or a form among whose resources, cannot be decompressed whole. */
export async function pagesWithDamagedContent(bytes: Uint8Array): Promise<Set<number>> {
  const verdicts = new Map<PDFRawStream, boolean>();
  const damaged = new Set<number>();
  for (const [index, { node }] of (await loadPdf(bytes)).getPages().entries()) {
    const streams = [...itemsOf(node.lookup(PDFName.of('Contents'))), ...formsOf(node.Resources())];
    for (const stream of streams.filter(isDeflated)) {
      if (!verdicts.has(stream)) verdicts.set(stream, await isDamagedStream(stream.contents));
      if (verdicts.get(stream)) damaged.add(index + 1);
    }
  }
  return damaged;
}
