/** What can be seen now, and would be missing from the file with the pending records drawn into it. */

import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type Box, boxContains, boxCorners, boxesOverlap, padBox } from '#core/geometry';
import { measureScale } from '../annotations/scale';
import { type Ann, hasPinNote } from '../annotations/types';
import type { Overprint } from '../document/comment';
import type { StudioDocument } from '../document/state';
import { paintedBox } from '../paint/paint-shape';
import { destroysContent, isRedaction, pendingPages } from './pending';

/** In points: an edge that merely grazes another loses nothing that can be seen. */
const GRAZE = 1;

/** These are meant to hide what is there, so even an outline above them is wrong. */
const isCover = (ann: Ann): boolean => ann.t === 'whiteout' || (ann.t === 'text' && Boolean(ann.bgBox));

const liesUnder = (ann: Ann, box: Box, overprint: Overprint): boolean =>
  (overprint.opaque || isCover(ann)) && boxesOverlap(box, padBox(overprint.box, -GRAZE));

const isCutTable = (ann: Ann, box: Box, sheet: Box): boolean =>
  ann.t === 'image' &&
  ann.tableSpec !== undefined &&
  !boxCorners(box).every((corner) => boxContains(padBox(sheet, GRAZE), corner));

const named = (pages: readonly number[]): string => `${pages.length > 1 ? 'pages' : 'page'} ${pages.join(', ')}`;

const hiddenMarkups = (pages: readonly number[]): string =>
  `On ${named(pages)}, markups lie over a comment, stamp or form field of the PDF. In the file they will lie beneath it, and may not be seen. To keep them in sight, cancel, then edit or delete the comment, or Flatten the page.`;

const cutTables = (pages: readonly number[]): string =>
  `On ${named(pages)}, a table runs past the edge of the page. The rows and columns beyond it will be lost. To keep them, cancel, then move the table or make it smaller.`;

const lostRemarks = (pages: readonly number[]): string =>
  `Redacting or flattening leaves only a picture of ${named(pages)}. What the comments there say will be lost. To keep it, cancel, then export the comments.`;

const LOST_FILES =
  'Redacting also removes the files that are attached to this PDF, as they may hold the same words. To keep them, cancel, then save them with another program.';

interface Pages {
  renderer: PDFDocumentProxy;
  overprints: readonly Overprint[];
  /** The indexes of those about to become pictures, on which the records are painted last, as on screen. */
  flattened: readonly number[];
}

/** By their numbers. The note of a pin becomes a comment too, but on a redacted page only once that is a picture. */
function silencedPages(document: StudioDocument, flattened: readonly number[]): number[] {
  const pending = pendingPages(document);
  const pagesWith = (is: (ann: Ann) => boolean): number[] =>
    [...pending.keys()].filter((i) => pending.get(i)?.some(is));
  const pictures = new Set([...flattened, ...pagesWith(destroysContent)]);
  const remarks = document.comments.filter(({ page, contents }) => pictures.has(page) && contents !== '');
  const notes = pagesWith(hasPinNote).filter((index) => flattened.includes(index));
  return [...new Set([...remarks.map(({ page }) => page), ...notes])].sort((a, b) => a - b).map((index) => index + 1);
}

/** What to tell the user before the records are drawn into the pages; nothing when all of them arrive whole. */
export async function lossesOnBurnIn(
  document: StudioDocument,
  { renderer, overprints, flattened }: Pages,
): Promise<string[]> {
  const scale = measureScale(document);
  const hidden: number[] = [];
  const cut: number[] = [];
  for (const [index, list] of pendingPages(document)) {
    const page = (await renderer.getPage(index + 1)).getViewport({ scale: 1 });
    const sheet = { minX: 0, minY: 0, maxX: page.width, maxY: page.height };
    const isPicture = flattened.includes(index) || list.some(destroysContent);
    const above = isPicture ? [] : overprints.filter((overprint) => overprint.page === index);
    const placed = list.map((ann) => ({ ann, box: paintedBox(ann, { scale, page }) }));
    if (placed.some(({ ann, box }) => above.some((overprint) => liesUnder(ann, box, overprint))))
      hidden.push(index + 1);
    if (placed.some(({ ann, box }) => isCutTable(ann, box, sheet))) cut.push(index + 1);
  }
  const silenced = silencedPages(document, flattened);
  const isRedacted = [...pendingPages(document).values()].flat().some(isRedaction);
  return [
    ...(hidden.length > 0 ? [hiddenMarkups(hidden)] : []),
    ...(cut.length > 0 ? [cutTables(cut)] : []),
    ...(silenced.length > 0 ? [lostRemarks(silenced)] : []),
    ...(isRedacted && (await renderer.getAttachments()) ? [LOST_FILES] : []),
  ];
}
