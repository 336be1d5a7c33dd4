import { PDFArray, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib';
import { appendToList, dictAt, dictsAt, ensureDict, textAt, valueAt, writtenListAt } from '../objects';

const MAX_NESTING = 16;

/** The copy of a layer, if the copied pages use it. */
type CopyOf = (layer: PDFObject) => PDFRef | undefined;

/** Lists of layers nest, and a nested list may begin with a caption. */
function copiedEntries(
  entries: readonly PDFObject[],
  source: PDFDocument,
  target: PDFDocument,
  copyOf: CopyOf,
  depth = 0,
): PDFObject[] {
  const copies = entries.flatMap((entry): PDFObject[] => {
    const value = source.context.lookup(entry);
    if (value instanceof PDFArray && depth < MAX_NESTING) {
      const group = copiedEntries(value.asArray(), source, target, copyOf, depth + 1);
      return group.length > 0 ? [target.context.obj(group)] : [];
    }
    const copy = entry instanceof PDFRef ? copyOf(entry) : entry;
    return copy ? [copy] : [];
  });
  return copies.some((copy) => copy instanceof PDFRef || copy instanceof PDFArray) ? copies : [];
}

/** Enters the layers of copied pages in the target's layer table. Without it, those that were off would show. */
export function carryLayers(source: PDFDocument, target: PDFDocument, copyOf: CopyOf): void {
  const table = dictAt(source.catalog, 'OCProperties');
  const copied = (entries: readonly PDFObject[]) => copiedEntries(entries, source, target, copyOf);
  const layers = writtenListAt(table, 'OCGs').filter(copyOf);
  if (layers.length === 0) return;

  const settings = dictAt(table, 'D');
  const switchedOn = new Set(writtenListAt(settings, 'ON'));
  const switchedOff = new Set(writtenListAt(settings, 'OFF'));
  const isOff = (layer: PDFObject): boolean =>
    switchedOff.has(layer) || (textAt(settings, 'BaseState') === 'OFF' && !switchedOn.has(layer));

  const targetTable = ensureDict(target.catalog, 'OCProperties');
  const targetSettings = ensureDict(targetTable, 'D');
  appendToList(targetTable, 'OCGs', copied(layers));
  appendToList(targetSettings, 'OFF', copied(layers.filter(isOff)));
  appendToList(targetSettings, 'ON', copied(layers.filter((layer) => !isOff(layer))));
  for (const key of ['Order', 'Locked', 'RBGroups'])
    appendToList(targetSettings, key, copied(writtenListAt(settings, key)));
  // These rules switch layers for printing and for export.
  const rules = dictsAt(settings, 'AS').map((rule) =>
    target.context.obj({
      Event: valueAt(rule, 'Event'),
      Category: writtenListAt(rule, 'Category').filter((category) => category instanceof PDFName),
      OCGs: copied(writtenListAt(rule, 'OCGs')),
    }),
  );
  appendToList(targetSettings, 'AS', rules);
}
