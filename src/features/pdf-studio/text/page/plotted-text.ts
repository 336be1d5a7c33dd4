/**
 * CAD programs plot letters as strokes, and write a hidden text for searching, which is narrower, wider or shifted against
 * them. Here such a text is put where its letters are, so that what a drag or a click meets is what is seen there.
 */
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { groupBy } from '#core/collections';
import { type Box, boxCorners, boxesOverlap, boxOfPoints, type Point, rectToBox } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import { median, roundTo } from '#core/numbers';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { pathOperators } from '#engines/dxf/from-pdf/operator-adapter';
import type { LayerStates, OperatorList } from '#engines/dxf/from-pdf/source-page';
import { type ContentItem, intoRun, pointOnRun, type SetText, type TextPart } from '#engines/pdf/text-runs';
import { inkInStandardFace } from '#platform/fonts/standard-face';
import { loadPdfRenderer } from '#platform/pdf-renderer';
import { yieldToEventLoop } from '#platform/scheduling';
import { lettersInOrder } from './letters-in-order';
import { boundsOfRun } from './runs';

/** In letter sizes: as far as hidden words have been seen from their letters. */
const REACH = { beside: 10, shareOfRun: 0.4, above: 1.2, below: 0.5 };
/** In letter sizes. A stroke such as "1" or "I" is taken as a letter too, alone and at the end of a word. */
const BESIDE = 0.12;
const LEAST_WIDTH = 0.4;
/**
 * Plotters draw letters up to a quarter of their size above the baseline of the hidden text. How high, is measured on a few
 * texts of a page, to a part of a letter size and from a height at which some are found in any case.
 */
const RISE = { guess: 0.1, samples: 40, within: 0.02, attempts: 3 };

const LONGEST_TASK_MS = 30;

interface Stroke {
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
      for (const points of lines) strokes.push({ points, box: boxOfPoints(points) });
      lines = [];
      await rest();
    }
  }
  return strokes;
}

type Stretch = Pick<TextPart, 'x' | 'w'>;

/** What each letter of a word takes up, as far as halfway to the next one. */
function cellsOf(letters: readonly Pick<Box, 'minX' | 'maxX'>[]): Stretch[] {
  const [start, end] = [letters[0].minX, letters[letters.length - 1].maxX];
  const beside = Math.max(BESIDE, (LEAST_WIDTH - (end - start)) / 2);
  const between = letters.slice(1).map(({ minX }, i) => (letters[i].maxX + minX) / 2);
  const edges = [start - beside, ...between, end + beside];
  return edges.slice(1).map((edge, i) => ({ x: edges[i], w: edge - edges[i] }));
}

function onLetters(written: ContentItem, strokes: BoxIndex<Stroke>, rise: number): ContentItem[] {
  const { str, w, h } = written;
  const raised = pointOnRun(written, 0, -rise * h);
  const item = { ...written, x: raised.x, base: raised.y };
  const reach = REACH.beside * h + REACH.shareOfRun * w;
  const lines = strokes
    .within(rectToBox(boundsOfRun(item, { ...REACH, before: reach, after: reach })))
    .map(({ points }) => points.map((at) => intoRun(item, at)))
    .map((line) => line.map(({ x, y }) => ({ x: x / h, y: y / h })));
  const found = lettersInOrder(str, w / h, lines, inkInStandardFace);
  if (!found) return [];
  const words = found.words.map(cellsOf);
  const start = words[0][0].x;
  const end = Math.max(...words.flat().map((cell) => cell.x + cell.w));
  const { x, y } = pointOnRun(item, start * h, found.foot * h);
  const parts = [...str.matchAll(/\S+/g)].flatMap(({ index }, i) =>
    words[i].map((cell, letter) => ({
      start: index + letter,
      end: index + letter + 1,
      x: (cell.x - start) * h,
      w: cell.w * h,
    })),
  );
  // What stands at a sign may as well be the sign itself.
  const untold = found.signs.map(({ minX, maxX }) => ({
    x: (minX - start - BESIDE) * h,
    w: (maxX - minX + 2 * BESIDE) * h,
  }));
  const letters = found.words.flat().map(({ minX, minY, maxX, maxY }) => ({
    minX: (minX - start) * h,
    minY: (minY - found.foot) * h,
    maxX: (maxX - start) * h,
    maxY: (maxY - found.foot) * h,
  }));
  return [{ ...item, x, base: y, w: (end - start) * h, spacing: undefined, parts, letters, untold, written }];
}

/** In letter sizes: how far above the baseline of its hidden text a text has its letters. */
const riseOf = ({ x, base, written }: ContentItem): number =>
  written ? -intoRun(written, { x, y: base }).y / written.h : 0;

const isPlotted = ({ isHidden, isRecognised, isPicture, isRightToLeft }: SetText): boolean =>
  isHidden === true && !isRecognised && !isPicture && !isRightToLeft;

/** `transform` takes the space of the page to that of its texts. Ends early once the page is no longer wanted. */
export async function withTextsOnLetters(
  items: ContentItem[],
  page: PDFPageProxy,
  document: PDFDocumentProxy | null,
  transform: Matrix,
  isWanted: () => boolean,
): Promise<ContentItem[]> {
  const plotted = items.filter(isPlotted);
  if (!document || plotted.length === 0) return items;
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
  const placedAt = async (texts: readonly ContentItem[], rise: number): Promise<ContentItem[]> => {
    const placed: ContentItem[] = [];
    for (const item of texts) {
      await rest();
      if (!isWanted()) return [];
      placed.push(...onLetters(item, strokes, rise));
    }
    return placed;
  };
  /** The letters that are found at one height tell a better one. */
  const riseAmong = async (texts: readonly ContentItem[], guess: number): Promise<number> => {
    const step = Math.ceil(texts.length / RISE.samples);
    const samples = texts.filter((_, i) => i % step === 0);
    let [last, rise] = [Infinity, guess];
    for (let attempt = 0; attempt < RISE.attempts && Math.abs(rise - last) > RISE.within; attempt++) {
      const rises = (await placedAt(samples, rise)).map(riseOf);
      [last, rise] = [rise, rises.length > 0 ? median(rises) : rise];
    }
    return rise;
  };
  const commonRise = await riseAmong(plotted, RISE.guess);
  const found = new Map<SetText | undefined, ContentItem>();
  // Heavy letters stand higher than light ones.
  for (const alike of groupBy(plotted, ({ bold, h }) => `${bold} ${roundTo(h, 1)}`).values()) {
    const placed = await placedAt(alike, await riseAmong(alike, commonRise));
    for (const item of placed) found.set(item.written, item);
  }
  if (!isWanted()) return items;
  // A plotter draws letters for most of its hidden texts.
  if (found.size > plotted.length / 2) return items.map((item) => found.get(item) ?? item);
  // Other programs hide names for searching over their parts and pads, and recognisers what they read in a picture.
  const boxOf = (item: ContentItem): Box => rectToBox(boundsOfRun(item, { above: 0.7, below: 0 }));
  // These names are written after the texts that they lie over. What was set later is an edit or a stamp.
  const shown = items.filter(({ isHidden }) => !isHidden).map((item) => ({ index: item.index, box: boxOf(item) }));
  const isOverText = (item: ContentItem): boolean =>
    shown.some(({ index, box }) => index < item.index && boxesOverlap(box, boxOf(item)));
  return plotted.some(isOverText) ? items.map((item) => (isPlotted(item) ? { ...item, isUnseen: true } : item)) : items;
}
