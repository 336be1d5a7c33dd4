/** Lenient access to a PDF's objects: a value of the wrong kind reads as absent. */
import { PDFArray, PDFDict, PDFHexString, PDFName, PDFNumber, type PDFObject, PDFString } from '@cantoo/pdf-lib';
import type { Box } from '#core/geometry';
import { decodeUtf8 } from '#core/text';

export const valueAt = (owner: PDFDict | undefined, key: string): PDFObject | undefined =>
  owner?.lookup(PDFName.of(key));

export function dictAt(owner: PDFDict | undefined, key: string): PDFDict | undefined {
  const value = valueAt(owner, key);
  return value instanceof PDFDict ? value : undefined;
}

/** The entries of a value that may be an array, a single object or absent, with references followed. */
function entriesOf(value: PDFObject | undefined): PDFObject[] {
  const entries = value instanceof PDFArray ? value.asArray().map((_, index) => value.lookup(index)) : [value];
  return entries.filter((entry) => entry !== undefined);
}

export const listAt = (owner: PDFDict | undefined, key: string): PDFObject[] => entriesOf(valueAt(owner, key));

export const dictsAt = (owner: PDFDict | undefined, key: string): PDFDict[] =>
  listAt(owner, key).filter((entry) => entry instanceof PDFDict);

/** The entries of an array as they are written, with references left as they are. */
export function writtenListAt(owner: PDFDict | undefined, key: string): PDFObject[] {
  const value = valueAt(owner, key);
  return value instanceof PDFArray ? value.asArray() : [];
}

/** What is no number reads as 0. */
export const numberOf = (value: PDFObject | undefined): number => (value instanceof PDFNumber ? value.asNumber() : 0);

export const numberAt = (owner: PDFDict | undefined, key: string): number => numberOf(valueAt(owner, key));

export const numbersOf = (value: PDFObject | undefined): number[] =>
  value instanceof PDFArray ? entriesOf(value).map(numberOf) : [];

export const numbersAt = (owner: PDFDict | undefined, key: string): number[] => numbersOf(valueAt(owner, key));

/** A box as a PDF writes it. */
export const boxNumbers = ({ minX, minY, maxX, maxY }: Box): number[] => [minX, minY, maxX, maxY];

const UTF8_MARK = [0xef, 0xbb, 0xbf];

/** A string, or a name without its slash. */
export function textOf(value: PDFObject | undefined): string {
  if (value instanceof PDFName) {
    const name = decodeUtf8(value.asBytes());
    return name.includes('\uFFFD') ? value.decodeText() : name;
  }
  if (!(value instanceof PDFString || value instanceof PDFHexString)) return '';
  const bytes = value.asBytes();
  // The writer knows only the two older encodings.
  return UTF8_MARK.every((byte, at) => bytes[at] === byte) ? decodeUtf8(bytes) : value.decodeText();
}

export const textAt = (owner: PDFDict | undefined, key: string): string => textOf(valueAt(owner, key));

type Value = PDFObject | number | undefined | Value[];

/** An entry given as `undefined` is removed. */
export function setEntries(dict: PDFDict, entries: Record<string, Value>): void {
  for (const [key, value] of Object.entries(entries)) {
    if (value === undefined) dict.delete(PDFName.of(key));
    else dict.set(PDFName.of(key), dict.context.obj([value]).get(0));
  }
}

/** The list is replaced, not changed: another object may share it. */
export function appendToList(owner: PDFDict, key: string, added: readonly PDFObject[]): void {
  if (added.length > 0) setEntries(owner, { [key]: [...writtenListAt(owner, key), ...added] });
}

/** The dictionary under `key`, made when there is none. */
export function ensureDict(owner: PDFDict, key: string): PDFDict {
  const dict = dictAt(owner, key) ?? owner.context.obj({});
  if (dict !== valueAt(owner, key)) setEntries(owner, { [key]: dict });
  return dict;
}

export function removeKeys(dict: PDFDict, keys: readonly string[]): void {
  for (const key of keys) dict.delete(PDFName.of(key));
}

export function removeFromList(owner: PDFDict | undefined, key: string, isGone: (entry: PDFDict) => boolean): void {
  const list = valueAt(owner, key);
  if (!(list instanceof PDFArray)) return;
  for (let index = list.size() - 1; index >= 0; index--) {
    const entry = list.lookup(index);
    if (entry instanceof PDFDict && isGone(entry)) list.remove(index);
  }
}
