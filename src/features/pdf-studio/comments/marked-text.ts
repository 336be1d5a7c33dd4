import type { PDFPageProxy } from 'pdfjs-dist';
import type { Point, Rect } from '#core/geometry';
import { multiply, toMatrix } from '#core/matrix';

/** In points of the page as shown. */
export interface TextBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  /** Which way its text reads, unless it is level: a dimension often reads upwards. */
  reads?: 'up' | 'down';
}

/** The start and the end of the text's upper edge, and those of its lower one. */
export function cornersOf({ x0, y0, x1, y1, reads }: TextBox): [Point, Point, Point, Point] {
  const [left, right] = [x0, x1].map((x) => [y0, y1].map((y) => ({ x, y })));
  if (reads === 'up') return [left[1], left[0], right[1], right[0]];
  if (reads === 'down') return [right[0], right[1], left[0], left[1]];
  return [left[0], right[0], left[1], right[1]];
}

const SLANT_TOLERANCE = 0.01;
/** Shares of a line's height. */
const ASCENT = 0.8;
const LEAST_COVER = 0.4;
const LEAST_WIDTH = 1;

export const boxOfArea = ({ x, y, w, h }: Rect): TextBox => ({ x0: x, y0: y, x1: x + w, y1: y + h });

/** The runs of text that read level on screen and that an area touches, cut to its width. */
export async function textBoxesIn(page: PDFPageProxy, area: TextBox): Promise<TextBox[]> {
  const toShown = toMatrix(page.getViewport({ scale: 1 }).transform);
  const { items } = await page.getTextContent();
  return items.flatMap((item) => {
    if (!('str' in item) || item.str.trim() === '') return [];
    const [, b, c, d, left, baseline] = multiply(toShown, toMatrix(item.transform));
    if (Math.max(Math.abs(b), Math.abs(c)) > SLANT_TOLERANCE) return [];
    const height = Math.hypot(c, d);
    const y0 = baseline - ASCENT * height;
    const right = left + item.width * page.userUnit;
    const box = { x0: Math.max(left, area.x0), y0, x1: Math.min(right, area.x1), y1: y0 + height };
    const covered = Math.min(box.y1, area.y1) - Math.max(box.y0, area.y0);
    const isMeant = covered >= LEAST_COVER * Math.min(height, area.y1 - area.y0);
    return box.x1 - box.x0 > LEAST_WIDTH && isMeant ? box : [];
  });
}
