/** Turning, ordering, adding and removing pages inside one document, which keeps its bookmarks, form and layers. */
import { degrees, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFPage, PDFPageLeaf } from '@cantoo/pdf-lib';
import { normalizeDegrees } from '#core/geometry';
import { removeTracesOf } from '../empty-page';
import { appendToList, dictAt, removeKeys, setEntries, textAt, valueAt, writtenListAt } from '../objects';
import { v2u } from '../page-frame';
import { contentOffered, withdrawUnusedContent } from '../shared-resources';
import { cutJumpsTo } from './destinations';
import { addFormFields, isWidget } from './form-fields';

export const pagesAt = (document: PDFDocument, indexes: readonly number[]): PDFPage[] =>
  indexes.map((index) => document.getPage(index));

export function rotatePages(document: PDFDocument, indexes: readonly number[], delta: number): void {
  for (const page of pagesAt(document, indexes)) page.setRotation(degrees(normalizeDegrees(v2u(page).R + delta)));
}

/** Writes into the page what it inherits, so that it looks the same under any parent. */
export function settleInheritance(node: PDFPageLeaf): void {
  for (const key of PDFPageLeaf.InheritableEntries) {
    setEntries(node, { [key]: node.getInheritableAttribute(PDFName.of(key)) });
  }
}

/** `order` holds every page index once. */
export function setPageOrder(document: PDFDocument, order: readonly number[]): void {
  const pages = pagesAt(document, order);
  const root = document.catalog.Pages();
  for (const { node } of pages) {
    settleInheritance(node);
    setEntries(node, { Parent: document.catalog.get(PDFName.of('Pages')) });
  }
  setEntries(root, { Kids: pages.map(({ ref }) => ref), Count: pages.length });
  // The writer reads the page tree again only after a change of its own.
  document.addPage();
  document.removePage(pages.length);
}

/** Inserts a page that nothing above it in the page tree can turn or crop. */
export function insertPage(document: PDFDocument, index: number, page: PDFPage | [number, number]): PDFPage {
  const inserted = document.insertPage(index, page);
  const { node } = inserted;
  const inherits = (key: string): boolean =>
    !valueAt(node, key) && node.getInheritableAttribute(PDFName.of(key)) !== undefined;
  if (inherits('Rotate')) setEntries(node, { Rotate: 0 });
  if (inherits('CropBox')) setEntries(node, { CropBox: valueAt(node, 'MediaBox') });
  return inserted;
}

/** The new page has the size at which its neighbour is shown. */
export function insertBlankAfter(document: PDFDocument, index: number): void {
  const { vw, vh, userUnit } = v2u(document.getPage(index));
  const { node } = insertPage(document, index + 1, [vw / userUnit, vh / userUnit]);
  if (userUnit !== 1) setEntries(node, { UserUnit: userUnit });
}

/** Nothing of the pages stays behind in the file. */
export function deletePages(document: PDFDocument, indexes: readonly number[]): void {
  const nodes = new Set(pagesAt(document, indexes).map(({ node }) => node));
  const offered = new Set<PDFObject>();
  for (const node of nodes) contentOffered(node.Resources(), offered);
  cutJumpsTo(document, nodes);
  removeTracesOf(document, nodes);
  for (const index of indexes.toSorted((a, b) => b - a)) document.removePage(index);
  withdrawUnusedContent(document, offered);
}

/**
 * Gives a page annotations of its own in place of another page's. They answer one another, not the originals, and a
 * copied widget joins its field.
 */
export function duplicateAnnotations(document: PDFDocument, copy: PDFPage): void {
  const { context } = document;
  const twins = new Map<PDFObject | undefined, PDFObject>();
  for (const entry of writtenListAt(copy.node, 'Annots')) {
    const original = context.lookup(entry);
    if (original instanceof PDFDict) twins.set(original, context.register(original.clone()));
  }
  for (const ref of twins.values()) {
    const twin = context.lookup(ref, PDFDict);
    setEntries(twin, { P: copy.ref, NM: undefined, StructParent: undefined });
    for (const key of ['IRT', 'Popup', 'Parent']) {
      const related = twins.get(valueAt(twin, key));
      if (related) setEntries(twin, { [key]: related });
    }
    if (!isWidget(twin)) continue;
    const field = dictAt(twin, 'Parent');
    if (field) appendToList(field, 'Kids', [ref]);
    else if (textAt(twin, 'T')) addFormFields(document, [ref]);
  }
  setEntries(copy.node, { Annots: [...twins.values()] });
}

/** Each copy follows its original and shares its content, fonts and pictures. */
export function duplicatePages(document: PDFDocument, indexes: readonly number[]): void {
  for (const index of indexes.toSorted((a, b) => b - a)) {
    const node = document.getPage(index).node.clone();
    settleInheritance(node);
    removeKeys(node, ['StructParents', 'B']);
    const streams = writtenListAt(node, 'Contents');
    if (streams.length > 0) setEntries(node, { Contents: streams });
    const copy = PDFPage.of(node, document.context.register(node), document);
    duplicateAnnotations(document, copy);
    insertPage(document, index + 1, copy);
  }
}
