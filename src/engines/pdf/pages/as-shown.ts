import {
  concatTransformationMatrix,
  type PDFFont,
  type PDFPage,
  type PDFPageDrawTextOptions,
  popGraphicsState,
  pushGraphicsState,
  type RGB,
} from '@cantoo/pdf-lib';
import type { Point, Size } from '#core/geometry';
import { multiply } from '#core/matrix';
import { safeText } from '../encodable-text';
import { isolateContent } from '../page-content';
import { v2u } from '../page-frame';

/** Closes off the page's content in a list of streams that no other page shares. */
export function prepareContent(page: PDFPage): void {
  isolateContent(page);
  page.node.normalize();
}

/**
 * Whatever `draw` puts on the page is laid out on the page as shown, whatever its rotation, crop and unit:
 * in points from its lower left corner, y up.
 */
export async function drawAsShown(
  pages: readonly PDFPage[],
  draw: (page: PDFPage, size: Size, position: number) => unknown,
): Promise<void> {
  for (const [position, page] of pages.entries()) {
    const { vw, vh, toUser } = v2u(page);
    prepareContent(page);
    page.pushOperators(pushGraphicsState(), concatTransformationMatrix(...multiply(toUser, [1, 0, 0, -1, 0, vh])));
    await draw(page, { width: vw, height: vh }, position);
    page.pushOperators(popGraphicsState());
  }
}

export type TextStyle = Omit<PDFPageDrawTextOptions, 'color'> & { font: PDFFont; size: number; color?: RGB };

/** Sets one line, from where its baseline starts. */
export interface Typesetter {
  widthOf(text: string, style: TextStyle): number;
  write(page: PDFPage, text: string, x: number, y: number, style: TextStyle): unknown;
}

/** The writer measures with kerning but draws without it. */
export const widthOf = (text: string, { font, size }: TextStyle): number =>
  [...safeText(font, text)].reduce((sum, character) => sum + font.widthOfTextAtSize(character, size), 0);

/** Needs nothing but the writer, so characters that the font lacks become "?". */
export const plainTypesetter: Typesetter = {
  widthOf,
  write: (page, text, x, y, style) => page.drawText(safeText(style.font, text), { ...style, x, y }),
};

/** Writes a text smaller if it would be wider than `room`. */
export function writeFitting(
  { widthOf, write }: Typesetter,
  page: PDFPage,
  text: string,
  { x, y }: Point,
  room: number,
  style: TextStyle,
): unknown {
  const size = style.size * Math.min(1, Math.max(1, room) / widthOf(text, style));
  return write(page, text, x, y, { ...style, size });
}
