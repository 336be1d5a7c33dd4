/*
 * Narrows a resource table to the names in use, following drawings that borrow names from the same
 * table. The table passed in keeps its entries, as the kept ones go into new dictionaries.
 */
import type { PDFDict, PDFName, PDFObject } from '@cantoo/pdf-lib';
import { dictAt, setEntries } from '../objects';
import { drawingIn, NAMED_KINDS, namesUsedBy } from '../resources';

/** A copy of a resource table with only what `content` draws. Many writers give all pages one table. */
export function usedResources(resources: PDFDict, content: readonly PDFObject[]): PDFDict {
  const used = resources.clone();
  const tables = NAMED_KINDS.flatMap((kind) => {
    const offered = dictAt(resources, kind);
    if (!offered) return [];
    const kept = resources.context.obj({});
    setEntries(used, { [kind]: kept });
    return { offered, kept };
  });
  const readers: ((name: PDFName) => boolean)[] = [namesUsedBy(content)];
  // The list grows while it is walked, so readers added below get their turn. Names already kept
  // are skipped, which ends the loop even if drawings refer to each other.
  for (const isUsed of readers) {
    for (const { offered, kept } of tables) {
      for (const [name, entry] of offered.entries()) {
        if (kept.has(name) || !isUsed(name)) continue;
        kept.set(name, entry);
        const inner = drawingIn(offered.lookup(name));
        if (!inner.resources && inner.content.length > 0) readers.push(namesUsedBy(inner.content));
      }
    }
  }
  return used;
}
