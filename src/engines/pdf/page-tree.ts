import {
  PDFArray,
  PDFCatalog,
  PDFDict,
  type PDFDocument,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from '@cantoo/pdf-lib';
import { dictAt, dictsAt, numberAt, removeKeys, setEntries, valueAt, writtenListAt } from './objects';
import { DamagedPdf } from './unread-objects';

/** The tables that the writer adds to when it draws on a page. */
const WRITTEN_TABLES = ['Font', 'XObject', 'ExtGState'];

function typeCatalog(document: PDFDocument): void {
  const { context } = document;
  const { Root } = context.trailerInfo;
  const root = context.lookup(Root, PDFDict);
  if (root instanceof PDFCatalog) return;
  setEntries(root, { Type: context.obj('Catalog') });
  const catalog = PDFCatalog.fromMapWithContext(root.asMap(), context);
  if (Root instanceof PDFRef) context.assign(Root, catalog);
  else context.trailerInfo.Root = context.register(catalog);
  Object.assign(document, { catalog });
}

/** Viewers read an entry of the wrong kind, such as `[]` for an empty table, as absent; the writer stops at it. */
function dropMisfits(node: PDFDict): void {
  const resources = dictAt(node, 'Resources');
  if (resources)
    removeKeys(
      resources,
      WRITTEN_TABLES.filter((kind) => !dictAt(resources, kind)),
    );
  else removeKeys(node, ['Resources']);
  if (!(valueAt(node, 'Annots') instanceof PDFArray)) removeKeys(node, ['Annots']);
}

/** The writer finds a page's place by these counts, which viewers do without. `nodes` lists kids after their parents. */
function countPages(nodes: readonly (PDFObject | undefined)[]): void {
  const pagesIn = (kid: PDFDict): number => (kid instanceof PDFPageLeaf ? 1 : numberAt(kid, 'Count'));
  for (const node of nodes.toReversed()) {
    if (node instanceof PDFPageTree)
      setEntries(node, { Count: dictsAt(node, 'Kids').reduce((sum, kid) => sum + pagesIn(kid), 0) });
  }
}

/** A page that is listed once more becomes a page of its own, or it would be turned, and deleted, in both places. */
function ownPage(ref: PDFObject, known: ReadonlySet<PDFObject | undefined>, { context }: PDFDocument): PDFObject {
  const page = context.lookup(ref);
  const isAnotherPage = known.has(ref) && page instanceof PDFDict && !valueAt(page, 'Kids');
  return isAnotherPage ? context.register(page.clone()) : ref;
}

/**
 * Viewers take the catalogue and the nodes of the page tree for what their place makes them; the writer passes over
 * one that does not state its type, and would number all later pages differently. Call before it has listed the pages.
 */
export function mendPageTree(document: PDFDocument): void {
  typeCatalog(document);
  const { context, catalog } = document;
  const waiting = new Set([catalog.get(context.obj('Pages'))]);
  for (const ref of waiting) {
    const node = context.lookup(ref);
    // Viewers count such a page too, so the later ones would have other numbers here.
    if (!(ref instanceof PDFRef && node instanceof PDFDict))
      throw new DamagedPdf('some of its pages cannot be written');
    dropMisfits(node);
    const kids = valueAt(node, 'Kids');
    for (const [at, kid] of writtenListAt(node, 'Kids').entries()) {
      const own = ownPage(kid, waiting, document);
      if (own !== kid && kids instanceof PDFArray) kids.set(at, own);
      waiting.add(own);
    }
    if (node instanceof PDFPageLeaf || node instanceof PDFPageTree) continue;
    const isBranch = valueAt(node, 'Kids') !== undefined;
    setEntries(node, { Type: context.obj(isBranch ? 'Pages' : 'Page') });
    context.assign(ref, (isBranch ? PDFPageTree : PDFPageLeaf).fromMapWithContext(node.asMap(), context));
  }
  countPages([...waiting].map((ref) => context.lookup(ref)));
}
