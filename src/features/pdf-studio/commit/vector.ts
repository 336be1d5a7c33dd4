/*
 * Turns markup records into content of a PDF page. For each page, vector prepares the sheet, marks
 * the areas of replaced text runs as covered and then hands the records one at a time to write,
 * which picks a writer by record type. The writers use the sheet's own text, line, fill and image
 * operations where these suffice, and drawSprite for the rest. The caller supplies the Embedder,
 * so fonts and pictures can be shared between pages, while each call makes its own Sheet.
 */
import type { PDFDocument, PDFFont, PDFPage, PDFRef } from '@cantoo/pdf-lib';
import { transformPoint } from '#core/matrix';
import { canEncodeAll } from '#engines/pdf/encodable-text';
import { isolateContent } from '#engines/pdf/page-content';
import { areaOfRun } from '#engines/pdf/text-runs';
import { DEFAULT_FAMILY } from '#platform/fonts/catalog';
import { textWidth } from '#platform/fonts/metrics';
import {
  arrowHead,
  centreOf,
  dashPattern,
  endOf,
  fontOf,
  fontSizeOf,
  lineHeightOf,
  pointsOf,
  startOf,
  stretchOf,
  strokeOf,
  turnOfText,
} from '../annotations/geometry';
import type { MeasureScale } from '../annotations/labels';
import { type Ann, type AnnOf, BASE, DEFAULT_LINE_HEIGHT, type ImageAnn, type TextAnn } from '../annotations/types';
import { isStandardFamily, standardFace } from '../fonts/standard-faces';
import { livePainterOf } from '../paint/pictures';
import { HIGHLIGHT_OPACITY, SHAPE_FILL_OPACITY, whiteoutColour } from '../paint/shapes';
import { placeLines, STAMP_BORDER, stampFontSize } from '../paint/text';
import { replacedBy } from '../text/page/placed-text';
import { embedPicture } from './pictures';
import { type Baseline, type Pen, Sheet } from './sheet';
import { drawSprite } from './sprites';

/** Pixels per point of formulas and tolerance frames, whose strokes are finer than a markup's. */
const LIVE_PICTURE_DENSITY = 6;

/** Embeds each face and each picture once, however many pages use it. */
export class Embedder {
  /**
   * Promises are kept rather than results, so requests that overlap share one embedding.
   */
  private readonly fonts = new Map<string, Promise<PDFFont>>();
  private readonly pictures = new Map<string, Promise<PDFRef>>();

  constructor(private readonly document: PDFDocument) {}

  font(face: string): Promise<PDFFont> {
    const font = this.fonts.get(face) ?? this.document.embedFont(face);
    this.fonts.set(face, font);
    return font;
  }

  picture(dataUrl: string): Promise<PDFRef> {
    const picture = this.pictures.get(dataUrl) ?? embedPicture(this.document, dataUrl);
    this.pictures.set(dataUrl, picture);
    return picture;
  }
}

interface Output {
  readonly sheet: Sheet;
  readonly embedder: Embedder;
  readonly scale: MeasureScale;
}

const penOf = (ann: Ann): Pen => ({ color: ann.color, opacity: ann.op, width: strokeOf(ann), dash: dashPattern(ann) });

/**
 * These are the conditions the line-by-line branch of writeText relies on: it draws no decoration
 * or box, starts each line at the left edge and uses the default line height. A missing alignment
 * counts as left.
 */
const hasPlainLayout = (text: TextAnn): boolean =>
  !text.underline &&
  !text.strike &&
  !text.bgBox &&
  lineHeightOf(text) === DEFAULT_LINE_HEIGHT &&
  (text.align ?? 'left') === 'left';

async function writeText(text: TextAnn, { sheet, embedder, scale }: Output): Promise<void> {
  const font = await embedder.font(standardFace(text.fam, text));
  const size = fontSizeOf(text);
  const { angle } = text;
  // Takes a point of the unturned layout and moves it with the text's turn, so that all lines turn
  // together as a block instead of each about its own start.
  const baselineAt = (x: number, y: number): Baseline => ({
    ...transformPoint(turnOfText(text), { x, y }),
    size,
    angle,
    stretch: stretchOf(text),
  });
  if (!isStandardFamily(text.fam) || !hasPlainLayout(text) || !canEncodeAll(font, text.text)) {
    await drawSprite(sheet, text, scale);
    // Widths are given as shares of the font size: a letter 6 wide at size 12 counts as 0.5.
    const widthOf = (letter: string): number => textWidth(fontOf(text), letter) / size;
    for (const { line, x, baseline } of placeLines(text)) {
      sheet.unseenText(line, baselineAt(x, baseline), widthOf);
    }
    return;
  }
  // Blank lines are skipped only when drawing and still count in the index, so in "a", blank, "b"
  // the last line sits two line heights below the first.
  for (const [i, line] of text.text.split(/\r?\n/).entries()) {
    const at = baselineAt(text.x, text.y + size * (BASE + i * DEFAULT_LINE_HEIGHT));
    const ink = { color: text.color, opacity: text.op };
    // The split leaves a lone carriage return inside its line, where it is written as a space.
    if (line) sheet.text(line.replaceAll('\r', ' '), at, font, ink);
  }
}

async function writeStamp(stamp: AnnOf<'stamp'>, { sheet, embedder, scale }: Output): Promise<void> {
  const font = await embedder.font(standardFace(DEFAULT_FAMILY, { bold: true }));
  const label = stamp.text.replace(/[\r\n]/g, ' ');
  // The label is tested after its line breaks have become spaces, so a break alone does not force
  // a sprite. An empty family counts as the default one.
  if ((stamp.fam || DEFAULT_FAMILY) !== DEFAULT_FAMILY || !canEncodeAll(font, label)) {
    return drawSprite(sheet, stamp, scale);
  }
  const size = stampFontSize(stamp);
  const { x, y } = centreOf(stamp);
  const ink = { color: stamp.color };
  sheet.strokeRect(stamp, { ...ink, width: STAMP_BORDER });
  // Centres the label by its measured width and sets the baseline 0.35 of the size below the
  // middle. With centre 100, 50, size 20 and width 60 it starts at 70, 57.
  sheet.text(label, { x: x - font.widthOfTextAtSize(label, size) / 2, y: y + 0.35 * size, size }, font, ink);
}

function writeRect(rect: AnnOf<'rect'>, sheet: Sheet): void {
  // The record's own opacity scales the fill's: 0.5 halves it, a missing one leaves it unchanged,
  // and 0 stays 0.
  const opacity = SHAPE_FILL_OPACITY * (rect.op ?? 1);
  // The fill goes first so that the outline lies over it. Without a background colour it takes the
  // outline's.
  if (rect.fill) sheet.fillRect(rect, { color: rect.bgColor || rect.color, opacity });
  sheet.strokeRect(rect, penOf(rect));
}

function writeLine(line: AnnOf<'line' | 'arrow'>, sheet: Sheet): void {
  sheet.strokeLines([[startOf(line), endOf(line)]], penOf(line));
  if (line.t !== 'arrow') return;
  const [left, right] = arrowHead(line);
  // The head is one path through the tip, and its dash is emptied so that it stays solid on a
  // dashed arrow.
  sheet.strokeLines([[left, endOf(line), right]], { ...penOf(line), dash: [] });
}

async function writeStroke(stroke: AnnOf<'draw'>, { sheet, scale }: Output): Promise<void> {
  if (dashPattern(stroke).length > 0) return drawSprite(sheet, stroke, scale);
  const points = pointsOf(stroke);
  // A single point has no length to stroke, so a second one 0.1 to its right turns a tap into a
  // short line.
  if (points.length === 1) points.push({ x: points[0].x + 0.1, y: points[0].y });
  sheet.strokeLines([points], penOf(stroke));
}

async function writePicture(picture: ImageAnn, { sheet, embedder, scale }: Output): Promise<void> {
  // A picture with a live painter is painted afresh even when it also has a data URL, and one
  // without a data URL has nothing to embed.
  if (livePainterOf(picture) || !picture.dataUrl) return drawSprite(sheet, picture, scale, LIVE_PICTURE_DENSITY);
  sheet.image(await embedder.picture(picture.dataUrl), picture);
}

async function write(ann: Ann, output: Output): Promise<void> {
  const { sheet, scale } = output;
  switch (ann.t) {
    case 'text':
      return writeText(ann, output);
    case 'stamp':
      return writeStamp(ann, output);
    case 'rect':
      return writeRect(ann, sheet);
    case 'highlight':
      // Highlights take a fixed opacity; the record's own is not consulted.
      return sheet.fillRect(ann, { color: ann.color, opacity: HIGHLIGHT_OPACITY });
    case 'whiteout':
      return ann.over
        ? sheet.fillExactly(ann, { color: whiteoutColour(ann) })
        : sheet.fillRect(ann, { color: whiteoutColour(ann) });
    case 'line':
    case 'arrow':
      return writeLine(ann, sheet);
    case 'draw':
      return writeStroke(ann, output);
    case 'image':
      return writePicture(ann, output);
    // Record types without a case of their own end up as sprites, so a new type needs a case here
    // only if it is to be written as vectors.
    default:
      return drawSprite(sheet, ann, scale);
  }
}

/** Adds the records to a page's own content: as real text and lines where the PDF can say the same, else as sprites. */
export async function vector(page: PDFPage, list: readonly Ann[], scale: MeasureScale, embedder: Embedder) {
  isolateContent(page);
  const output = { sheet: new Sheet(page), embedder, scale };
  for (const run of replacedBy(list)) output.sheet.markCovered(areaOfRun(run));
  // Each record is awaited before the next begins, because later content covers earlier content.
  // Run side by side, a slow sprite could land above records that follow it in the list.
  for (const ann of list) await write(ann, output);
}
