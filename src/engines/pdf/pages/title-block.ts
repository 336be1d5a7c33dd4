/*
 * Draws a drawing sheet's frame and title block onto chosen pages. For each page the block is
 * placed first, then its background and lines are drawn, and its texts last, since later drawing
 * covers earlier. Positions inside the block are counted from its lower left corner and shifted
 * onto the page only when drawn. Heights are fixed, while the columns are shares of a width that
 * shrinks on narrow pages.
 */
import { type PDFDocument, type PDFFont, type PDFPage, type RGB, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { hexRgb, readableOn } from '../colour';
import { pagesAt } from './arrange';
import { drawAsShown, type Typesetter, writeFitting } from './as-shown';

interface TitleBlock {
  company: string;
  title: string;
  dwgNo: string;
  rev: string;
  scale: string;
  tol: string;
  author: string;
  date: string;
  /** Of the document's bytes, in hexadecimal. */
  fingerprint: string;
  color: string;
}

/**
 * Shared by the frame and the block, which is why their lower right corners meet.
 */
const SHEET_MARGIN = 18;
const FULL_WIDTH = 290;
const HEIGHT = 96;
/** Heights above the block's lower edge. */
const ROWS = { middle: 26, title: 52, band: 76 };
/** Shares of the block's width. */
const COLUMNS = { scale: 0.58, revision: 0.82 };
const CELL_PADDING = 3;
const FINGERPRINT_DIGITS = 8;

const ACCENT = hexRgb('#185abd');
const PAPER = rgb(0.99, 0.99, 1);
const WHITE = rgb(1, 1, 1);
const CAPTION_GREY = rgb(0.4, 0.45, 0.52);
const SIGNATURE_GREY = rgb(0.35, 0.4, 0.48);
const REVISION_RED = rgb(0.85, 0.15, 0.2);

/** A block on its page. */
interface Placed {
  page: PDFPage;
  left: number;
  width: number;
  ink: RGB;
}

type Fonts = Record<'bold' | 'regular' | 'mono', PDFFont>;

/**
 * The order matters: the paper fill would hide the band and the lines if it came after them.
 */
function drawGrid({ page, left, width, ink }: Placed): void {
  const at = (x: number, y: number) => ({ x: left + x, y: SHEET_MARGIN + y });
  page.drawRectangle({ ...at(0, 0), width, height: HEIGHT, color: PAPER, borderColor: ink, borderWidth: 1.4 });
  page.drawRectangle({ ...at(0, ROWS.band), width, height: HEIGHT - ROWS.band, color: ACCENT });
  // The scale column's line runs through both lower rows, but the revision column exists in the
  // middle row only. cellEnd has to agree with these lines.
  const dividers = [
    [at(0, ROWS.title), at(width, ROWS.title)],
    [at(0, ROWS.middle), at(width, ROWS.middle)],
    [at(COLUMNS.scale * width, 0), at(COLUMNS.scale * width, ROWS.title)],
    [at(COLUMNS.revision * width, ROWS.middle), at(COLUMNS.revision * width, ROWS.title)],
  ];
  for (const [start, end] of dividers) page.drawLine({ start, end, thickness: 0.8, color: ink });
}

/** Where the cell that holds a point ends, in shares of the block's width. */
function cellEnd(across: number, y: number): number {
  // In a block 290 wide, the drawing number at height 31 ends at share 0.58, the scale beside it
  // at 0.82. A title at height 56 has no column to its right and may use the full width.
  if (y < ROWS.title && across < COLUMNS.scale) return COLUMNS.scale;
  return y > ROWS.middle && y < ROWS.title && across < COLUMNS.revision ? COLUMNS.revision : 1;
}

function fillCells(
  { page, left, width, ink }: Placed,
  { bold, regular, mono }: Fonts,
  block: TitleBlock,
  sheet: string,
  typesetter: Typesetter,
): Promise<unknown> {
  const lettering = readableOn(PAPER, ink);
  // Collects what each write returns, so that the caller can wait for all of them and learns of a
  // failure.
  const written: unknown[] = [];
  const write = (text: string, x: number, y: number, size: number, font: PDFFont, color = lettering): void => {
    // `x` is in points but cellEnd works in shares. For the drawing number at x 6 in a width of
    // 290, this leaves 168.2 - 6 - 3 = 159.2 points.
    const room = cellEnd(x / width, y) * width - x - CELL_PADDING;
    const at = { x: left + x, y: SHEET_MARGIN + y };
    written.push(writeFitting(typesetter, page, text, at, room, { size, font, color }));
  };
  const caption = (text: string, x: number, y: number): void => write(text, x, y, 6.5, bold, CAPTION_GREY);
  // Text starts 5 points right of the column's line, at 173.2 in a full-width block.
  const second = COLUMNS.scale * width + 5;
  const third = COLUMNS.revision * width + 5;

  write(block.company, 8, 82, 9.5, bold, WHITE);
  caption('TITLE:', 6, 67);
  write(block.title, 6, 56, 9.5, bold);
  caption('DWG NO:', 6, 44);
  write(block.dwgNo, 6, 31, 9, mono);
  caption('SCALE:', second, 44);
  write(block.scale, second, 31, 8.5, regular);
  caption('REV:', third, 44);
  write(block.rev, third + 3, 31, 10, bold, REVISION_RED);
  write(`TOL: ${block.tol}`, 6, 15, 7.5, regular);
  write(`ENGR: ${block.author} · ${block.date}`, 6, 5, 7, regular, SIGNATURE_GREY);
  write(`SHA:${block.fingerprint.slice(0, FINGERPRINT_DIGITS)}`, second, 15, 7.5, mono, ACCENT);
  write(sheet, second, 5, 7.5, bold);
  return Promise.all(written);
}

/** Draws a sheet frame with the block in its lower right corner. The stamped pages count as sheets from 1. */
export async function stampTitleBlock(
  document: PDFDocument,
  indexes: readonly number[],
  block: TitleBlock,
  typesetter: Typesetter,
): Promise<void> {
  // Embedded once, before the pages are visited, so that all blocks share the same fonts.
  const fonts = {
    bold: await document.embedFont(StandardFonts.HelveticaBold),
    regular: await document.embedFont(StandardFonts.Helvetica),
    mono: await document.embedFont(StandardFonts.CourierBold),
  };
  const ink = hexRgb(block.color);
  await drawAsShown(pagesAt(document, indexes), (page, size, position) => {
    const frame = {
      x: SHEET_MARGIN,
      y: SHEET_MARGIN,
      width: size.width - 2 * SHEET_MARGIN,
      height: size.height - 2 * SHEET_MARGIN,
    };
    page.drawRectangle({ ...frame, borderColor: ink, borderWidth: 1.2 });
    // A page 612 wide gets the full 290, starting at 304. One 300 wide has a frame of 264, which
    // the block then fills from 18.
    const width = Math.min(FULL_WIDTH, frame.width);
    const placed = { page, left: size.width - SHEET_MARGIN - width, width, ink };
    drawGrid(placed);
    return fillCells(placed, fonts, block, `SHEET ${position + 1} OF ${indexes.length}`, typesetter);
  });
}
