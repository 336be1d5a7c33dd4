/**
 * CAD programs plot letters as strokes, and write a hidden text for searching, which is narrower, wider or shifted against
 * them. Here such a text is put where its letters are, so that what a drag or a click meets is what is seen there.
 */
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { type Box, boxCorners, boxOfPoints, type Point, rectToBox } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { pathOperators } from '#engines/dxf/from-pdf/operator-adapter';
import type { LayerStates, OperatorList } from '#engines/dxf/from-pdf/source-page';
import { type ContentItem, intoRun, pointOnRun, type SetText, wordsOf } from '#engines/pdf/text-runs';
import { inStandardFace } from '#platform/fonts/standard-face';
import { loadPdfRenderer } from '#platform/pdf-renderer';
import { yieldToEventLoop } from '#platform/scheduling';
import { type DrawnPiece, drawnLetters, isLetterLike } from './letter-marks';
import { countLetters, lettersOf, type Piece } from './letter-pieces';
import { boundsOfRun, shapesIn, type TextItem } from './runs';

/** In letter sizes: as far as hidden words have been seen from their letters, and half a pen. */
const REACH = { beside: 10, shareOfRun: 0.4, above: 1.2, below: 0.5 };
const HALF_PEN = 0.02;
/** A stroke such as "1" or "I" is taken as a letter too, alone and at the end of a word. */
const BESIDE = 0.12;
const LEAST_WIDTH = 0.4;
const MAX_OVERLAP = 0.1;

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
    else if (operator.op === 'discard') lines = [];
    else if (operator.op === 'paint') {
      number++;
      for (const points of lines) strokes.push({ number, points, box: boxOfPoints(points) });
      lines = [];
      await rest();
    }
  }
  return strokes;
}

/** Along a text, in its units. */
interface Stretch {
  readonly x: number;
  readonly w: number;
}

/** What each letter of a word takes up, as far as halfway to the next one. Letters that run together are taken as one. */
function cellsOf(word: string, pieces: readonly Piece[], size: number): Stretch[] {
  const letters = lettersOf(pieces).map((letter) => boxOfPoints(letter.flatMap(({ extent }) => boxCorners(extent))));
  const [start, end] = [letters[0].minX, letters[letters.length - 1].maxX];
  const beside = Math.max(BESIDE * size, (LEAST_WIDTH * size - (end - start)) / 2);
  const between = letters.slice(1).map(({ minX }, i) => (letters[i].maxX + minX) / 2);
  const edges = [start - beside, ...(letters.length === word.length ? between : []), end + beside];
  return edges.slice(1).map((edge, i) => ({ x: edges[i], w: edge - edges[i] }));
}

const wholeOf = (cells: readonly Stretch[]): Stretch => {
  const last = cells[cells.length - 1];
  return { x: cells[0].x, w: last.x + last.w - cells[0].x };
};

/** For each word of a text its drawn letters, or nothing where they cannot be told. */
function drawnWords(
  item: ContentItem,
  strokes: BoxIndex<Stroke>,
  hiddenWords: BoxIndex<TextItem>,
): (readonly Stretch[] | undefined)[] {
  const reach = REACH.beside * item.h + REACH.shareOfRun * item.w;
  const area = rectToBox(boundsOfRun(item, { ...REACH, before: reach, after: reach }));
  const words = hiddenWords.within(area);
  const pieces = strokes.within(area).flatMap(({ number, points, box }): DrawnPiece[] => {
    const { minX, maxX, ...rows } = boxOfPoints(points.map((at) => intoRun(item, at)));
    const extent = { ...rows, minX: minX - HALF_PEN * item.h, maxX: maxX + HALF_PEN * item.h };
    return isLetterLike(extent, item) ? [{ number, box, extent, pixels: [] }] : [];
  });
  const moved = (along: number, { extent, ...piece }: DrawnPiece): DrawnPiece => ({
    ...piece,
    extent: { ...extent, minX: extent.minX + along, maxX: extent.maxX + along },
  });
  const own = words.filter(({ parentItem }) => parentItem === item);
  const wordOf = (word: TextItem, letters: readonly DrawnPiece[]): Stretch[] | undefined =>
    letters.length > 0 && countLetters(letters, item.h) === shapesIn(word)
      ? cellsOf(word.str, letters, item.h)
      : undefined;
  const drawn = own.map((word) => {
    const start = intoRun(item, { x: word.x, y: word.base }).x;
    const inWord = pieces.map((piece) => moved(-start, piece));
    const letters = drawnLetters(word, words, (other) => other === word, inWord, reach);
    return letters === 'unclear'
      ? undefined
      : wordOf(
          word,
          letters.map((piece) => moved(start, piece)),
        );
  });
  // What lies between its neighbours and has as many letters is the word.
  return own.map((word, i) => {
    const [before, next] = [drawn[i - 1], drawn[i + 1]].map((cells) => cells && wholeOf(cells));
    if (drawn[i] || (i > 0 && !before) || (i < own.length - 1 && !next)) return drawn[i];
    const [start, end] = [before ? before.x + before.w : -Infinity, next?.x ?? Infinity];
    return wordOf(
      word,
      pieces.filter(({ extent }) => extent.minX > start && extent.maxX < end),
    );
  });
}

/** Words whose letters cannot be told share the room between their neighbours, and go along with a single one. */
function besideNeighbours(
  at: number,
  written: readonly Stretch[],
  drawn: readonly (readonly Stretch[] | undefined)[],
): Stretch[] {
  const endOf = ({ x, w }: Stretch): number => x + w;
  const [before, next] = [
    drawn.findLastIndex((cells, i) => cells && i < at),
    drawn.findIndex((cells, i) => cells && i > at),
  ];
  const [start, end] = [drawn[before], drawn[next]].map((cells) => cells && wholeOf(cells));
  const { x, w } = written[at];
  if (!start) return [{ x: x + (end?.x ?? 0) - (written[next]?.x ?? 0), w }];
  const from = endOf(written[before]);
  const share = end ? (end.x - endOf(start)) / (written[next].x - from) : 1;
  return [{ x: endOf(start) + share * (x - from), w: share * w }];
}

function onLetters(item: ContentItem, drawn: readonly (readonly Stretch[] | undefined)[]): ContentItem {
  if (!drawn.some(Boolean)) return item;
  const written = wordsOf(item, inStandardFace, 0).map(({ x, base, w }) => ({ x: intoRun(item, { x, y: base }).x, w }));
  const words = drawn.map((cells, i) => cells ?? besideNeighbours(i, written, drawn));
  const { x: start, w } = wholeOf(words.flat());
  const areInOrder = words
    .map(wholeOf)
    .every(({ x }, i, all) => i === 0 || x > all[i - 1].x + all[i - 1].w - MAX_OVERLAP * item.h);
  if (!areInOrder) return item;
  const { x, y } = pointOnRun(item, start, 0);
  const parts = [...item.str.matchAll(/\S+/g)].flatMap(({ 0: word, index }, i) =>
    words[i].map((cell, letter) => ({
      start: index + letter,
      end: index + (words[i].length > 1 ? letter + 1 : word.length),
      x: cell.x - start,
      w: cell.w,
    })),
  );
  return { ...item, x, base: y, w, spacing: undefined, parts, written: item };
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
    if (isPlotted(item)) placed[i] = onLetters(item, drawnWords(item, strokes, words));
  }
  return placed;
}
