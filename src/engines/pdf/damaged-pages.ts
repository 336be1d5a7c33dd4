/*
 * Finds the pages that draw from a damaged stream. The file is parsed, and for each page the
 * streams of its content, its forms and the appearances of its annotations are gathered into one
 * set. Each stream is then brought down to its compressed bytes and tested, with the verdict kept
 * for other pages that use it.
 */
import {
  decodePDFRawStream,
  PDFArray,
  PDFDict,
  PDFName,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
} from '@cantoo/pdf-lib';
import { isDamagedStream } from './damaged-streams';
import { loadPdf } from './load-save';

/**
 * A PDF may give one value or an array of them. Looking up by index resolves references, and a
 * missing value becomes a list with one undefined entry, which callers have to bear.
 */
const itemsOf = (value: PDFObject | undefined): (PDFObject | undefined)[] =>
  value instanceof PDFArray ? value.asArray().map((_, i) => value.lookup(i)) : [value];

const FILTER = PDFName.of('Filter');
const DEFLATED = [PDFName.of('FlateDecode'), PDFName.of('Fl')];
const ARMOURS = ['ASCII85Decode', 'A85', 'ASCIIHexDecode', 'AHx'].map((name) => PDFName.of(name));

/**
 * Comparing by identity works because the library keeps a single object for each name.
 */
const isAmong = (names: readonly PDFName[], value?: PDFObject): boolean => names.some((name) => name === value);

/** The compressed bytes of a stream, which may be written as text; nothing for one that is not compressed so. */
function deflatedBytes({ dict, contents }: PDFRawStream): Uint8Array | undefined {
  // Filters are listed in the order of decoding, so the first is the outermost layer.
  const [outer, inner] = itemsOf(dict.lookup(FILTER));
  if (isAmong(DEFLATED, outer)) return contents;
  if (!isAmong(ARMOURS, outer) || !isAmong(DEFLATED, inner) || !outer) return undefined;
  // With a dictionary that names the outer filter alone, decoding takes off the text layer and
  // stops at the compressed bytes, which are what the test needs.
  const armour = PDFDict.fromMapWithContext(new Map([[FILTER, outer]]), dict.context);
  return decodePDFRawStream(PDFRawStream.of(armour, contents)).decode();
}

const valuesOf = (group: PDFObject | undefined): (PDFObject | undefined)[] =>
  group instanceof PDFDict ? group.keys().map((key) => group.lookup(key)) : [];

/** Adds a form, and those that it holds. */
function addForm(form: PDFObject | undefined, found: Set<PDFRawStream>): void {
  // Forms can hold one another in a circle; skipping those already found ends the recursion.
  if (!(form instanceof PDFRawStream) || found.has(form)) return;
  found.add(form);
  addFormsOf(form.dict.lookup(PDFName.of('Resources')), found);
}

function addFormsOf(resources: PDFObject | undefined, found: Set<PDFRawStream>): void {
  if (!(resources instanceof PDFDict)) return;
  for (const object of valuesOf(resources.lookup(PDFName.of('XObject')))) {
    // Images are XObjects as well, and are passed over here.
    const isForm = object instanceof PDFRawStream && object.dict.lookup(PDFName.of('Subtype')) === PDFName.of('Form');
    if (isForm) addForm(object, found);
  }
}

/** What is seen of an annotation, such as a stamp. One with several states has a form for each. */
function addAppearance(annotation: PDFObject | undefined, found: Set<PDFRawStream>): void {
  const appearances = annotation instanceof PDFDict ? annotation.lookup(PDFName.of('AP')) : undefined;
  const normal = appearances instanceof PDFDict ? appearances.lookup(PDFName.of('N')) : undefined;
  // The normal appearance is either a form or a dictionary of forms by state. Both are tried: a
  // dictionary is turned away by addForm, and a form yields no values.
  for (const form of [normal, ...valuesOf(normal)]) addForm(form, found);
}

function streamsOn({ node }: PDFPage): Set<PDFRawStream> {
  const found = new Set<PDFRawStream>();
  for (const content of itemsOf(node.lookup(PDFName.of('Contents'))))
    if (content instanceof PDFRawStream) found.add(content);
  // Resources may be inherited from a parent in the page tree, which this accessor takes into
  // account.
  addFormsOf(node.Resources(), found);
  for (const annotation of itemsOf(node.lookup(PDFName.of('Annots')))) addAppearance(annotation, found);
  return found;
}

async function isDamaged(stream: PDFRawStream): Promise<boolean> {
  const bytes = deflatedBytes(stream);
  // A stream with no such compression counts as undamaged, as there is nothing to test.
  return bytes !== undefined && isDamagedStream(bytes);
}

/** The numbers of the pages of whose content, forms and annotations something cannot be decompressed whole. */
export async function pagesWithDamagedContent(bytes: Uint8Array): Promise<Set<number>> {
  // A form shared by many pages is the same object on each, so it is decompressed once and its
  // verdict reused.
  const verdicts = new Map<PDFRawStream, boolean>();
  const damaged = new Set<number>();
  for (const [index, page] of (await loadPdf(bytes)).getPages().entries()) {
    for (const stream of streamsOn(page)) {
      if (!verdicts.has(stream)) verdicts.set(stream, await isDamaged(stream));
      // Pages are numbered from 1, while the index starts at 0.
      if (verdicts.get(stream)) damaged.add(index + 1);
    }
  }
  return damaged;
}
