/*
 * Pairs the files of two picked folders by name and gives each pair a verdict. `pairFiles` settles
 * which files belong together without opening them. `compareFilePair` then takes one pair and
 * tries the cheapest answer first: a missing side, then equal bytes, and only then both PDFs
 * opened and their texts compared. `verdictOf` reduces that comparison to one label, while the
 * detail string keeps the particulars. Pairs share no state here.
 */
import type { FolderPick } from '#bridge/native';
import { sameBytes } from '#core/bytes';
import { messageOf } from '#core/errors';
import { baseName } from '#core/file-names';
import type { Slot } from '#core/slots';
import { compareNatural, counted } from '#core/text';
import { native } from '#platform/native';
import type { CompareSlotDocument } from '../slots/document';
import { openPdfDocument } from '../slots/pdf-document';
import { compareTexts, pagesNamed, type TextComparison } from './document-text';

export type FileVerdict =
  | 'Identical'
  | 'Same text'
  | 'Text moved'
  | 'Text differs'
  | 'Pages differ'
  | 'No text'
  | 'Only in A'
  | 'Only in B'
  | 'Not compared';

export interface FileComparison {
  name: string;
  verdict: FileVerdict;
  detail: string;
  /** Counts of lines, when the texts were compared. */
  removed?: number;
  added?: number;
}

interface FilePair extends Partial<Record<Slot, string>> {
  name: string;
}

/** Pairs paths by file name. Names that differ only in case are one drawing, unless a folder holds both. */
export function pairFiles(original: FolderPick, revised: FolderPick): FilePair[] {
  const unpaired = new Set(revised.files);
  const pairs: FilePair[] = original.files.map((path) => ({ name: baseName(path), A: path }));
  // Exact names are matched first, so that ignoring case only decides among what is left. With
  // Plan.pdf and plan.pdf in A and only plan.pdf in B, the two lower-case files pair up and
  // Plan.pdf stays alone.
  for (const keyOf of [baseName, (path: string) => baseName(path).toLowerCase()]) {
    const byKey = new Map([...unpaired].map((path) => [keyOf(path), path]));
    for (const pair of pairs) {
      const path = byKey.get(keyOf(pair.name));
      // `delete` answers false for a path that is already taken, which keeps two entries of A from
      // sharing one file of B.
      if (pair.B === undefined && path !== undefined && unpaired.delete(path)) pair.B = path;
    }
  }
  const added = [...unpaired].map((path) => ({ name: baseName(path), B: path }));
  return [...pairs, ...added].sort((p, q) => compareNatural(p.name, q.name));
}

async function read(path: string): Promise<Uint8Array> {
  const file = await native.readFile(path);
  if (!file) throw new Error('The file could not be read.');
  return file.bytes;
}

async function withDocument<T>(bytes: Uint8Array, use: (document: CompareSlotDocument) => Promise<T>): Promise<T> {
  const document = await openPdfDocument(bytes);
  try {
    // The await keeps the document open until `use` has settled. Where two calls are nested, B is
    // released before A, and A is released even when B fails to open.
    return await use(document);
  } finally {
    await document.destroy();
  }
}

/**
 * The first match wins: changed text outranks the page count, which outranks moved lines. With 3
 * of 4 pages textless and no change, the verdict is still 'Same text', and the detail mentions the
 * 3.
 */
function verdictOf({ pages, textless, reordered, pageCount }: TextComparison, samePageCount: boolean): FileVerdict {
  if (pages.length > 0) return 'Text differs';
  if (!samePageCount) return 'Pages differ';
  if (reordered.length > 0) return 'Text moved';
  return textless.length === pageCount ? 'No text' : 'Same text';
}

async function compareDocuments(A: CompareSlotDocument, B: CompareSlotDocument): Promise<Omit<FileComparison, 'name'>> {
  const comparison = await compareTexts(A, B);
  const { pages, textless, reordered, removed, added } = comparison;
  const samePageCount = A.numPages === B.numPages;
  const details = [
    !samePageCount && `${counted(A.numPages, 'page')} became ${B.numPages}`,
    pages.length > 0 && `Changes on ${pagesNamed(pages.map(({ n }) => n))}`,
    reordered.length > 0 && `Lines in another order on ${pagesNamed(reordered)}`,
    textless.length > 0 && `${counted(textless.length, 'page')} without text`,
  ];
  return { verdict: verdictOf(comparison, samePageCount), detail: details.filter(Boolean).join('; '), removed, added };
}

/** A file that cannot be read is a result like any other, and does not end the batch. */
export async function compareFilePair({ name, A, B }: FilePair): Promise<FileComparison> {
  if (A === undefined || B === undefined) return { name, verdict: A ? 'Only in A' : 'Only in B', detail: '' };
  try {
    const [bytesA, bytesB] = await Promise.all([read(A), read(B)]);
    if (sameBytes(bytesA, bytesB)) return { name, verdict: 'Identical', detail: '' };
    return { name, ...(await withDocument(bytesA, (a) => withDocument(bytesB, (b) => compareDocuments(a, b)))) };
  } catch (error) {
    return { name, verdict: 'Not compared', detail: messageOf(error) };
  }
}
