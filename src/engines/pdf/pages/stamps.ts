/** Texts written onto many pages at once, upright on each page as shown. */
import { degrees, type PDFDocument, type PDFPage, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { rotation, transformPoint } from '#core/matrix';
import { hexRgb } from '../colour';
import { pagesAt } from './arrange';
import { drawAsShown, type TextStyle, type Typesetter } from './as-shown';

const NEAR_BLACK = rgb(0.1, 0.1, 0.1);
const NUMBER_INSET = 36;
const BATES_INSET = { across: 32, down: 28 };
/** Shares of the font size. */
const ASCENT = 0.8;
/**
 * Used to centre a watermark by its capitals instead of its full line height.
 */
const CAPITAL_HEIGHT = 0.7;

/** A standard font by its PDF name, and a size in points. */
interface Lettering {
  face: string;
  size: number;
}

/** `side` is "left" or "right"; anything else is the middle. */
function startOf(side: string, textWidth: number, pageWidth: number, inset: number): number {
  if (side === 'left') return inset;
  // On a page 612 wide with an inset of 36, a text 20 wide starts at 36, 296 or 556 for left,
  // middle and right.
  return side === 'right' ? pageWidth - inset - textWidth : (pageWidth - textWidth) / 2;
}

/** In one pass, so that a file name which holds "{n}" stays as it is. */
const fillIn = (template: string, values: Record<string, string | number>): string =>
  template.replace(/\{(n|N|date|file)\}/g, (token, name: string) => String(values[name] ?? token));

/** `position` is like "bottom-right". */
function stampCorner(
  pages: readonly PDFPage[],
  textOf: (position: number) => string,
  position: string,
  inset: typeof BATES_INSET,
  style: TextStyle,
  { widthOf, write }: Typesetter,
): Promise<void> {
  // The row comes first: "bottom-right" gives "bottom" and "right". Any row other than "top" is
  // written at the bottom.
  const [row, side] = position.split('-');
  return drawAsShown(pages, (page, { width, height }, at) => {
    const text = textOf(at);
    const x = startOf(side, widthOf(text, style), width, inset.across);
    // The inset is measured to the baseline in both rows, so letters at the top reach into it.
    return write(page, text, x, row === 'top' ? height - inset.down : inset.down, style);
  });
}

/**
 * Stamps every page. The number counts from `start`, while {N} stays the plain page count: with a
 * start of 5 and 10 pages, "{n}/{N}" runs from "5/10" to "14/10". No date or file is passed on, so
 * those tokens stay as typed.
 */
export async function numberPages(
  document: PDFDocument,
  { format, position, start, face, size }: Lettering & { format: string; position: string; start: number },
  typesetter: Typesetter,
): Promise<void> {
  const style = { font: await document.embedFont(face), size, color: NEAR_BLACK };
  const textOf = (index: number): string => fillIn(format, { n: index + start, N: document.getPageCount() });
  await stampCorner(
    document.getPages(),
    textOf,
    position,
    { across: NUMBER_INSET, down: NUMBER_INSET },
    style,
    typesetter,
  );
}

interface BatesOptions {
  prefix: string;
  suffix: string;
  digits: number;
  start: number;
  position: string;
  size: number;
  color: string;
}

export async function stampBates(
  document: PDFDocument,
  indexes: readonly number[],
  options: BatesOptions,
  typesetter: Typesetter,
): Promise<void> {
  const { prefix, suffix, digits, start, position, size, color } = options;
  const style = { font: await document.embedFont(StandardFonts.CourierBold), size, color: hexRgb(color) };
  // Counts the stamped pages in the order of `indexes`, whatever their page numbers. With prefix
  // "AB", start 7 and 4 digits, the third page gets "AB0009". A number with more digits than asked
  // for is kept whole.
  const textOf = (at: number): string => prefix + String(start + at).padStart(digits, '0') + suffix;
  await stampCorner(pagesAt(document, indexes), textOf, position, BATES_INSET, style, typesetter);
}

type Row = Record<'left' | 'center' | 'right', string>;

interface RunningTexts extends Lettering {
  header: Row;
  footer: Row;
  /** In points. */
  margin: number;
  date: string;
  file: string;
}

export async function stampHeaderAndFooter(
  document: PDFDocument,
  indexes: readonly number[],
  texts: RunningTexts,
  { widthOf, write }: Typesetter,
): Promise<void> {
  const { header, footer, margin, size, date, file } = texts;
  const style = { font: await document.embedFont(texts.face), size, color: NEAR_BLACK };
  // `at` is the place in `indexes`, so the page's own index has to be looked up there.
  await drawAsShown(pagesAt(document, indexes), async (page, { width, height }, at) => {
    const writeRow = async (row: Row, baseline: number): Promise<void> => {
      // The keys double as sides for startOf, where "center" falls through to the middle.
      for (const [side, template] of Object.entries(row)) {
        // Unlike Bates numbers, {n} here is the page's number in the document, even if only some
        // pages are stamped.
        const text = fillIn(template, { n: indexes[at] + 1, N: document.getPageCount(), date, file });
        if (text) await write(page, text, startOf(side, widthOf(text, style), width, margin), baseline, style);
      }
    };
    // The margin ends at the top of the letters, so the baseline lies lower by the ascent: height
    // 792, margin 36 and size 10 give 748. The footer's baseline sits on the margin itself.
    await writeRow(header, height - margin - ASCENT * size);
    await writeRow(footer, margin);
  });
}

interface Watermark extends Lettering {
  text: string;
  color: string;
  /** 0 to 1. */
  opacity: number;
  /** Degrees counter-clockwise. */
  angle: number;
}

export async function stampWatermark(
  document: PDFDocument,
  indexes: readonly number[],
  mark: Watermark,
  { widthOf, write }: Typesetter,
): Promise<void> {
  const { text, size, angle, opacity } = mark;
  const font = await document.embedFont(mark.face);
  const style = { font, size, color: hexRgb(mark.color), opacity, rotate: degrees(angle) };
  // The text turns about its starting point, so its middle is turned likewise and then taken off
  // the page's middle to find that start. A text 200 wide at size 100 has its middle at (100, 35);
  // turned by 90 degrees this is (-35, 100), so writing starts 35 right of and 100 below the
  // page's middle.
  const middle = transformPoint(rotation(angle), { x: widthOf(text, style) / 2, y: (CAPITAL_HEIGHT * size) / 2 });
  await drawAsShown(pagesAt(document, indexes), (page, { width, height }) =>
    write(page, text, width / 2 - middle.x, height / 2 - middle.y, style),
  );
}
