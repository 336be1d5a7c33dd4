/**
 * CAD programs plot letters as strokes, and write a hidden text for searching, which is narrower, wider or shifted against
 * them. Here such a text is put where its letters are, so that what a drag or a click meets is what is seen there.
 */
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { type Box, boxCentre, boxCorners, boxesOverlap, boxOfPoints, type Point, rectToBox } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { pathOperators } from '#engines/dxf/from-pdf/operator-adapter';
import type { LayerStates, OperatorList } from '#engines/dxf/from-pdf/source-page';
import { type ContentItem, intoRun, pointOnRun, type SetText, type TextPart, wordsOf } from '#engines/pdf/text-runs';
import { inkInStandardFace, inStandardFace } from '#platform/fonts/standard-face';
import { loadPdfRenderer } from '#platform/pdf-renderer';
import { yieldToEventLoop } from '#platform/scheduling';
import { isOnLine, MAX_WORD_GAP } from './displaced-letters';
import { type DrawnPiece, drawnLetters, isLetterLike } from './letter-marks';
import { countLetters, isUnderscore, lettersOf, type Piece } from './letter-pieces';
import { lettersInOrder } from './letters-in-order';
import { boundsOfRun, shapesIn, type TextItem, wordsIn } from './runs';

/** In letter sizes: as far as hidden words have been seen from their letters, and half a pen. */
const REACH = { beside: 10, shareOfRun: 0.4, above: 1.2, below: 0.5 };
const HALF_PEN = 0.02;
/** A stroke such as "1" or "I" is taken as a letter too, alone and at the end of a word. */
const BESIDE = 0.12;
const LEAST_WIDTH = 0.4;
const MAX_OVERLAP = 0.1;
const AT_WORD = 0.15;

const LONGEST_TASK_MS = 30;

interface Stroke {
  /** Its place among all that the page paints. */
  readonly number: number;
  readonly points: readonly Point[];
  readonly box: Box;
}

/** All lines of a page, in the space that `transform` takes its own to. */
async function strokesOf(
  list: OperatorList,
  layers: LayerStates,
  transform: Matrix,
  rest: () => Promise<void>,
): Promise<Stroke[]> {
  const strokes: Stroke[] = [];
  const outer: Matrix[] = [];
  let matrix = transform;
  let number = 0;
  let lines: Point[][] = [];
  for (const operator of pathOperators(list, layers)) {
    const add = (...points: readonly Point[]) => lines.at(-1)?.push(...points.map((at) => transformPoint(matrix, at)));
    if (operator.op === 'save') outer.push(matrix);
    else if (operator.op === 'restore') matrix = outer.pop() ?? matrix;
    else if (operator.op === 'transform') matrix = multiply(matrix, operator.matrix);
    else if (operator.op === 'move') lines.push([transformPoint(matrix, operator.to)]);
    else if (operator.op === 'line') add(operator.to);
    else if (operator.op === 'curve') add(operator.second, operator.to);
    else if (operator.op === 'rectangle') {
      // The full stop, the dash and the "I" of many fonts.
      lines.push(boxCorners(rectToBox(operator.rect)).map((at) => transformPoint(matrix, at)));
    } else if (operator.op === 'discard') lines = [];
    else if (operator.op === 'paint') {
      number++;
      for (const points of lines) strokes.push({ number, points, box: boxOfPoints(points) });
      lines = [];
      await rest();
    }
  }
  return strokes;
}

type Stretch = Pick<TextPart, 'x' | 'w'>;

/** What each letter of a word takes up, as far as halfway to the next one. Letters that run together are taken as one. */
function cellsOf(word: string, letters: readonly Pick<Box, 'minX' | 'maxX'>[], size: number): Stretch[] {
  const [start, end] = [letters[0].minX, letters[letters.length - 1].maxX];
  const beside = Math.max(BESIDE * size, (LEAST_WIDTH * size - (end - start)) / 2);
  const between = letters.slice(1).map(({ minX }, i) => (letters[i].maxX + minX) / 2);
  const edges = [start - beside, ...(letters.length === word.length ? between : []), end + beside];
  return edges.slice(1).map((edge, i) => ({ x: edges[i], w: edge - edges[i] }));
}

const boxesOf = (pieces: readonly Piece[]): Box[] =>
  lettersOf(pieces).map((letter) => boxOfPoints(letter.flatMap(({ extent }) => boxCorners(extent))));

const wholeOf = (cells: readonly Stretch[]): Stretch => {
  const last = cells[cells.length - 1];
  return { x: cells[0].x, w: last.x + last.w - cells[0].x };
};

/** The letters of a text, word by word, and the signs between them that it lacks; nothing where they cannot be told. */
interface Drawn {
  readonly words: readonly (readonly Stretch[])[];
  readonly signs: readonly Stretch[];
}

function drawnText(item: ContentItem, strokes: BoxIndex<Stroke>, hiddenWords: BoxIndex<TextItem>): Drawn | undefined {
  const { str, w, h } = item;
  const reach = REACH.beside * h + REACH.shareOfRun * w;
  const area = rectToBox(boundsOfRun(item, { ...REACH, before: reach, after: reach }));
  const near = strokes.within(area).flatMap(({ number, points, box }) => {
    const line = points.map((at) => intoRun(item, at));
    const { minX, maxX, ...rows } = boxOfPoints(line);
    const extent = { ...rows, minX: minX - HALF_PEN * h, maxX: maxX + HALF_PEN * h };
    return isLetterLike(extent, item) ? [{ line, number, box, extent, pixels: [] }] : [];
  });
  const onLine = near.filter((piece) => isOnLine(boxCentre(piece.extent), item) && !isUnderscore(piece, h));
  const told = wordsDrawn(item, near, hiddenWords.within(area), reach);
  if (told) return { words: told, signs: betweenWords(told, onLine) };
  const found = lettersInOrder(
    str,
    w / h,
    onLine.map(({ line }) => line.map(({ x, y }) => ({ x: x / h, y: y / h }))),
    inkInStandardFace,
  );
  return (
    found && {
      words: found.words.map((letters, i) =>
        cellsOf(
          wordsIn(str)[i],
          letters.map(({ minX, maxX }) => ({ minX: minX * h, maxX: maxX * h })),
          h,
        ),
      ),
      signs: found.signs.map(({ minX, maxX }) => ({ x: minX * h, w: (maxX - minX) * h })),
    }
  );
}

function betweenWords(words: readonly (readonly Stretch[])[], pieces: readonly Piece[]): Stretch[] {
  const [first, ...others] = words.map(wholeOf);
  let end = first.x + first.w;
  return others.flatMap(({ x, w }) => {
    const between = pieces.filter(({ extent }) => boxCentre(extent).x > end && boxCentre(extent).x < x);
    end = x + w;
    return between.map(({ extent: { minX, maxX } }) => ({ x: minX, w: maxX - minX }));
  });
}

/** In letter sizes. */
const HIGHEST_POINT = 0.3;

/** A diameter sign that the hidden text lacks moves all letters on by one, and then a figure comes for the point. */
const hasPointsOf = (word: string, letters: readonly Box[], size: number): boolean =>
  letters.length !== word.length ||
  letters.every(({ minY, maxY }, i) => !/[.,]/.test(word[i]) || maxY - minY < HIGHEST_POINT * size);

/** The words one by one, when all can be told by their places and the number of their letters. */
function wordsDrawn(
  item: ContentItem,
  pieces: readonly DrawnPiece[],
  words: readonly TextItem[],
  reach: number,
): Stretch[][] | undefined {
  const moved = (along: number, { extent, ...piece }: DrawnPiece): DrawnPiece => ({
    ...piece,
    extent: { ...extent, minX: extent.minX + along, maxX: extent.maxX + along },
  });
  const drawn: Stretch[][] = [];
  for (const word of words) {
    if (word.parentItem !== item) continue;
    const start = intoRun(item, { x: word.x, y: word.base }).x;
    const inWord = pieces.map((piece) => moved(-start, piece));
    const letters = drawnLetters(word, words, (other) => other === word, inWord, reach);
    if (letters === 'unclear' || letters.length === 0 || countLetters(letters, item.h) !== shapesIn(word))
      return undefined;
    const boxes = boxesOf(letters.map((piece) => moved(start, piece)));
    if (!hasPointsOf(word.str, boxes, item.h)) return undefined;
    const cells = cellsOf(word.str, boxes, item.h);
    const last = drawn.at(-1);
    const end = last ? wholeOf(last).x + wholeOf(last).w : -Infinity;
    if (cells[0].x < end - MAX_OVERLAP * item.h) return undefined;
    drawn.push(cells);
  }
  return drawn;
}

/** A sign that stands at a word, or beside a single letter, may as well be one of its letters, and the last one the sign. */
function mayBeSign(word: readonly Stretch[], sign: Stretch, size: number): boolean {
  const { x, w } = wholeOf(word);
  const gap = Math.max(x - sign.x - sign.w, sign.x - x - w);
  return gap < (word.length > 1 ? AT_WORD : MAX_WORD_GAP) * size;
}

function onLetters(item: ContentItem, drawn: Drawn | undefined): ContentItem {
  // A single word may be found when it is looked at closely.
  if (!drawn) return wordsIn(item.str).length > 1 ? { ...item, untold: [{ x: 0, w: item.w }] } : item;
  const { words, signs } = drawn;
  const { x: start, w } = wholeOf(words.flat());
  const { x, y } = pointOnRun(item, start, 0);
  const parts = [...item.str.matchAll(/\S+/g)].flatMap(({ 0: word, index }, i) =>
    words[i].map((cell, letter) => ({
      start: index + letter,
      end: index + (words[i].length > 1 ? letter + 1 : word.length),
      x: cell.x - start,
      w: cell.w,
    })),
  );
  const untold = signs.flatMap((sign) => [
    sign,
    ...words.filter((cells) => mayBeSign(cells, sign, item.h)).map(wholeOf),
  ]);
  return {
    ...item,
    x,
    base: y,
    w,
    spacing: undefined,
    parts,
    untold: untold.map((part) => ({ ...part, x: part.x - start })),
    written: item,
  };
}

const isPlotted = ({ isHidden, isRecognised, isPicture, isRightToLeft }: SetText): boolean =>
  isHidden === true && !isRecognised && !isPicture && !isRightToLeft;

/** A page under a picture with more pixels than the page has points is a scan, and its hidden text was read from that. */
function isScan(page: PDFPageProxy): boolean {
  const { width, height } = page.getViewport({ scale: 1 });
  return [...page.objs].some(([, picture]) => picture?.width * picture?.height > width * height);
}

/** `transform` takes the space of the page to that of its texts. Ends early once the page is no longer wanted. */
export async function withTextsOnLetters(
  items: ContentItem[],
  page: PDFPageProxy,
  document: PDFDocumentProxy | null,
  transform: Matrix,
  isWanted: () => boolean,
): Promise<ContentItem[]> {
  const plotted = items.filter(isPlotted);
  if (!document || plotted.length === 0 || isScan(page)) return items;
  const { AnnotationMode } = await loadPdfRenderer();
  const [operators, layers] = await Promise.all([
    page.getOperatorList({ annotationMode: AnnotationMode.DISABLE }),
    document.getOptionalContentConfig(),
  ]);
  let since = performance.now();
  const rest = async (): Promise<void> => {
    if (performance.now() - since < LONGEST_TASK_MS) return;
    await yieldToEventLoop();
    since = performance.now();
  };
  const strokes = new BoxIndex(await strokesOf(operators, layers, transform, rest), ({ box }) => box);
  const hidden = plotted.flatMap((item) => wordsOf(item, inStandardFace, 0));
  const words = new BoxIndex<TextItem>(hidden, (word) => rectToBox(boundsOfRun(word, { above: 1, below: 0 })));
  const placed = [...items];
  for (const [i, item] of items.entries()) {
    await rest();
    if (!isWanted()) return items;
    if (isPlotted(item)) placed[i] = onLetters(item, drawnText(item, strokes, words));
  }
  // A plotter has letters for most of its hidden texts. Other programs hide names for searching over their parts and pads.
  const boxOf = (item: ContentItem): Box => rectToBox(boundsOfRun(item, { above: 0.7, below: 0 }));
  const shown = items.filter(({ isHidden }) => !isHidden).map(boxOf);
  const isOverText = (item: ContentItem): boolean => shown.some((box) => boxesOverlap(box, boxOf(item)));
  const areNames = !placed.some(({ written }) => written) && plotted.some(isOverText);
  return areNames ? placed.map((item) => (isPlotted(item) ? { ...item, isUnseen: true } : item)) : placed;
}
