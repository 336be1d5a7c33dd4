import * as pdf from '@cantoo/pdf-lib';
import type { Point, Rect } from '#core/geometry';
import { type Matrix, multiply, rotation, scaling, sequence, translation } from '#core/matrix';
import { hexRgb } from '#engines/pdf/colour';
import { coveredMark } from '#engines/pdf/covered-text';
import { v2u } from '#engines/pdf/page-frame';
import { embedUnseenFont, UNSEEN_FONT } from '#engines/pdf/unseen-font';

export interface Ink {
  readonly color: string | undefined;
  readonly opacity?: number;
}

/** Where the baseline of a line starts. */
export interface Baseline extends Point {
  readonly size: number;
  readonly angle?: number;
  readonly stretch?: number;
}

/** The page as shown has y down, and letters have it up. */
const matrixOf = ({ x, y, angle = 0, stretch = 1 }: Baseline): Matrix =>
  sequence(scaling(stretch, -1), rotation(angle), translation(x, y));

export interface Pen extends Ink {
  readonly width: number;
  readonly dash?: number[];
}

/** Draws onto a page of the writer in points of the page as shown, whatever its rotation, crop and unit. */
export class Sheet {
  readonly bounds: Rect;
  private readonly toUser: Matrix;
  private readonly opacityStates = new Map<number, pdf.PDFName>();
  private readonly fontNames = new Map<pdf.PDFFont, pdf.PDFName>();

  constructor(readonly page: pdf.PDFPage) {
    const { vw, vh, toUser } = v2u(page);
    this.bounds = { x: 0, y: 0, w: vw, h: vh };
    this.toUser = toUser;
  }

  /** One path for all the lines, so that half-transparent ink does not bead where segments meet. */
  strokeLines(lines: readonly (readonly Point[])[], pen: Pen): void {
    const path = lines.flatMap((line) => line.map(({ x, y }, i) => (i === 0 ? pdf.moveTo(x, y) : pdf.lineTo(x, y))));
    const rounding = [pdf.setLineCap(pdf.LineCapStyle.Round), pdf.setLineJoin(pdf.LineJoinStyle.Round)];
    this.draw(pen, [...penOperators(pen), ...rounding, ...path, pdf.stroke()]);
  }

  strokeRect({ x, y, w, h }: Rect, pen: Pen): void {
    const caps = pdf.setLineCap(pdf.LineCapStyle.Round);
    this.draw(pen, [...penOperators(pen), caps, pdf.rectangle(x, y, w, h), pdf.stroke()]);
  }

  fillRect({ x, y, w, h }: Rect, ink: Ink): void {
    this.draw(ink, [pdf.rectangle(x, y, w, h), pdf.fill()]);
  }

  /**
   * Other programs move the edges of a rectangle to whole pixels, and so over what is close beside it. With a fifth corner,
   * in the middle of its top, it stays where it is.
   */
  fillExactly({ x, y, w, h }: Rect, ink: Ink): void {
    const corners = [pdf.lineTo(x + w / 2, y), pdf.lineTo(x + w, y), pdf.lineTo(x + w, y + h), pdf.lineTo(x, y + h)];
    this.draw(ink, [pdf.moveTo(x, y), ...corners, pdf.closePath(), pdf.fill()]);
  }

  text(line: string, at: Baseline, font: pdf.PDFFont, ink: Ink): void {
    const name = this.fontNames.get(font) ?? this.page.node.newFontDictionary(font.name, font.ref);
    this.fontNames.set(font, name);
    this.draw(ink, [
      pdf.beginText(),
      pdf.setFontAndSize(name, at.size),
      pdf.setTextMatrix(...matrixOf(at)),
      pdf.showText(font.encodeText(line)),
      pdf.endText(),
    ]);
  }

  /** Over a picture of the line, which it makes as searchable as real text. */
  unseenText(line: string, at: Baseline, widthOf: (letter: string) => number): void {
    if (!line.trim()) return;
    const { font, codes } = embedUnseenFont(this.page.doc.context, line, widthOf);
    this.draw({ color: undefined }, [
      pdf.beginText(),
      pdf.setFontAndSize(this.page.node.newFontDictionary(UNSEEN_FONT, font), at.size),
      pdf.setTextMatrix(...matrixOf(at)),
      pdf.showText(codes),
      pdf.endText(),
    ]);
  }

  image(image: pdf.PDFRef, { x, y, w, h }: Rect, opacity?: number): void {
    const name = this.page.node.newXObject('Image', image);
    const placing = pdf.concatTransformationMatrix(w, 0, 0, -h, x, y + h);
    this.draw({ color: undefined, opacity }, [placing, pdf.drawObject(name)]);
  }

  /** Says of a text that is already in the page that it is covered from now on. */
  markCovered(area: Matrix): void {
    const name = pdf.PDFName.of(coveredMark(multiply(this.toUser, area)));
    this.page.pushOperators(
      pdf.PDFOperator.of(pdf.PDFOperatorNames.BeginMarkedContent, [name]),
      pdf.PDFOperator.of(pdf.PDFOperatorNames.EndMarkedContent),
    );
  }

  private draw({ color, opacity = 1 }: Ink, operators: pdf.PDFOperator[]): void {
    this.page.pushOperators(pdf.pushGraphicsState(), pdf.concatTransformationMatrix(...this.toUser));
    if (opacity < 1) this.page.pushOperators(pdf.setGraphicsState(this.opacityState(opacity)));
    this.page.pushOperators(pdf.setFillingColor(hexRgb(color)));
    for (const operator of operators) this.page.pushOperators(operator);
    this.page.pushOperators(pdf.popGraphicsState());
  }

  private opacityState(opacity: number): pdf.PDFName {
    const { doc, node } = this.page;
    const name =
      this.opacityStates.get(opacity) ??
      node.newExtGState('GS', doc.context.obj({ Type: 'ExtGState', ca: opacity, CA: opacity }));
    this.opacityStates.set(opacity, name);
    return name;
  }
}

const penOperators = ({ color, width, dash = [] }: Pen): pdf.PDFOperator[] => [
  pdf.setStrokingColor(hexRgb(color)),
  pdf.setLineWidth(width),
  pdf.setDashPattern(dash, 0),
];
