/** Draws a text box from another viewer anew, in plain lettering, after its text has changed. */

import * as pdf from '@cantoo/pdf-lib';
import { type Box, boxToRect, includeBox, type Point, padBox, toDegrees } from '#core/geometry';
import { invert, type Matrix, rotation, transformBox, transformPoint } from '#core/matrix';
import { colourOfShares } from '#engines/pdf/colour';
import { canEncodeAll } from '#engines/pdf/encodable-text';
import { boxNumbers, dictAt, numberAt, numbersAt, setEntries, textAt, valueAt } from '#engines/pdf/objects';
import { v2u } from '#engines/pdf/page-frame';
import { widthOf } from '#engines/pdf/pages/as-shown';
import { embedUnseenFont } from '#engines/pdf/unseen-font';
import { MULTILINGUAL_FALLBACK_FONTS } from '#platform/fonts/catalog';
import { advanceOf, setFont } from '#platform/fonts/metrics';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { embedPixels, readPixels, withCanvas } from '../commit/pixels';
import { borderOf, OPACITY, opacityOf } from './appearance';
import { endsOf } from './line-ends';
import { LINE_SPACING, layOutText, type TextLayout } from './text-layout';
import { wordsOf } from './words';

const DEFAULT_SIZE = 12;
const PADDING = 2;
/** Pixels per point of lettering that the standard font lacks. */
const PICTURE_DENSITY = 4;

interface Lettering extends TextLayout {
  ink: pdf.RGB;
  /** Of each line, for a text that is centred or stands at the right. */
  indents: readonly number[];
}

interface Drawing {
  operators: pdf.PDFOperator[];
  Resources: Record<string, Record<string, pdf.PDFRef>>;
}

function inkOf(defaults: string): pdf.RGB {
  const shares = /((?:[\d.]+\s+)+)(?:g|rg|k)\b/.exec(defaults)?.[1].trim().split(/\s+/) ?? [];
  return colourOfShares(shares.map((share) => Number(share) || 0)) ?? pdf.rgb(0, 0, 0);
}

function styleOf(annotation: pdf.PDFDict): Pick<Lettering, 'size' | 'ink'> {
  const defaults = textAt(annotation, 'DA');
  return { size: Number(/([\d.]+)\s+Tf/.exec(defaults)?.[1]) || DEFAULT_SIZE, ink: inkOf(defaults) };
}

interface SetLine {
  name: string;
  font: pdf.PDFRef;
  codes: pdf.PDFHexString;
}

/** `setIn` tells how each line is written. */
function asText(
  { lines, indents, size, ink, area }: Lettering,
  setIn: (line: string, row: number) => SetLine,
): Drawing {
  const set = lines.map(setIn);
  const operators = [
    pdf.beginText(),
    pdf.setFillingColor(ink),
    ...set.flatMap(({ name, codes }, row) => [
      pdf.setFontAndSize(name, size),
      pdf.setTextMatrix(1, 0, 0, 1, area.minX + indents[row], area.maxY - size * (1 + row * LINE_SPACING)),
      pdf.showText(codes),
    ]),
    pdf.endText(),
  ];
  return { operators, Resources: { Font: Object.fromEntries(set.map(({ name, font }) => [name, font])) } };
}

/** With the words over it, which would else be lost to everything that reads them. */
async function asPicture(lettering: Lettering, writer: pdf.PDFDocument, style: string): Promise<Drawing> {
  const { lines, indents, size, ink, area } = lettering;
  const { x, y, w, h } = boxToRect(area);
  const [across, down] = [w, h].map((side) => Math.max(1, Math.ceil(side * PICTURE_DENSITY)));
  const picture = await withCanvas({ w: across, h: down }, (context) => {
    context.scale(PICTURE_DENSITY, PICTURE_DENSITY);
    setFont(context, `${style}${size}px ${MULTILINGUAL_FALLBACK_FONTS}`);
    context.fillStyle = `color(srgb ${ink.red} ${ink.green} ${ink.blue})`;
    for (const [row, line] of lines.entries()) context.fillText(line, indents[row], size * (1 + row * LINE_SPACING));
    return embedPixels(writer.context, readPixels(context));
  });
  const words = asText(lettering, (line, row) => ({
    name: `Text${row}`,
    ...embedUnseenFont(writer.context, line, (letter) => advanceOf(MULTILINGUAL_FALLBACK_FONTS, letter, style)),
  }));
  const operators = [
    pdf.pushGraphicsState(),
    pdf.concatTransformationMatrix(w, 0, 0, h, x, y),
    pdf.drawObject('Text'),
    pdf.popGraphicsState(),
    ...words.operators,
  ];
  return { operators, Resources: { XObject: { Text: picture }, ...words.Resources } };
}

interface Face {
  /** The width of a line in letter sizes. */
  advance: (line: string) => number;
  draw: (lettering: Lettering) => Promise<Drawing>;
}

/** Writes a text in a standard font, or draws it when the font lacks any of its letters, then in a CSS `style`. */
export async function faceFor(text: string, font: pdf.PDFFont, style = ''): Promise<Face> {
  if (canEncodeAll(font, text)) {
    return {
      advance: (line) => widthOf(line, { font, size: 1 }),
      draw: async (lettering) =>
        asText(lettering, (line) => ({ name: 'Text', font: font.ref, codes: font.encodeText(line) })),
    };
  }
  await loadSymbolFonts();
  return {
    advance: (line) => advanceOf(MULTILINGUAL_FALLBACK_FONTS, line, style),
    draw: (lettering) => asPicture(lettering, font.doc, style),
  };
}

const pathThrough = (points: readonly Point[]): pdf.PDFOperator[] =>
  points.map(({ x, y }, index) => (index === 0 ? pdf.moveTo : pdf.lineTo)(x, y));

/** The background, the border, and the line of a callout with its head. */
function frameOf(annotation: pdf.PDFDict, box: Box, ink: pdf.RGB, toForm: Matrix): pdf.PDFOperator[] {
  const { x, y, w, h } = boxToRect(box);
  const paper = colourOfShares(numbersAt(annotation, 'C'));
  const operators = paper ? [pdf.setFillingColor(paper), pdf.rectangle(x, y, w, h), pdf.fill()] : [];
  const width = borderOf(annotation);
  const flat = numbersAt(annotation, 'CL');
  const leader = Array.from({ length: Math.floor(flat.length / 2) }, (_, i) =>
    transformPoint(toForm, { x: flat[2 * i], y: flat[2 * i + 1] }),
  );
  if (width === 0 && leader.length === 0) return operators;
  operators.push(pdf.setStrokingColor(ink), pdf.setLineWidth(width || 1));
  if (width > 0) operators.push(pdf.rectangle(x + width / 2, y + width / 2, w - width, h - width));
  operators.push(...pathThrough(leader));
  for (const { points, isOpen } of endsOf([textAt(annotation, 'LE')], leader, width || 1)) {
    operators.push(...pathThrough(points), ...(isOpen ? [] : [pdf.closePath()]));
  }
  return [...operators, pdf.stroke()];
}

/** The quarter turn at which the text stands, as on a rotated page. */
function turnOf(annotation: pdf.PDFDict): Matrix {
  const written = valueAt(annotation, 'Rotate');
  const old = valueAt(dictAt(annotation, 'AP'), 'N');
  const [cos = 1, sin = 0] = old instanceof pdf.PDFStream ? numbersAt(old.dict, 'Matrix') : [];
  const angle = written instanceof pdf.PDFNumber ? written.asNumber() : toDegrees(Math.atan2(sin, cos));
  return rotation(90 * Math.round(angle / 90));
}

/** The box grows when the text needs it to, a single line by no more than `stretch`. */
export async function redrawTextBox(page: pdf.PDFPage, annotation: pdf.PDFDict, stretch?: number): Promise<void> {
  const turn = turnOf(annotation);
  const toForm = invert(turn);
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbersAt(annotation, 'Rect');
  const [left = 0, bottom = 0, right = 0, top = 0] = numbersAt(annotation, 'RD');
  const old = transformBox(toForm, { minX: minX + left, minY: minY + bottom, maxX: maxX - right, maxY: maxY - top });

  const text = wordsOf(annotation);
  const { size, ink } = styleOf(annotation);
  const font = await page.doc.embedFont(pdf.StandardFonts.Helvetica);
  const { advance, draw } = await faceFor(text, font);
  const padding = Math.max(PADDING, 1 + borderOf(annotation));
  const room = padBox(transformBox(toForm, v2u(page).box), -padding);
  const layout = layOutText(text, size, padBox(old, -padding), room, advance, stretch);
  const indents = layout.lines.map(
    (line) => (numberAt(annotation, 'Q') / 2) * (boxToRect(layout.area).w - layout.size * advance(line.trimEnd())),
  );
  const words = await draw({ ...layout, indents, ink });

  const box = padBox(layout.area, padding);
  const whole = transformBox(toForm, { minX, minY, maxX, maxY });
  includeBox(whole, box);
  const { context } = page.doc;
  const frame = frameOf(annotation, box, ink, toForm);
  const form = context.formXObject([pdf.setGraphicsState(OPACITY), ...frame, ...words.operators], {
    BBox: boxNumbers(whole),
    Matrix: [...turn],
    Resources: { ...words.Resources, ...opacityOf(annotation) },
  });
  const [outer, inner] = [whole, box].map((inForm) => boxNumbers(transformBox(turn, inForm)));
  const insets = valueAt(annotation, 'RD') && outer.map((edge, side) => Math.abs(edge - inner[side]));
  setEntries(annotation, { AP: context.obj({ N: context.register(form) }), Rect: outer, RD: insets });
}
