/**
 * Finds the letters of a text among what is drawn along its line, whatever face they have: they come in the order of the
 * text, are about as large as in any other face, and stand further apart where it has a blank.
 */
import { type Box, boxCorners, boxOfPoints, clamp, distance, type Point } from '#core/geometry';
import { quantile } from '#core/numbers';

/** The ink of a letter in the standard face: its width, and how far it reaches above and below the baseline, in letter sizes. */
type InkOf = (letter: string) => { readonly width: number; readonly top: number; readonly bottom: number };

interface Letter extends ReturnType<InkOf> {
  readonly sign: string;
  readonly word: number;
  readonly isFirst: boolean;
}

/* In letter sizes, as are all places here. */
const SAME_POINT_WITHIN = 0.01;
const HALF_PEN = 0.02;
const LEAST_HEIGHT = 0.4;
const CAPITALS = 0.72;
const WIDEST = 1.5;
const USUAL_GAP = 0.08;
/** As narrow as a stroke in one face, and with serifs in another. */
const OF_ANY_WIDTH = /[1Iijl|!]/;
const WIDEST_NARROW = 0.5;
/** Drawn in parts that stand side by side. */
const IN_PARTS = /["%‰”“]/;
const MOST_STROKES = 9;
const MOST_JOINED = 8;
const LETTERS_FOR_A_SIGN = 4;

/** What a letter costs that looks otherwise by as much as it may in another face is 1. */
const COST = { width: 1.5, height: 4, joined: 1.5, sign: 4, inWord: 1, cutOff: 4.5, shift: 0.1 };
const MOST = 0.9;
const SPREAD = { height: 0.25, gap: 0.4, overlap: 0.2, blank: 0.2, farApart: 2 };
const GAP = { overlap: 0.1, inWord: 0.15, blank: 0.45, farApart: 1.5, cutOff: 0.25 };

const square = (value: number): number => value * value;
const beyond = (value: number, limit: number, spread: number): number => square(Math.max(0, value - limit) / spread);

const union = (a: Box, b: Box): Box => boxOfPoints([...boxCorners(a), ...boxCorners(b)]);

/** In the order of drawing. What goes on from a point of the line before is one stroke with it. */
function strokesOf(lines: readonly (readonly Point[])[]): Box[] {
  const strokes: Box[] = [];
  let last: readonly Point[] = [];
  for (const line of lines) {
    const ends = [line[0], line[line.length - 1]];
    const goesOn = last.some((at) => ends.some((end) => distance(at, end) < SAME_POINT_WITHIN));
    const { minX, maxX, ...rows } = boxOfPoints(line);
    const box = { ...rows, minX: minX - HALF_PEN, maxX: maxX + HALF_PEN };
    if (goesOn) strokes.push(union(strokes.pop() ?? box, box));
    else strokes.push(box);
    last = goesOn ? [...last, ...line] : line;
  }
  return strokes;
}

/** The text may have been written a little above its letters or below them, and smaller or larger. */
function frameOfLine(strokes: readonly Box[]): { readonly size: number; readonly feet: number } {
  const tall = strokes.filter(({ minY, maxY }) => maxY - minY > LEAST_HEIGHT);
  if (tall.length === 0) return { size: 1, feet: 0 };
  const height = quantile(
    tall.map(({ minY, maxY }) => maxY - minY),
    0.75,
  );
  return { size: height / CAPITALS, feet: quantile(tall.map(({ maxY }) => maxY)) };
}

interface Shape {
  readonly box: Box;
  /** The stroke behind its last one. */
  readonly next: number;
  readonly isApart: boolean;
}

/** What the strokes from one on may be together. */
function shapesFrom(strokes: readonly Box[], first: number): Shape[] {
  const shapes: Shape[] = [];
  const taken: Box[] = [];
  let box = strokes[first];
  for (let at = first; at < Math.min(strokes.length, first + MOST_STROKES); at++) {
    box = union(box, strokes[at]);
    if (box.maxX - box.minX > WIDEST && at > first) break;
    taken.push(strokes[at]);
    const inOrder = taken.toSorted((a, b) => a.minX - b.minX);
    let end = inOrder[0].maxX;
    const isApart = inOrder.some(({ minX, maxX }) => {
      const isBehind = minX > end;
      end = Math.max(end, maxX);
      return isBehind;
    });
    shapes.push({ box, next: at + 1, isApart });
  }
  return shapes;
}

/** Several letters may run into one another, and are then drawn as one. */
function costOfLook({ minX, minY, maxX, maxY }: Box, letters: readonly Letter[]): number {
  const width = letters.reduce((sum, letter) => sum + letter.width, USUAL_GAP * (letters.length - 1));
  const isNarrow = letters.length === 1 && OF_ANY_WIDTH.test(letters[0].sign) && maxX - minX < WIDEST_NARROW;
  const wider = isNarrow ? 0 : (maxX - minX - width) / (0.12 + 0.3 * width);
  const higher = -minY - Math.max(...letters.map(({ top }) => top));
  const lower = maxY - Math.max(...letters.map(({ bottom }) => bottom));
  const height = square(higher / SPREAD.height) + square(lower / SPREAD.height);
  return Math.min(COST.width, square(wider)) + Math.min(COST.height, height) + COST.joined * (letters.length - 1);
}

const costOfGap = (gap: number, isBlank: boolean): number =>
  isBlank
    ? beyond(-gap, -GAP.blank, SPREAD.blank) + beyond(gap, GAP.farApart, SPREAD.farApart)
    : beyond(gap, GAP.inWord, SPREAD.gap) + beyond(-gap, GAP.overlap, SPREAD.overlap);

/** The best way to find the letters of a text up to one of them, or to a sign behind it that the text lacks. */
interface Step {
  readonly cost: number;
  readonly before?: Step;
  readonly letters: readonly Letter[];
  readonly box: Box;
  /** The widest gap since the last letter. */
  readonly gap: number;
}

type Extent = Pick<Box, 'minX' | 'maxX'>;

export interface FoundText {
  /** Letter by letter, without underscores. */
  readonly words: readonly (readonly Extent[])[];
  /** What is drawn between the letters and not read by the text. */
  readonly signs: readonly Extent[];
}

/**
 * `lines` are all that is drawn on the line of the text, from its start on, and `width`
 * is that of the text as it is written.
 */
export function lettersInOrder(
  str: string,
  width: number,
  lines: readonly (readonly Point[])[],
  inkOf: InkOf,
): FoundText | undefined {
  const inks = new Map([...new Set(str)].map((sign) => [sign, inkOf(sign)]));
  const letters = [...str.matchAll(/\S+/g)].flatMap(([text], word) =>
    [...text.replaceAll('_', '')].flatMap((sign, i): Letter[] => {
      const ink = inks.get(sign);
      return ink ? [{ sign, word, isFirst: i === 0, ...ink }] : [];
    }),
  );
  const words: Extent[][] = [...str.matchAll(/\S+/g)].map(() => []);
  // A single letter looks like too many others, and what an underscore is by itself is a line.
  if (letters.length < 2 || words.some((_, i) => !letters.some(({ word }) => word === i))) return undefined;
  const drawn = strokesOf(lines);
  const { size, feet } = frameOfLine(drawn);
  const strokes = drawn.map(({ minX, minY, maxX, maxY }) => ({
    minX: minX / size,
    minY: (minY - feet) / size,
    maxX: maxX / size,
    maxY: (maxY - feet) / size,
  }));
  const shapes = strokes.map((_, first) => shapesFrom(strokes, first));
  const mostSigns = Math.floor(letters.length / LETTERS_FOR_A_SIGN);
  const most = MOST * letters.length + COST.sign * mostSigns + COST.cutOff;
  /** By how many letters have been found, and at which stroke the next one may begin. */
  const steps: (Step | undefined)[][] = Array.from({ length: letters.length + 1 }, () => []);

  const gaps = strokes.flatMap(({ minX }, i) =>
    i > 0 && minX > strokes[i - 1].maxX ? minX - strokes[i - 1].maxX : [],
  );
  const inWord = clamp(1.5 * (gaps.length > 0 ? quantile(gaps) : 0), GAP.cutOff, GAP.blank);
  /** The drawn word must not go on before the first letter, or behind the last. */
  const costOfCut = (gapTo: (box: Box) => number): number =>
    strokes.some((box) => gapTo(box) > 0 && gapTo(box) < inWord) ? COST.cutOff : 0;

  function take(before: Step | undefined, taken: readonly Letter[], { box, next }: Shape, count: number): void {
    const gap = before ? Math.max(before.gap, box.minX - before.box.maxX) : 0;
    const isSign = taken.length === 0;
    const costOfSign = COST.sign + (letters[count]?.isFirst ? 0 : COST.inWord);
    const costHere = isSign ? costOfSign : costOfLook(box, taken) + (before ? costOfGap(gap, taken[0].isFirst) : 0);
    const cost = (before?.cost ?? costOfCut(({ maxX }) => box.minX - maxX)) + costHere;
    if (cost > Math.min(most, steps[count][next]?.cost ?? Infinity)) return;
    steps[count][next] = { cost, before, letters: taken, box, gap: isSign ? gap : -Infinity };
  }

  function goOn(before: Step | undefined, count: number, at: number): void {
    const { word, sign } = letters[count];
    for (let end = count + 2; end <= count + MOST_JOINED && letters.at(end - 1)?.word === word; end++) {
      take(before, letters.slice(count, end), { box: strokes[at], next: at + 1, isApart: false }, end);
    }
    for (const shape of shapes[at]) {
      if (!shape.isApart || IN_PARTS.test(sign)) take(before, [letters[count]], shape, count + 1);
      if (!shape.isApart && before) take(before, [], shape, count);
    }
  }

  for (const at of strokes.keys()) goOn(undefined, 0, at);
  for (let count = 1; count < letters.length; count++) {
    for (let at = 0; at < strokes.length; at++) {
      const before = steps[count][at];
      if (before) goOn(before, count, at);
    }
  }

  const written = width / size;
  const found = steps[letters.length].flatMap((last) => {
    if (!last) return [];
    const chain: Step[] = [];
    for (let step: Step | undefined = last; step; step = step.before) chain.unshift(step);
    const signCount = chain.filter((step) => step.letters.length === 0).length;
    const [start, end] = [chain[0].box.minX, last.box.maxX];
    const shift = Math.min(Math.abs(start), Math.abs(end - written), Math.abs(start + end - written) / 2);
    const cost = last.cost + COST.shift * square(shift) + costOfCut((box) => box.minX - end);
    return signCount <= mostSigns ? [{ chain, cost, signCount }] : [];
  });
  const [best] = found.sort((a, b) => a.cost - b.cost);
  if (!best || best.cost > MOST * letters.length + COST.sign * best.signCount) return undefined;

  for (const { box, letters: taken } of best.chain) {
    const scale = (size * (box.maxX - box.minX)) / taken.reduce((sum, letter) => sum + letter.width, 0);
    let end = size * box.minX;
    for (const { word, width: usual } of taken) {
      const start = end;
      end += scale * usual;
      words[word].push({ minX: start, maxX: end });
    }
  }
  const signs = best.chain.flatMap(({ letters: { length }, box: { minX, maxX } }) =>
    length === 0 ? { minX: size * minX, maxX: size * maxX } : [],
  );
  return { words, signs };
}
