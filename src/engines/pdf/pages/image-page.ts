import type { PDFDocument, PDFImage } from '@cantoo/pdf-lib';
import { insertPage } from './arrange';
import { PAPER_SIZES } from './paper';

const A4_MARGIN = 20;

/** Appends an A4 page with the image fitted, or a page of one point to each of its pixels. */
export function appendImagePage(document: PDFDocument, image: PDFImage, onA4: boolean): void {
  const [pageWidth, pageHeight] = onA4 ? PAPER_SIZES.a4 : [image.width, image.height];
  const { width, height } = onA4 ? image.scaleToFit(pageWidth - 2 * A4_MARGIN, pageHeight - 2 * A4_MARGIN) : image;
  const page = insertPage(document, document.getPageCount(), [pageWidth, pageHeight]);
  page.drawImage(image, { x: (pageWidth - width) / 2, y: (pageHeight - height) / 2, width, height });
}
