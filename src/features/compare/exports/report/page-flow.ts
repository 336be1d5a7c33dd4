import type { Size } from '#core/geometry';
import type { ReportColor, ReportWriter, TextStyle } from '#engines/pdf/report/report-writer';
import { parseHexColor } from '#engines/raster';

export function reportColor(hex: string): ReportColor {
  const [red, green, blue] = parseHexColor(hex);
  return [red / 255, green / 255, blue / 255];
}

/** The colours of the printed page; they do not follow the interface's theme. */
export const PRINT = {
  ink: reportColor('#172033'),
  muted: reportColor('#5b687d'),
  rule: reportColor('#d5dce6'),
  wash: reportColor('#f3f6fa'),
  white: reportColor('#ffffff'),
  warning: reportColor('#b42318'),
  clear: reportColor('#067647'),
};

export const MARGIN = 36;
/** Nothing but the footer stands below this height. */
export const FOOTER_TOP = 44;
export const BODY: TextStyle = { size: 8.5, color: PRINT.ink };
export const CAPTION: TextStyle = { size: 7, bold: true, color: PRINT.muted };

const HEADING: TextStyle = { size: 14, bold: true, color: PRINT.ink };
const LINE_HEIGHT = 11;
const ROW_PADDING = 5;
const CELL_GAP = 8;
/** A longer cell is cut, so that a row always fits on a page. */
const MOST_CELL_LINES = 12;
/** In points. What was measured to fill the page exactly may miss it by a rounding error. */
const ROUNDING = 0.01;

export interface Column {
  heading: string;
  /** In points; the one column without a width takes what is left. */
  width?: number;
}

export type Cell = string | { text: string; color: ReportColor };

interface WrappedCell {
  lines: string[];
  style: TextStyle;
}

const heightOf = (row: readonly WrappedCell[]): number =>
  Math.max(...row.map(({ lines }) => lines.length)) * LINE_HEIGHT + ROW_PADDING;

/** Lays blocks down a page, from the top, and goes on to further pages as they fill. */
export class PageFlow {
  /** The top of the next block. */
  y = 0;
  private title = '';

  constructor(readonly writer: ReportWriter) {}

  get width(): number {
    return this.writer.pageSize.width - 2 * MARGIN;
  }

  begin(title: string, size: Size, heading = title): void {
    this.title = title;
    this.writer.addPage(size);
    this.y = size.height - MARGIN - HEADING.size;
    this.writer.text(heading, MARGIN, this.y, { ...HEADING, maxWidth: this.width });
    this.y -= 8;
  }

  /** A paragraph with a coloured bar beside it. */
  notice(text: string, color: ReportColor): void {
    const style = { ...BODY, size: 9.5, bold: true, color };
    const lines = this.writer.wrap(text, this.width - 24, style);
    const h = lines.length * 13 + 14;
    this.writer.box({ x: MARGIN, y: this.y - h, w: this.width, h }, { fill: PRINT.wash });
    this.writer.box({ x: MARGIN, y: this.y - h, w: 3, h }, { fill: color });
    for (const [index, line] of lines.entries()) this.writer.text(line, MARGIN + 12, this.y - 17 - index * 13, style);
    this.y -= h + 8;
  }

  /** Of a table with headings that stays on one page. */
  heightOfTable(columns: readonly Column[], rows: readonly (readonly Cell[])[]): number {
    const widths = this.widthsOf(columns);
    const heights = rows.map((row) => heightOf(row.map((cell, index) => this.wrapCell(cell, widths[index]))));
    return heights.reduce((sum, height) => sum + height, LINE_HEIGHT + ROW_PADDING);
  }

  /** Column headings, where there are any, are repeated on every page that the table reaches. */
  table(columns: readonly Column[], rows: readonly (readonly Cell[])[]): void {
    const widths = this.widthsOf(columns);
    let headingsDue = true;
    for (const row of rows) {
      const cells = row.map((cell, index) => this.wrapCell(cell, widths[index]));
      if (this.y - heightOf(cells) - (headingsDue ? LINE_HEIGHT + ROW_PADDING : 0) < FOOTER_TOP - ROUNDING) {
        this.begin(this.title, this.writer.pageSize, `${this.title} (continued)`);
        headingsDue = true;
      }
      if (headingsDue && columns.some(({ heading }) => heading)) {
        this.row(
          columns.map(({ heading }) => ({ lines: [heading.toUpperCase()], style: CAPTION })),
          widths,
        );
      }
      headingsDue = false;
      this.row(cells, widths);
    }
  }

  private widthsOf(columns: readonly Column[]): number[] {
    const spare = columns.reduce((left, column) => left - (column.width ?? 0), this.width);
    return columns.map((column) => column.width ?? spare);
  }

  private wrapCell(cell: Cell, width: number): WrappedCell {
    const style = typeof cell === 'string' ? BODY : { ...BODY, bold: true, color: cell.color };
    const lines = this.writer.wrap(typeof cell === 'string' ? cell : cell.text, width - CELL_GAP, style);
    return { lines: lines.length > MOST_CELL_LINES ? [...lines.slice(0, MOST_CELL_LINES - 1), '...'] : lines, style };
  }

  private row(cells: readonly WrappedCell[], widths: readonly number[]): void {
    let x = MARGIN;
    for (const [column, { lines, style }] of cells.entries()) {
      for (const [index, line] of lines.entries()) this.writer.text(line, x, this.y - (index + 1) * LINE_HEIGHT, style);
      x += widths[column];
    }
    this.y -= heightOf(cells);
    this.writer.line({ x: MARGIN, y: this.y }, { x, y: this.y }, PRINT.rule, 0.5);
  }
}
