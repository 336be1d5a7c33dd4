/** Mirroring, resizing, cropping and margins, all reckoned on the page as shown. */
import { type PDFDocument, type PDFPage, rgb } from '@cantoo/pdf-lib';
import { boxCentre } from '#core/geometry';
import { about, scaling, sequence, transformBox, translation } from '#core/matrix';
import { boxNumbers, numbersAt, removeKeys, setEntries } from '../objects';
import { v2u } from '../page-frame';
import { pagesAt, settleInheritance } from './arrange';
import { drawAsShown } from './as-shown';
import { moveBox, moveContent } from './move-content';
import type { PaperSize } from './paper';

const PRINTERS_BOXES = ['BleedBox', 'TrimBox', 'ArtBox'];
/** In points: the least that a crop or a margin frame leaves of a page. */
const LEAST_SIDE = 10;
const GUIDE_PEN = { borderColor: rgb(0.78, 0.83, 0.9), borderWidth: 0.6 };

export function mirrorPages(
  document: PDFDocument,
  indexes: readonly number[],
  direction: 'horizontally' | 'vertically',
): void {
  for (const page of pagesAt(document, indexes)) {
    const { box, R } = v2u(page);
    const reversesX = (direction === 'horizontally') === (R % 180 === 0);
    const mirror = about(boxCentre(box), reversesX ? scaling(-1, 1) : scaling(1, -1));
    moveContent(page, mirror);
    // The part that a crop hides changes sides as well.
    settleInheritance(page.node);
    for (const key of ['MediaBox', 'CropBox', ...PRINTERS_BOXES]) moveBox(page.node, key, mirror);
  }
}

function isCropped(page: PDFPage): boolean {
  settleInheritance(page.node);
  const crop = numbersAt(page.node, 'CropBox');
  return crop.length > 0 && crop.join() !== numbersAt(page.node, 'MediaBox').join();
}

/** The content keeps to the lower left corner. Answers by how much that of each page grew. */
export function resizePages(
  document: PDFDocument,
  indexes: readonly number[],
  [width, height]: PaperSize,
  scaleContent: boolean,
): number[] {
  return pagesAt(document, indexes).map((page) => {
    const { vw, vh, R, box, userUnit, toShown } = v2u(page);
    const clip = scaleContent || isCropped(page) ? box : undefined;
    const [across, up] = R % 180 === 0 ? [width, height] : [height, width];
    const paper = [box.minX, box.minY, box.minX + across / userUnit, box.minY + up / userUnit];
    setEntries(page.node, { MediaBox: paper, CropBox: paper });
    removeKeys(page.node, PRINTERS_BOXES);
    const scale = scaleContent ? Math.min(width / vw, height / vh) : 1;
    const placing = sequence(toShown, scaling(scale), translation(0, height - vh * scale), v2u(page).toUser);
    moveContent(page, placing, clip);
    return scale;
  });
}

/** In points. */
interface Margins {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** The margins count from the crop in force. */
export function cropPages(
  document: PDFDocument,
  indexes: readonly number[],
  { top, right, bottom, left }: Margins,
): void {
  for (const page of pagesAt(document, indexes)) {
    const { vw, vh, toUser } = v2u(page);
    if (left + right >= vw - LEAST_SIDE || top + bottom >= vh - LEAST_SIDE)
      throw new Error('The margins are larger than the page.');
    const kept = transformBox(toUser, { minX: left, minY: top, maxX: vw - right, maxY: vh - bottom });
    setEntries(page.node, { CropBox: boxNumbers(kept) });
  }
}

export function removeCrop(document: PDFDocument, indexes: readonly number[]): void {
  for (const page of pagesAt(document, indexes)) {
    const { x, y, width, height } = page.getMediaBox();
    page.setCropBox(x, y, width, height);
  }
}

/**
 * The tighter direction gets exactly `pad` points of margin, the other more. A page too small for it is left alone.
 * Answers the scale of each.
 */
export function shrinkIntoMargins(document: PDFDocument, indexes: readonly number[], pad: number): number[] {
  return pagesAt(document, indexes).map((page) => {
    const { vw, vh, box } = v2u(page);
    const scale = 1 - (2 * pad) / Math.min(vw, vh);
    if (scale <= 0) return 1;
    moveContent(page, about(boxCentre(box), scaling(scale)), box);
    return scale;
  });
}

export const drawMarginGuides = (document: PDFDocument, indexes: readonly number[], pad: number): Promise<void> =>
  drawAsShown(pagesAt(document, indexes), (page, size) => {
    const [width, height] = [size.width, size.height].map((side) => Math.max(LEAST_SIDE, side - 2 * pad));
    page.drawRectangle({ x: pad, y: pad, width, height, ...GUIDE_PEN });
  });
