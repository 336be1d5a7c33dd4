import type { Slot } from '#core/slots';
import { diffLines, type LineChange, type TextLine, textLines } from '#engines/raster';
import { type CompareSlotDocument, userToPage } from '../slots/document';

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
  /** Pages with lines that stand in another order, which are not listed. Two values may have changed places there. */
  reordered: number[];
  pageCount: number;
}

export const pagesNamed = (pages: readonly number[]): string =>
  `${pages.length === 1 ? 'page' : 'pages'} ${pages.join(', ')}`;

async function linesOn(document: CompareSlotDocument, n: number): Promise<TextLine[]> {
  if (n > document.numPages) return [];
  const page = await document.getPage(n);
  try {
    return textLines((await page.getTextContent()).items, userToPage(page));
  } finally {
    page.cleanup();
  }
}

interface TextComparisonHooks {
  onPage?(n: number, count: number): void;
  /** Gives the changes of a page as they may be shown. */
  censor?(changes: LineChange[], n: number, lines: Record<Slot, TextLine[]>): Promise<LineChange[]>;
}

const textsOf = (lines: readonly TextLine[]): string[] => lines.map(({ text }) => text);

/** Compares two documents page by page and line by line. */
export async function compareTexts(
  A: CompareSlotDocument,
  B: CompareSlotDocument,
  { onPage, censor }: TextComparisonHooks = {},
): Promise<TextComparison> {
  const pageCount = Math.max(A.numPages, B.numPages);
  const pages: PageTextChanges[] = [];
  const textless: number[] = [];
  const reordered: number[] = [];
  for (let n = 1; n <= pageCount; n++) {
    onPage?.(n, pageCount);
    const [linesA, linesB] = await Promise.all([linesOn(A, n), linesOn(B, n)]);
    const { changes, isReordered } = diffLines(textsOf(linesA), textsOf(linesB));
    if (changes.length > 0)
      pages.push({ n, changes: (await censor?.(changes, n, { A: linesA, B: linesB })) ?? changes });
    if (linesA.length + linesB.length === 0) textless.push(n);
    if (isReordered) reordered.push(n);
  }
  const all = pages.flatMap((page) => page.changes);
  const removed = all.filter(({ kind }) => kind === 'r').length;
  return { pages, removed, added: all.length - removed, textless, reordered, pageCount };
}
