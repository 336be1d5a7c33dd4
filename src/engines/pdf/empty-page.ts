import { PDFDict, type PDFDocument, PDFName, type PDFObject, PDFPage } from '@cantoo/pdf-lib';
import { dictAt, listAt, removeFromList, removeKeys } from './objects';
import { v2u } from './page-frame';
import { contentOffered, withdrawUnusedContent } from './shared-resources';
import { DamagedPdf, hiddenReferences } from './unread-objects';

/** Where the tag tree repeats or paraphrases the page's text. */
const TAG_TEXTS = ['ActualText', 'Alt', 'E', 'T'];

/** A field holds the value that its widgets show, so one with no widget left goes too. */
function removeFields(document: PDFDocument, gone: Set<PDFDict>): void {
  const form = dictAt(document.catalog, 'AcroForm');
  const visited = new Set<PDFDict>();
  let removedAny = false;
  const isGone = (field: PDFDict): boolean => {
    if (!visited.has(field) && listAt(field, 'Kids').length > 0) {
      visited.add(field);
      removeFromList(field, 'Kids', isGone);
      if (listAt(field, 'Kids').length === 0) gone.add(field);
    }
    removedAny ||= gone.has(field);
    return gone.has(field);
  };
  removeFromList(form, 'Fields', isGone);
  removeFromList(form, 'CO', isGone);
  // The XML twin of the form has every value a second time.
  if (form && removedAny) removeKeys(form, ['XFA']);
}

/** Other objects (tags, actions, replies) may still point at an annotation; what they find is empty. */
function removeAnnotations(document: PDFDocument, pages: ReadonlySet<PDFDict>): void {
  const elsewhere = new Set(document.getPages().flatMap(({ node }) => (pages.has(node) ? [] : listAt(node, 'Annots'))));
  const own = [...pages].flatMap((page) => listAt(page, 'Annots')).filter((annotation) => !elsewhere.has(annotation));
  const gone = new Set(own.filter((annotation) => annotation instanceof PDFDict));
  removeFields(document, gone);
  for (const dict of gone) for (const key of dict.keys()) dict.delete(key);
}

function removeTaggedText(document: PDFDocument, pages: ReadonlySet<PDFDict | undefined>): void {
  const visited = new Set<PDFDict>();
  /** Answers whether the element has content on one of the pages. */
  const clean = (element: PDFObject | undefined, parentsPage: PDFDict | undefined): boolean => {
    if (!(element instanceof PDFDict) || visited.has(element)) return false;
    visited.add(element);
    const ownPage = dictAt(element, 'Pg') ?? parentsPage;
    const kidsOnPage = listAt(element, 'K').filter((kid) => clean(kid, ownPage));
    if (!pages.has(ownPage) && kidsOnPage.length === 0) return false;
    removeKeys(element, [...TAG_TEXTS, 'Stm', 'StmOwn']);
    return true;
  };
  clean(dictAt(document.catalog, 'StructTreeRoot'), undefined);
}

/** Takes the comments, form values and tagged text of these pages out of the rest of the document. */
export function removeTracesOf(document: PDFDocument, pages: ReadonlySet<PDFDict>): void {
  if (document.context.enumerateIndirectObjects().some(([, object]) => hiddenReferences(object).length > 0)) {
    throw new DamagedPdf('a part that cannot be read might keep the removed content in the file');
  }
  removeAnnotations(document, pages);
  removeTaggedText(document, pages);
}

/**
 * Leaves a blank, unrotated page of the size the old one was shown at, and nothing of the old one's content,
 * comments or form values anywhere in the document. The page keeps its object number, so bookmarks and links still
 * lead to it. Answers a handle to draw on it with; the document's own may be tied to the old content.
 */
export function emptyPage(document: PDFDocument, index: number): PDFPage {
  const page = document.getPage(index);
  const { node, ref } = page;
  const { vw, vh, userUnit } = v2u(page);
  const offered = contentOffered(node.Resources());
  removeTracesOf(document, new Set([node]));

  const box = [0, 0, vw / userUnit, vh / userUnit];
  const kept = new Set(['Type', 'Parent', 'UserUnit'].map(PDFName.of));
  for (const key of node.keys()) if (!kept.has(key)) node.delete(key);
  const Resources = { Font: {}, XObject: {}, ExtGState: {} };
  const fresh = { MediaBox: box, CropBox: box, Rotate: 0, Resources, Contents: [], Annots: [] };
  for (const [key, value] of document.context.obj(fresh).entries()) node.set(key, value);

  withdrawUnusedContent(document, offered);
  return PDFPage.of(node, ref, document);
}
