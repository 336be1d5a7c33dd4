/**
 * Finds the letters of a text among what is drawn along its line, whatever face they have: they come in the order of the
 * text, are about as large as in any other face, stand further apart where it has a blank, and mostly lie where it is written.
 */
import { type Box, boxCorners, boxOfPoints, distance, type Point } from '#core/geometry';
import { median } from '#core/numbers';
import { isLetterLike } from '../letters/painted-letters';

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
const WIDEST = 1.5;
/** As narrow as a stroke in one face, and with serifs in another. */
const OF_ANY_WIDTH = /[-_()1Iijl|!/]/;
const WIDEST_NARROW = 0.7;
/** Drawn in parts that stand side by side. */
const IN_PARTS = /["%‰”“]/;
const LEAST_ROOM = 0.5;
const MOST_STROKES = 9;
const LETTERS_FOR_A_SIGN = 4;

/** What a letter costs that looks otherwise by as much as it may in another face is 1. */
const COST = { width: 1.5, height: 4, sign: 2, inWord: 1, leftBehind: 0.2 };
const MOST = { each: 0.9, text: 0.3 };
const SPREAD = { height: 0.25, gap: 0.4, overlap: 0.2, blank: 0.2, farApart: 2 };
const GAP = { overlap: 0.1, inWord: 0.25, blank: 0.4, farApart: 1.5 };
/** Of the distance from where the text is written. A single letter looks like too many others further off. */
const SHIFT = { letter: 1.5, text: 0.7, width: 0.5 };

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
    if (box.maxX - box.minX > WIDEST) break;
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

function costOfLook({ minX, minY, maxX, maxY }: Box, { sign, width, top, bottom }: Letter): number {
  const isNarrow = OF_ANY_WIDTH.test(sign) && maxX - minX < WIDEST_NARROW;
  const wider = isNarrow ? 0 : (maxX - minX - width) / (0.12 + 0.3 * width);
  const height = square((-minY - top) / SPREAD.height) + square((maxY - bottom) / SPREAD.height);
  return Math.min(COST.width, square(wider)) + Math.min(COST.height, height);
}

/** Around a narrow letter, which a plotter gives as much room as any other. */
const spareRoom = ({ minX, maxX }: Box): number => Math.max(0, LEAST_ROOM - (maxX - minX)) / 2;

function costOfGap(last: Box, next: Box, isBlank: boolean): number {
  const gap = next.minX - last.maxX;
  if (isBlank) return beyond(-gap, -GAP.blank, SPREAD.blank) + beyond(gap, GAP.farApart, SPREAD.farApart);
  const apart = gap - spareRoom(last) - spareRoom(next);
  return beyond(apart, GAP.inWord, SPREAD.gap) + beyond(-gap, GAP.overlap, SPREAD.overlap);
}

/** The best way to find the letters of a text up to one of them, or to a sign behind it that the text lacks. */
interface Step {
  readonly cost: number;
  readonly before?: Step;
  readonly letter?: Letter;
  readonly box: Box;
}

function costOfPlace({ minX, maxX }: Pick<Box, 'minX' | 'maxX'>, width: number, isLetter: boolean): number {
  const middle = Math.abs(minX + maxX - width) / 2;
  if (isLetter) return SHIFT.letter * middle;
  const shift = Math.min(Math.abs(minX), Math.abs(maxX - width), middle);
  return SHIFT.text * shift + SHIFT.width * square((maxX - minX) / width - 1);
}

export interface FoundText {
  /** Letter by letter. */
  readonly words: readonly (readonly Box[])[];
  /** What is drawn between the letters and not read by the text. */
  readonly signs: readonly Box[];
  /** How far the letters stand below the baseline. */
  readonly foot: number;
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
  const words = str.trim().split(/\s+/);
  const letters = words.flatMap((text, word) =>
    [...text].map((sign, i): Letter => ({ sign, word, isFirst: i === 0, ...inkOf(sign) })),
  );
  // Only a whole stroke tells a letter from what is near: the ends of a bracket lie where no other letter reaches.
  const strokes = strokesOf(lines).filter((stroke) => isLetterLike(stroke, { str, w: width, h: 1 }));
  const shapes = strokes.map((_, first) => shapesFrom(strokes, first));
  /** By how many letters have been found, and at which stroke the next one may begin. */
  const steps: (Step | undefined)[][] = Array.from({ length: letters.length + 1 }, () => []);
  const take = (count: number, next: number, step: Step): void => {
    if (step.cost < (steps[count][next]?.cost ?? Infinity)) steps[count][next] = step;
  };
  for (const [count, letter] of letters.entries()) {
    for (const at of strokes.keys()) {
      const before = steps[count][at];
      if (count > 0 && !before) continue;
      for (const { box, next, isApart } of shapes[at]) {
        if (isApart && !IN_PARTS.test(letter.sign)) continue;
        const gap = before?.letter ? costOfGap(before.box, box, letter.isFirst) : 0;
        const cost = (before?.cost ?? 0) + gap + costOfLook(box, letter);
        take(count + 1, next, { cost, before, letter, box });
        const isSignBefore = before && !before.letter;
        if (!before || isSignBefore) continue;
        take(count, next, { cost: before.cost + COST.sign + (letter.isFirst ? 0 : COST.inWord), before, box });
      }
    }
  }

  /** What is drawn next and stands as close as a letter, is one of the text as a rule. */
  const isNextOfWord = ({ box }: Step, next?: Box): boolean =>
    next !== undefined && next.minX > box.minX && next.minX - box.maxX < GAP.inWord;
  const found = steps[letters.length].flatMap((last, next) => {
    if (!last) return [];
    const chain: Step[] = [];
    for (let step: Step | undefined = last; step; step = step.before) chain.unshift(step);
    const signs = chain.filter((step) => !step.letter).map(({ box }) => box);
    const extent = { minX: chain[0].box.minX, maxX: last.box.maxX };
    const leftBehind = isNextOfWord(last, strokes[next]) ? COST.leftBehind : 0;
    const cost = last.cost + costOfPlace(extent, width, letters.length === 1) + leftBehind;
    const most = MOST.text + MOST.each * letters.length + COST.sign * signs.length;
    return cost < most && signs.length <= letters.length / LETTERS_FOR_A_SIGN ? [{ chain, signs, cost }] : [];
  });
  const [best] = found.sort((a, b) => a.cost - b.cost);
  return (
    best && {
      words: words.map((_, word) => best.chain.flatMap(({ letter, box }) => (letter?.word === word ? box : []))),
      signs: best.signs,
      foot: median(best.chain.flatMap(({ letter, box }) => (letter ? box.maxY - letter.bottom : []))),
    }
  );
}
