/*
 * Lays colour tints and rectangular frames over chosen pages. Both functions turn the indexes into
 * pages and give `drawAsShown` a callback with the page and its size, from which the callback
 * works out its rectangles. A frame style adds to one outer rectangle, which comes first in each
 * case.
 */
import { BlendMode, type PDFDocument, rgb } from '@cantoo/pdf-lib';
import { hexRgb } from '../colour';
import { pagesAt } from './arrange';
import { drawAsShown } from './as-shown';

const LEAST_FRAME_SIDE = 20;
const CUT_LINE_DASH = [6, 4];
const DOUBLE_LINE_GAP = 3.5;
const ENGINEERING_GAP = 3;
const TITLE_BOX = { width: 177, height: 42, borderWidth: 1, color: rgb(0.96, 0.98, 1) };

/** The tint multiplies, so the paper takes the colour and the ink stays as dark as it was. */
export const tintPages = (
  document: PDFDocument,
  indexes: readonly number[],
  color: string,
  opacity: number,
): Promise<void> =>
  drawAsShown(pagesAt(document, indexes), (page, size) =>
    page.drawRectangle({ x: 0, y: 0, ...size, color: hexRgb(color), opacity, blendMode: BlendMode.Multiply }),
  );

interface Border {
  /** "single", "double", "engineering" or "dashed". */
  style: string;
  /** From the edge of the page, in points. */
  margin: number;
  lineWidth: number;
  color: string;
}

export const drawBorders = (
  document: PDFDocument,
  indexes: readonly number[],
  { style, margin, lineWidth, color }: Border,
): Promise<void> =>
  drawAsShown(pagesAt(document, indexes), (page, size) => {
    // A wide margin cannot turn the frame inside out: on a side of 110, a margin of 50 leaves 10,
    // which is raised to 20.
    const [width, height] = [size.width, size.height].map((side) => Math.max(LEAST_FRAME_SIDE, side - 2 * margin));
    const borderColor = hexRgb(color);
    const frame = (inset: number, borderWidth: number, borderDashArray?: number[]): void => {
      const corner = { x: margin + inset, y: margin + inset };
      page.drawRectangle({
        ...corner,
        width: width - 2 * inset,
        height: height - 2 * inset,
        borderColor,
        borderWidth,
        borderDashArray,
      });
    };
    frame(0, lineWidth, style === 'dashed' ? CUT_LINE_DASH : undefined);
    // The inner line is thinner but never below 0.6: a width of 2 gives 1.2, and 0.5 gives 0.6.
    if (style === 'double') frame(DOUBLE_LINE_GAP, Math.max(0.6, 0.6 * lineWidth));
    if (style !== 'engineering') return;
    frame(ENGINEERING_GAP, 0.7);
    // Puts the box's right edge on the inner frame's right side.
    const x = margin + width - ENGINEERING_GAP - TITLE_BOX.width;
    page.drawRectangle({ ...TITLE_BOX, x, y: margin + ENGINEERING_GAP, borderColor });
  });
