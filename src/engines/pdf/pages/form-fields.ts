import { PDFDict, type PDFDocument, PDFHexString, type PDFObject } from '@cantoo/pdf-lib';
import { appendToList, dictsAt, ensureDict, setEntries, textAt } from '../objects';

export const isWidget = (annotation: PDFDict): boolean => textAt(annotation, 'Subtype') === 'Widget';

/** Adds top-level fields to the document's form. Fields of one name share a value, so a name in use gets a number. */
export function addFormFields(document: PDFDocument, fields: readonly PDFObject[]): void {
  if (fields.length === 0) return;
  const form = ensureDict(document.catalog, 'AcroForm');
  const names = new Set(dictsAt(form, 'Fields').map((field) => textAt(field, 'T')));
  for (const ref of fields) {
    const field = document.context.lookup(ref, PDFDict);
    const given = textAt(field, 'T');
    let name = given;
    for (let copy = 2; given && names.has(name); copy++) name = `${given}_${copy}`;
    if (name !== given) setEntries(field, { T: PDFHexString.fromText(name) });
    names.add(name);
  }
  appendToList(form, 'Fields', fields);
}
