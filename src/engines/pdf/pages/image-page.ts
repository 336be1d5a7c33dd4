import type { PDFDocument, PDFImage } from '@cantoo/pdf-lib';
import type { Size } from '#core/geometry';
import { insertPage } from './arrange';
import { PAPER_SIZES } from './paper';

const A4_MARGIN = 20;

/** Appends an A4 page with the image fitted, or a page of its own size in points. */
export function appendImagePage(document: PDFDocument, image: PDFImage, ownSize: Size | null): void {
  const [pageWidth, pageHeight] = ownSize ? [ownSize.width, ownSize.height] : PAPER_SIZES.a4;
  const fitted = () => image.scaleToFit(pageWidth - 2 * A4_MARGIN, pageHeight - 2 * A4_MARGIN);
  const { width, height } = ownSize ?? fitted();
  const page = insertPage(document, document.getPageCount(), [pageWidth, pageHeight]);
  page.drawImage(image, { x: (pageWidth - width) / 2, y: (pageHeight - height) / 2, width, height });
}
