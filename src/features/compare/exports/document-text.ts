import { diffLines, type LineChange, textLines } from '#engines/raster';
import type { CompareSlotDocument } from '../slots/document';

export interface PageTextChanges {
  n: number;
  changes: LineChange[];
}

export interface TextComparison {
  /** The pages whose text differs. */
  pages: PageTextChanges[];
  removed: number;
  added: number;
  /** Pages on which neither side has any text: scans, and drawings lettered in strokes. Nothing is known of them. */
  textless: number[];
  pageCount: number;
}

async function linesOn(document: CompareSlotDocument, n: number): Promise<string[]> {
  if (n > document.numPages) return [];
  const page = await document.getPage(n);
  try {
    const [a, b, c, d, e, f] = page.getViewport({ scale: 1 }).transform;
    return textLines((await page.getTextContent()).items, [a, b, c, d, e, f]);
  } finally {
    page.cleanup();
  }
}

/** Compares two documents page by page and line by line. */
export async function compareTexts(
  A: CompareSlotDocument,
  B: CompareSlotDocument,
  onPage?: (n: number, count: number) => void,
): Promise<TextComparison> {
  const pageCount = Math.max(A.numPages, B.numPages);
  const pages: PageTextChanges[] = [];
  const textless: number[] = [];
  for (let n = 1; n <= pageCount; n++) {
    onPage?.(n, pageCount);
    const [linesA, linesB] = await Promise.all([linesOn(A, n), linesOn(B, n)]);
    const changes = diffLines(linesA, linesB);
    if (changes.length > 0) pages.push({ n, changes });
    if (linesA.length + linesB.length === 0) textless.push(n);
  }
  const all = pages.flatMap((page) => page.changes);
  const removed = all.filter(({ kind }) => kind === 'r').length;
  return { pages, removed, added: all.length - removed, textless, pageCount };
}
