import { PDFDict, type PDFDocument, PDFPageLeaf, PDFPageTree, PDFRef } from '@cantoo/pdf-lib';
import { setEntries, valueAt, writtenListAt } from './objects';

/**
 * Viewers take a node of the page tree for what its kids make it; the writer passes over one that does not state its
 * type, and would number all later pages differently. Call before the writer has listed the pages.
 */
export function typePageTree({ context, catalog }: PDFDocument): void {
  const waiting = new Set([catalog.get(context.obj('Pages'))]);
  for (const ref of waiting) {
    const node = context.lookup(ref);
    if (!(ref instanceof PDFRef && node instanceof PDFDict)) continue;
    for (const kid of writtenListAt(node, 'Kids')) waiting.add(kid);
    if (node instanceof PDFPageLeaf || node instanceof PDFPageTree) continue;
    const isBranch = valueAt(node, 'Kids') !== undefined;
    setEntries(node, { Type: context.obj(isBranch ? 'Pages' : 'Page') });
    context.assign(ref, (isBranch ? PDFPageTree : PDFPageLeaf).fromMapWithContext(node.asMap(), context));
  }
}
