/** Comments that came without a picture of themselves. The renderer leaves them out, while other viewers draw their own. */
import { type PDFDict, type PDFDocument, type PDFPage, type PDFRef, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { boxToRect } from '#core/geometry';
import { rotation, transformBox } from '#core/matrix';
import { fixed } from '#core/numbers';
import { colourOfShares } from '#engines/pdf/colour';
import { dictAt, numbersAt, setEntries, textAt, valueAt } from '#engines/pdf/objects';
import { v2u } from '#engines/pdf/page-frame';
import { channelsOf, NOTE_SIDE, OPACITY, opacityOf } from './appearance';
import { drawLine, drawPolyline } from './line';
import { annotationsOf, colorOf, type FoundAnnot } from './read';
import { faceFor, redrawTextBox } from './text-box';
import { formOf, noteForm, noteRect } from './write';

const STAMP_RED = '#c8102e';
const CARET_BLUE = '#0000ff';
const CLIP_BLUE = '#0000ff';
const LINE_BLACK = '#000000';
const DEFAULT_STAMP = 'Draft';
/** Shares of the stamp's height. */
const STAMP_FRAME = 0.04;
const STAMP_LETTERS = 0.6;
const CAPITAL_HEIGHT = 0.72;

const sharesOf = (dict: PDFDict, fallback: string): number[] =>
  channelsOf(colourOfShares(numbersAt(dict, 'C')) ? colorOf(dict) : fallback);

const inkOf = (dict: PDFDict, fallback: string): string =>
  sharesOf(dict, fallback)
    .map((share) => fixed(share, 4))
    .join(' ');

/** Its sides, and how a stamp stands in it: upright on the page as shown, or along it where it is narrow. */
function areaOf(page: PDFPage, dict: PDFDict) {
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbersAt(dict, 'Rect');
  const { toShown, R } = v2u(page);
  const { w, h } = boxToRect(transformBox(toShown, { minX, minY, maxX, maxY }));
  return w >= h ? { w, h, Matrix: rotation(R) } : { w: h, h: w, Matrix: rotation(R - 90) };
}

function setAppearance(dict: PDFDict, N: PDFRef): void {
  setEntries(dict, { AP: dict.context.obj({ N }) });
}

/** Its rectangle may have any size, or none: viewers hang an icon of their own on the top left corner. */
function drawNote(writer: PDFDocument, { page, dict }: FoundAnnot): void {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersAt(dict, 'Rect');
  setEntries(dict, { Rect: noteRect(writer, page, Math.min(x1, x2), Math.max(y1, y2)) });
  setAppearance(dict, noteForm(writer, colorOf(dict)));
}

function drawPaperClip(writer: PDFDocument, { page, dict }: FoundAnnot): void {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersAt(dict, 'Rect');
  const wire = [
    '12 6 m 12 13 l 12 17.5 5.5 17.5 5.5 13 c 5.5 5 l',
    '5.5 1 10.3 1 10.3 5 c 10.3 12 l 10.3 14.3 7.6 14.3 7.6 12 c 7.6 6 l S',
  ];
  const content = [`/${OPACITY} gs ${inkOf(dict, CLIP_BLUE)} RG 1.3 w 1 J`, ...wire].join('\n');
  setEntries(dict, { Rect: noteRect(writer, page, Math.min(x1, x2), Math.max(y1, y2)) });
  setAppearance(dict, formOf(writer, content, [0, 0, NOTE_SIDE, NOTE_SIDE], opacityOf(dict)));
}

/** "#NotApproved" reads NOT APPROVED. */
async function drawStamp(writer: PDFDocument, { page, dict }: FoundAnnot): Promise<void> {
  const { w, h, Matrix } = areaOf(writer.getPage(page), dict);
  const name = (textAt(dict, 'Name') || DEFAULT_STAMP).replace(/^(#|SB)/, '').replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2');
  // A micro sign would become an M.
  const text = name.replace(/[^µ]+/g, (letters) => letters.toUpperCase());
  const { advance, draw } = await faceFor(text, await writer.embedFont(StandardFonts.HelveticaBold), 'bold ');
  const line = STAMP_FRAME * h;
  const size = Math.min(STAMP_LETTERS * h, (w - 6 * line) / advance(text));
  const baseline = (h - CAPITAL_HEIGHT * size) / 2;
  const [red, green, blue] = sharesOf(dict, STAMP_RED);
  const { operators, Resources } = await draw({
    lines: [text],
    indents: [(w - size * advance(text)) / 2],
    size,
    ink: rgb(red, green, blue),
    area: { minX: 0, minY: 0, maxX: w, maxY: baseline + size },
  });
  const content = [
    `/${OPACITY} gs ${inkOf(dict, STAMP_RED)} RG ${fixed(line, 4)} w`,
    `${[line, line, w - 2 * line, h - 2 * line].map((side) => fixed(side, 4)).join(' ')} re S`,
    ...operators,
  ];
  setAppearance(dict, formOf(writer, content.join('\n'), [0, 0, w, h], { ...Resources, ...opacityOf(dict) }, Matrix));
}

function drawCaret(writer: PDFDocument, { dict }: FoundAnnot): void {
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbersAt(dict, 'Rect');
  const [middle, right, top] = [(maxX - minX) / 2, maxX - minX, maxY - minY].map((side) => fixed(side, 4));
  const curves = `0 0 m ${middle} 0 ${middle} ${top} ${middle} ${top} c ${middle} ${top} ${middle} 0 ${right} 0 c h f`;
  const content = `/${OPACITY} gs ${inkOf(dict, CARET_BLUE)} rg ${curves}`;
  setAppearance(dict, formOf(writer, content, [0, 0, maxX - minX, maxY - minY], opacityOf(dict)));
}

/** Without a written border it is one point wide, which the renderer takes for none. */
const drawOutline = (_writer: PDFDocument, { dict }: FoundAnnot): void =>
  setEntries(dict, { BS: dict.context.obj({ W: 1 }) });

/** The renderer leaves out its last side. */
function closePolygon(_writer: PDFDocument, { dict }: FoundAnnot): void {
  const vertices = numbersAt(dict, 'Vertices');
  setEntries(dict, { Vertices: [...vertices, ...vertices.slice(0, 4)] });
}

/** Other viewers letter a line this much narrower at most. A longer text they wrap within its box. */
const LETTERING_LEEWAY = 1.25;

const DRAWINGS = new Map<string, (writer: PDFDocument, found: FoundAnnot) => unknown>([
  ['Text', drawNote],
  ['FileAttachment', drawPaperClip],
  ['FreeText', (writer, { page, dict }) => redrawTextBox(writer.getPage(page), dict, LETTERING_LEEWAY)],
  ['Stamp', drawStamp],
  ['Caret', drawCaret],
  ['Line', async (writer, { dict }) => setAppearance(dict, await drawLine(writer, dict, sharesOf(dict, LINE_BLACK)))],
  ['PolyLine', (writer, { dict }) => setAppearance(dict, drawPolyline(writer, dict, sharesOf(dict, LINE_BLACK)))],
  ['Square', drawOutline],
  ['Circle', drawOutline],
  ['Polygon', closePolygon],
]);

function isLeftOut({ dict }: FoundAnnot): boolean {
  const subtype = textAt(dict, 'Subtype');
  if (!DRAWINGS.has(subtype) || valueAt(dictAt(dict, 'AP'), 'N')) return false;
  // Replies have no place of their own on the page.
  if (subtype === 'Text') return !valueAt(dict, 'IRT');
  // The renderer leaves out the ends of a polyline, and fills what lies between them.
  if (subtype === 'PolyLine') return numbersAt(dict, 'Vertices').length > 3;
  return DRAWINGS.get(subtype) !== drawOutline || !(valueAt(dict, 'BS') || valueAt(dict, 'Border'));
}

export const bareComments = (writer: PDFDocument): FoundAnnot[] => annotationsOf(writer).filter(isLeftOut);

export async function drawBareComments(writer: PDFDocument): Promise<void> {
  for (const bare of bareComments(writer)) await DRAWINGS.get(textAt(bare.dict, 'Subtype'))?.(writer, bare);
}
