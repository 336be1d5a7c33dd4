/**
 * Copies pages between documents. The writer's own copier follows every reference, so one link or one shared
 * resource table would carry other pages along, unseen.
 */
import {
  PDFArray,
  PDFDict,
  type PDFDocument,
  PDFNull,
  type PDFObject,
  PDFPage,
  PDFPageLeaf,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from '@cantoo/pdf-lib';
import { createPdf } from '../load-save';
import {
  dictAt,
  dictsAt,
  ensureDict,
  listAt,
  removeKeys,
  setEntries,
  textAt,
  valueAt,
  writtenListAt,
} from '../objects';
import { contentOf } from '../resources';
import { DamagedPdf, hiddenReferences } from '../unread-objects';
import { insertPage, settleInheritance } from './arrange';
import { Destinations, isLink } from './destinations';
import { addFormFields, isWidget } from './form-fields';
import { carryLayers } from './layers';
import { usedResources } from './used-resources';

/** Entries that lead into the whole document: its tags, and the private data of the program that made it. */
const DOCUMENT_WIDE_KEYS = ['DPart', 'PieceInfo', 'SeparationInfo', 'StructParent', 'StructParents'];
const FORM_DEFAULTS = ['DA', 'DR', 'Q', 'NeedAppearances'];

/** A widget and the fields above it, lowest first. */
function fieldChainOf(widget: PDFDict): PDFDict[] {
  const chain = new Set([widget]);
  for (const field of chain) chain.add(dictAt(field, 'Parent') ?? field);
  return [...chain];
}

/** The annotations of pages, with the form fields that they show. */
const belongingsOf = (pages: readonly PDFPage[]): PDFDict[] =>
  pages
    .flatMap(({ node }) => dictsAt(node, 'Annots'))
    .flatMap((entry) => (isWidget(entry) ? fieldChainOf(entry) : entry));

/** A document to copy pages from, studied once however many parts are made of it. */
export class PageSource {
  readonly destinations: Destinations;
  readonly belongings: ReadonlySet<PDFObject>;

  constructor(readonly document: PDFDocument) {
    this.destinations = new Destinations(document);
    this.belongings = new Set(belongingsOf(document.getPages()));
  }
}

class PageCopier {
  /** The reference in the target of each object copied so far. */
  private readonly copies = new Map<PDFObject | undefined, PDFRef>();
  /** Objects that have their number in the target but no content yet. A queue, since chains of them can be long. */
  private readonly waiting: [original: PDFObject, ref: PDFRef][] = [];
  private readonly ownBelongings: ReadonlySet<PDFObject>;

  constructor(
    private readonly source: PageSource,
    private readonly pages: readonly PDFPage[],
    private readonly target: PDFDocument,
  ) {
    this.ownBelongings = new Set(belongingsOf(pages));
    for (const { node } of pages) this.copies.set(node, target.context.nextRef());
  }

  copyPages(): PDFPage[] {
    const copies = this.pages.map((page) => this.copyPage(page.node));
    const fields = this.copyForm();
    for (const [original, ref] of this.waiting) this.target.context.assign(ref, this.copyValue(original));
    for (const { node, ref } of copies)
      for (const annotation of dictsAt(node, 'Annots')) setEntries(annotation, { P: ref });
    addFormFields(this.target, fields);
    const { document } = this.source;
    carryLayers(document, this.target, (layer) => this.copies.get(document.context.lookup(layer)));
    return copies;
  }

  private copyPage(original: PDFPageLeaf): PDFPage {
    const ref = this.refTo(original);
    const entries = original.clone();
    settleInheritance(entries);
    removeKeys(entries, ['Parent', 'Annots', 'B']);
    const copied = this.copyDict(entries, listAt(original, 'Contents'));
    const node = PDFPageLeaf.fromMapWithContext(copied.asMap(), this.target.context);
    const annotations = dictsAt(original, 'Annots')
      .filter((entry) => !this.leadsAway(entry))
      .map((entry) => this.refTo(entry));
    if (annotations.length > 0) setEntries(node, { Annots: annotations });
    ensureDict(node, 'Resources');
    this.target.context.assign(ref, node);
    return PDFPage.of(node, ref, this.target);
  }

  private leadsAway(annotation: PDFDict): boolean {
    const jump = isLink(annotation) ? this.source.destinations.jumpOf(annotation) : undefined;
    return jump !== undefined && !this.copies.has(jump.page);
  }

  /** The names of destinations stay behind, so a link is given its own outright. */
  private settleLink(link: PDFDict, copy: PDFDict): void {
    const jump = this.source.destinations.jumpOf(link);
    if (!jump) return;
    const view = jump.view.map((entry) => this.copy(entry) ?? PDFNull);
    setEntries(copy, { A: undefined, Dest: [this.copies.get(jump.page), ...view] });
  }

  /** Answers the top-level fields of the copied widgets. */
  private copyForm(): PDFRef[] {
    const widgets = this.pages.flatMap(({ node }) => dictsAt(node, 'Annots')).filter(isWidget);
    const form = dictAt(this.source.document.catalog, 'AcroForm');
    if (!form || widgets.length === 0) return [];
    const targetForm = ensureDict(this.target.catalog, 'AcroForm');
    for (const key of FORM_DEFAULTS) {
      const value = valueAt(form, key);
      if (value && !valueAt(targetForm, key)) setEntries(targetForm, { [key]: this.copy(value) });
    }
    const roots = new Set(widgets.flatMap((widget) => fieldChainOf(widget).slice(-1)));
    return [...roots].map((field) => this.refTo(field));
  }

  private refTo(original: PDFObject): PDFRef {
    const known = this.copies.get(original);
    if (known) return known;
    const ref = this.target.context.nextRef();
    this.copies.set(original, ref);
    this.waiting.push([original, ref]);
    return ref;
  }

  private staysBehind(object: PDFObject): boolean {
    if (this.source.belongings.has(object)) return !this.ownBelongings.has(object);
    if (object instanceof PDFPageLeaf) return !this.copies.has(object);
    if (object instanceof PDFDict && textAt(object, 'Type') === 'StructElem') return true;
    return object instanceof PDFPageTree || object === this.source.document.catalog;
  }

  private copy(value: PDFObject): PDFObject | undefined {
    if (!(value instanceof PDFRef)) return this.copyValue(value);
    const object = this.source.document.context.lookup(value);
    return object && !this.staysBehind(object) ? this.refTo(object) : undefined;
  }

  private copyValue(value: PDFObject): PDFObject {
    const { context } = this.target;
    if (value instanceof PDFDict) return this.copyDict(value, contentOf(value));
    if (value instanceof PDFArray) return context.obj(value.asArray().map((entry) => this.copy(entry) ?? PDFNull));
    if (value instanceof PDFStream)
      return PDFRawStream.of(this.copyDict(value.dict, contentOf(value)), value.getContents());
    if (hiddenReferences(value).length > 0)
      throw new DamagedPdf('a part of these pages cannot be read, so they cannot be copied');
    return value;
  }

  /** `content` is what draws with the dictionary's resources. */
  private copyDict(dict: PDFDict, content: readonly PDFObject[] = []): PDFDict {
    const entries = dict.clone();
    const resources = dictAt(dict, 'Resources');
    if (resources) setEntries(entries, { Resources: usedResources(resources, content) });
    removeKeys(entries, DOCUMENT_WIDE_KEYS);
    if (this.ownBelongings.has(dict) && valueAt(dict, 'Kids')) {
      const isOwn = (kid: PDFObject): boolean => this.ownBelongings.has(dict.context.lookup(kid) ?? kid);
      setEntries(entries, { Kids: writtenListAt(dict, 'Kids').filter(isOwn) });
    }
    const copy = this.target.context.obj({});
    for (const [key, value] of entries.entries()) {
      const copied = this.copy(value);
      if (copied) copy.set(key, copied);
    }
    if (isLink(dict)) this.settleLink(dict, copy);
    return copy;
  }
}

/** Inserts copies of the source's pages so that the first gets the index `at`. */
export function insertPages(
  target: PDFDocument,
  at: number,
  source: PageSource,
  indexes = source.document.getPageIndices(),
): void {
  const pages = indexes.map((index) => source.document.getPage(index));
  const copies = new PageCopier(source, pages, target).copyPages();
  for (const [offset, copy] of copies.entries()) insertPage(target, at + offset, copy);
}

export async function extractPages(source: PageSource, indexes: number[]): Promise<PDFDocument> {
  const part = await createPdf();
  insertPages(part, 0, source, indexes);
  return part;
}
