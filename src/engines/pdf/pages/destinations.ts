import { PDFArray, PDFDict, type PDFDocument, PDFName, PDFNumber, type PDFObject } from '@cantoo/pdf-lib';
import {
  dictAt,
  dictsAt,
  listAt,
  numbersOf,
  removeFromList,
  removeKeys,
  setEntries,
  textAt,
  textOf,
  valueAt,
} from '../objects';

function namedDestinations(document: PDFDocument): Map<string, PDFObject | undefined> {
  const named = new Map<string, PDFObject | undefined>();
  const table = dictAt(document.catalog, 'Dests');
  for (const name of table?.keys() ?? []) named.set(textOf(name), table?.lookup(name));
  // A set is walked into what is added to it, and never twice into the same node.
  const nodes = new Set(dictsAt(dictAt(document.catalog, 'Names'), 'Dests'));
  for (const node of nodes) {
    for (const kid of dictsAt(node, 'Kids')) nodes.add(kid);
    const pairs = listAt(node, 'Names');
    for (let at = 0; at < pairs.length; at += 2) named.set(textOf(pairs[at]), pairs[at + 1]);
  }
  return named;
}

/** Where a link or a bookmark leads within its document. */
interface Jump {
  /** Nothing when the destination does not exist. */
  page: PDFObject | undefined;
  /** How the page is shown: the rest of the destination. */
  view: PDFObject[];
}

export class Destinations {
  private readonly named: Map<string, PDFObject | undefined>;

  constructor(private readonly document: PDFDocument) {
    this.named = namedDestinations(document);
  }

  /** A destination may be given by its name. */
  find(written: PDFObject | undefined): PDFArray | undefined {
    const found = written instanceof PDFArray ? written : this.named.get(textOf(written));
    const destination = found instanceof PDFDict ? valueAt(found, 'D') : found;
    return destination instanceof PDFArray ? destination : undefined;
  }

  /** Nothing for a holder that does something else, such as opening a web address. */
  jumpOf(holder: PDFDict): Jump | undefined {
    const action = dictAt(holder, 'A');
    const written = valueAt(holder, 'Dest') ?? (textAt(action, 'S') === 'GoTo' ? valueAt(action, 'D') : undefined);
    if (!written) return undefined;
    const destination = this.find(written);
    if (!destination) return { page: undefined, view: [] };
    const target = destination.lookup(0);
    // Some writers give the page's index in place of the page.
    const page = target instanceof PDFNumber ? this.document.getPages()[numbersOf(destination)[0]]?.node : target;
    return { page, view: destination.asArray().slice(1) };
  }
}

export const isLink = (annotation: PDFDict): boolean => textAt(annotation, 'Subtype') === 'Link';

interface Bookmark {
  ref: PDFObject;
  item: PDFDict;
}

function childrenOf(parent: PDFDict, visited: Set<PDFDict>): Bookmark[] {
  const children: Bookmark[] = [];
  for (let ref = parent.get(PDFName.of('First')); ref; ) {
    const item = parent.context.lookup(ref);
    if (!(item instanceof PDFDict) || visited.has(item)) break;
    visited.add(item);
    children.push({ ref, item });
    ref = item.get(PDFName.of('Next'));
  }
  return children;
}

/** The bookmarks that show below an item; the count of a closed one is negative. */
function shownBelow(item: PDFDict): number {
  const count = valueAt(item, 'Count');
  return count instanceof PDFNumber ? count.asNumber() : 0;
}

/** A bookmark that leads nowhere goes, unless it is the heading of others. Answers whether `parent` has any left. */
function pruneBookmarks(parent: PDFDict, isDead: (item: PDFDict) => boolean, visited: Set<PDFDict>): boolean {
  const kept = childrenOf(parent, visited).filter(({ item }) => {
    const dead = isDead(item);
    if (dead) removeKeys(item, ['Dest', 'A']);
    return pruneBookmarks(item, isDead, visited) || !dead;
  });
  for (const [at, { item }] of kept.entries()) setEntries(item, { Prev: kept[at - 1]?.ref, Next: kept[at + 1]?.ref });
  const count = kept.reduce((sum, { item }) => sum + 1 + Math.max(0, shownBelow(item)), 0);
  const Count = shownBelow(parent) < 0 ? -count : count;
  setEntries(parent, { First: kept[0]?.ref, Last: kept.at(-1)?.ref, Count: Count || undefined });
  return kept.length > 0;
}

/** Removes the links and bookmarks that lead to pages which are about to go. */
export function cutJumpsTo(document: PDFDocument, pages: ReadonlySet<PDFObject | undefined>): void {
  const destinations = new Destinations(document);
  const isDead = (holder: PDFDict): boolean => pages.has(destinations.jumpOf(holder)?.page);
  for (const { node } of document.getPages()) removeFromList(node, 'Annots', (entry) => isLink(entry) && isDead(entry));
  const outline = dictAt(document.catalog, 'Outlines');
  if (outline) pruneBookmarks(outline, isDead, new Set());
  if (pages.has(listAt(document.catalog, 'OpenAction')[0])) removeKeys(document.catalog, ['OpenAction']);
}
