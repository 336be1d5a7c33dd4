/** Names such as "S-101", which other viewers show in place of the page numbers. A file lists them by position. */
import { PDFDict, type PDFDocument } from '@cantoo/pdf-lib';
import { dictsAt, listAt, numberAt, numberOf, setEntries, textAt, valueAt } from '../objects';

interface Label {
  style: string;
  prefix: string;
  number: number;
  entries: PDFDict;
}

/** One for each page, or none. */
function labelsOf(document: PDFDocument): Label[] {
  const { catalog, context } = document;
  const ranges = new Map<number, PDFDict>();
  // A set is walked into what is added to it, and never twice into the same node.
  const nodes = new Set(dictsAt(catalog, 'PageLabels'));
  for (const node of nodes) {
    for (const kid of dictsAt(node, 'Kids')) nodes.add(kid);
    const pairs = listAt(node, 'Nums');
    for (const [at, range] of pairs.entries()) if (range instanceof PDFDict) ranges.set(numberOf(pairs[at - 1]), range);
  }
  if (ranges.size === 0) return [];
  let [first, range] = [0, context.obj({})];
  return document.getPageIndices().map((index) => {
    const begun = ranges.get(index);
    if (begun) [first, range] = [index, begun];
    const [style, prefix] = [textAt(range, 'S'), textAt(range, 'P')];
    const number = (numberAt(range, 'St') || 1) + index - first;
    const entries = context.obj({ S: valueAt(range, 'S'), P: valueAt(range, 'P'), St: style ? number : undefined });
    return { style, prefix, number, entries };
  });
}

/** Call it before pages come, go or change places, and what it answers afterwards: each page then has its label again. */
export function holdPageLabels(document: PDFDocument): () => void {
  const labels = labelsOf(document);
  // These are plain page numbers, which count anew.
  if (labels.every(({ style, prefix, number }, index) => style === 'D' && !prefix && number === index + 1))
    return () => {};
  const before = new Map(document.getPages().map(({ ref }, index) => [ref, labels[index].entries]));
  return () => {
    const Nums = document.getPages().flatMap(({ ref }, index) => [index, before.get(ref) ?? document.context.obj({})]);
    setEntries(document.catalog, { PageLabels: document.context.obj({ Nums }) });
  };
}
