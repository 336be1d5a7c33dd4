import { PDFDocument, type PDFFont, type PDFImage, type PDFPage, rgb, StandardFonts } from '@cantoo/pdf-lib';
import type { Point, Rect, Size } from '#core/geometry';
import { savePdf } from '../load-save';
import { foldText } from './fold-text';

/** Red, green and blue, from 0 to 1. */
export type ReportColor = readonly [number, number, number];

export const LETTER: Size = { width: 612, height: 792 };

export interface TextStyle {
  size: number;
  bold?: boolean;
  color?: ReportColor;
  /** Which part of the text stands at the given x; its left end unless given. */
  align?: 'left' | 'centre' | 'right';
  /** A wider text is cut, and ends in "..." to say so. */
  maxWidth?: number;
}

export interface BoxStyle {
  fill?: ReportColor;
  border?: ReportColor;
  borderWidth?: number;
  dash?: number[];
}

const BLACK: ReportColor = [0, 0, 0];
const CUT_MARK = '...';
const ALIGNMENT_SHARE = { left: 0, centre: 0.5, right: 1 };

/**
 * Writes a report in the standard fonts. Positions are PDF points from the bottom left corner of the page;
 * every text is folded on its way in, so none can fail to encode.
 */
export class ReportWriter {
  private current: PDFPage | undefined;

  private constructor(
    private readonly document: PDFDocument,
    private readonly regular: PDFFont,
    private readonly bold: PDFFont,
  ) {}

  static async create(title: string, author?: string): Promise<ReportWriter> {
    const document = await PDFDocument.create();
    document.setTitle(title);
    document.setCreator('Orvane Pro');
    if (author) document.setAuthor(author);
    const regular = await document.embedFont(StandardFonts.Helvetica);
    return new ReportWriter(document, regular, await document.embedFont(StandardFonts.HelveticaBold));
  }

  /** Drawing goes to the page added last. */
  addPage({ width, height }: Size = LETTER): void {
    this.current = this.document.addPage([width, height]);
  }

  get pageSize(): Size {
    return this.page.getSize();
  }

  /** Goes back to every page, for what needs the page count. */
  onEveryPage(draw: (pageNumber: number, pageCount: number) => void): void {
    const pages = this.document.getPages();
    for (const [index, page] of pages.entries()) {
      this.current = page;
      draw(index + 1, pages.length);
    }
  }

  widthOf(text: string, style: TextStyle): number {
    // Letter by letter: the font would take kerning off the width, but the text is drawn without.
    const font = this.fontOf(style);
    return [...foldText(text)].reduce((width, letter) => width + font.widthOfTextAtSize(letter, style.size), 0);
  }

  /** `y` is the baseline. */
  text(text: string, x: number, y: number, style: TextStyle): void {
    const shown = this.cut(foldText(text), style);
    const left = style.align ? x - this.widthOf(shown, style) * ALIGNMENT_SHARE[style.align] : x;
    const color = rgb(...(style.color ?? BLACK));
    this.page.drawText(shown, { x: left, y, size: style.size, font: this.fontOf(style), color });
  }

  /** Breaks a text into lines of at most `width`: between words, and inside one that is too long by itself. */
  wrap(text: string, width: number, style: TextStyle): string[] {
    const lines: string[] = [];
    let rest = foldText(text).trim();
    do {
      const fitting = Math.max(1, this.lettersWithin(rest, width, style));
      const blank = fitting < rest.length ? rest.lastIndexOf(' ', fitting) : -1;
      const end = blank > 0 ? blank : fitting;
      lines.push(rest.slice(0, end));
      rest = rest.slice(end).trimStart();
    } while (rest !== '');
    return lines;
  }

  box({ x, y, w, h }: Rect, { fill, border, borderWidth = 1, dash }: BoxStyle): void {
    this.page.drawRectangle({
      x,
      y,
      width: w,
      height: h,
      color: fill && rgb(...fill),
      ...(border && { borderColor: rgb(...border), borderWidth, borderDashArray: dash }),
    });
  }

  line(start: Point, end: Point, color: ReportColor, thickness = 1): void {
    this.page.drawLine({ start, end, thickness, color: rgb(...color) });
  }

  embedJpeg(bytes: Uint8Array): Promise<PDFImage> {
    return this.document.embedJpg(bytes);
  }

  image(image: PDFImage, { x, y, w, h }: Rect): void {
    this.page.drawImage(image, { x, y, width: w, height: h });
  }

  save(): Promise<Uint8Array> {
    return savePdf(this.document);
  }

  private get page(): PDFPage {
    if (!this.current) throw new Error('The report has no page to draw on.');
    return this.current;
  }

  private fontOf({ bold }: TextStyle): PDFFont {
    return bold ? this.bold : this.regular;
  }

  private lettersWithin(folded: string, width: number, style: TextStyle): number {
    let used = 0;
    for (let count = 0; count < folded.length; count++) {
      used += this.fontOf(style).widthOfTextAtSize(folded[count], style.size);
      if (used > width) return count;
    }
    return folded.length;
  }

  private cut(folded: string, style: TextStyle): string {
    const { maxWidth } = style;
    if (maxWidth === undefined || this.lettersWithin(folded, maxWidth, style) === folded.length) return folded;
    return folded.slice(0, this.lettersWithin(folded, maxWidth - this.widthOf(CUT_MARK, style), style)) + CUT_MARK;
  }
}
