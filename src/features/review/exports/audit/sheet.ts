/** The paper of the audit report: US Letter, in points from the bottom left corner. */
import type { ReportColor, ReportWriter, TextStyle } from '#engines/pdf/report/report-writer';
import type { Verdict } from '../disposition';

export const LEFT = 32;
export const CONTENT_WIDTH = 548;
/** No row stands lower: the sign-off block has the foot of the last page. */
export const LOWEST_ROW = 165;

const PAGE_WIDTH = 612;
const FIRST_LINE = 708;

export const INK = {
  white: [1, 1, 1],
  text: [0.2, 0.22, 0.25],
  heading: [0.08, 0.18, 0.28],
  banner: [0.05, 0.13, 0.22],
  bannerRule: [0.9, 0.22, 0.22],
  red: [0.8, 0.1, 0.1],
  green: [0.05, 0.5, 0.2],
  added: [0, 0.55, 0.2],
  approved: [0, 0.5, 0.15],
  unapproved: [0.8, 0.25, 0],
  identical: [0.1, 0.45, 0.2],
  alerts: [0.75, 0.15, 0.1],
  summaryFill: [0.95, 0.97, 0.99],
  summaryBorder: [0.78, 0.84, 0.9],
  stripe: [0.96, 0.98, 0.99],
  frame: [0.78, 0.82, 0.86],
  signOffFill: [0.97, 0.98, 1],
  signOffBorder: [0.12, 0.24, 0.38],
  signature: [0.3, 0.35, 0.4],
  caption: [0.4, 0.45, 0.5],
  footerRule: [0.8, 0.82, 0.85],
  pageNumber: [0.2, 0.25, 0.3],
} as const satisfies Record<string, ReportColor>;

export const OUTCOME_INK: Record<Verdict['outcome'], ReportColor> = {
  'REJECTED (REVISE)': INK.red,
  'PENDING REVIEW': INK.unapproved,
  'APPROVED FOR FAB': INK.green,
};

export const plain = (size: number, color: ReportColor = INK.text): TextStyle => ({ size, color });

export const bold = (size: number, color: ReportColor = INK.heading): TextStyle => ({ size, color, bold: true });

/** At most `most` characters; a text that was longer ends in "...". */
export const shortened = (text: string, most: number): string =>
  text.length > most ? `${text.slice(0, most)}...` : text;

export class AuditSheet {
  /** The baseline of the next line. */
  y = FIRST_LINE;

  constructor(
    readonly writer: ReportWriter,
    private readonly version: string,
  ) {}

  newPage(subtitle: string): void {
    this.writer.addPage();
    this.writer.box({ x: 0, y: 734, w: PAGE_WIDTH, h: 58 }, { fill: INK.banner });
    this.writer.box({ x: 0, y: 731, w: PAGE_WIDTH, h: 3 }, { fill: INK.bannerRule });
    this.writer.text(`ORVANE PRO ${this.version} - ${subtitle}`, LEFT, 758, bold(12.5, INK.white));
    this.y = FIRST_LINE;
  }

  /** Writes a line and moves down. */
  line(text: string, style: TextStyle, advance: number, x = LEFT): void {
    this.writer.text(text, x, this.y, { maxWidth: LEFT + CONTENT_WIDTH - x, ...style });
    this.y -= advance;
  }

  paragraph(text: string, style: TextStyle, advance: number): void {
    for (const line of this.writer.wrap(text, CONTENT_WIDTH, style)) this.line(line, style, advance);
  }

  /** Fills the content's width, from `below` points under the baseline upwards. */
  band(below: number, height: number, fill: ReportColor): void {
    this.writer.box({ x: LEFT, y: this.y - below, w: CONTENT_WIDTH, h: height }, { fill });
  }

  numberPages(): void {
    this.writer.onEveryPage((page, count) => {
      const right = LEFT + CONTENT_WIDTH;
      this.writer.line({ x: LEFT, y: 32 }, { x: right, y: 32 }, INK.footerRule, 0.6);
      this.writer.text(`Page ${page} of ${count}`, 520, 18, bold(8, INK.pageNumber));
    });
  }
}
