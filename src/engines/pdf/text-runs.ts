/** The text of a page as geometry: runs of letters on their baselines. */
import { type Box, type Point, toDegrees } from '#core/geometry';
import {
  determinant,
  invert,
  type Matrix,
  multiply,
  rotation,
  scaling,
  sequence,
  toMatrix,
  transformPoint,
  translation,
} from '#core/matrix';
import type { CoveredText } from './covered-text';

/** A stretch of baseline that starts at (`x`, `base`) and is `w` long, with letters of size `h` on it. */
export interface Run {
  readonly x: number;
  readonly base: number;
  readonly w: number;
  readonly h: number;
  /** The direction of reading in degrees, clockwise from left-to-right. */
  readonly angle?: number;
  readonly mirrored?: boolean;
}

/** A run with what it reads. */
export interface Lettered extends Run {
  readonly str: string;
}

export interface FontFlags {
  /** The generic family, where it is known better than the renderer has it. */
  readonly fam?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  /** Its letters had to be saved as a picture, under a hidden text. */
  readonly isPicture?: boolean;
}

/** A part of a text, between two of its gaps. */
export interface TextPart {
  /** Its first letter, and the end of its last one, among those of the whole text. */
  readonly start: number;
  readonly end: number;
  /** Along the run, in its units. */
  readonly x: number;
  readonly w: number;
}

/** A run in its lettering. */
export interface SetText extends Lettered, FontFlags {
  /** The renderer's generic family, such as "serif". */
  readonly fam: string;
  /** It was read from the picture of a scan, and lies over it unseen. */
  readonly isRecognised?: boolean;
  /** Nothing of it is painted. */
  readonly isHidden?: boolean;
  /** What stands between its letters beside their own widths. */
  readonly spacing?: number;
  /** Its first letter is the last one along the run. */
  readonly isRightToLeft?: boolean;
  /** Unless it is all one. */
  readonly parts?: readonly TextPart[];
}

export interface ContentItem extends SetText {
  /** Its place among all texts of the renderer's, blank ones included. */
  readonly index: number;
  /** What has been covered since the text was drawn, on the whole page. */
  readonly coveredSince: readonly Run[];
  /** As the file has it, when it lies beside its letters. */
  readonly written?: SetText;
  /** In the plane of the run: where its letters are drawn, if that was found out. */
  readonly letters?: readonly Box[];
  /** A name for searching, for which no letters are drawn. */
  readonly isUnseen?: boolean;
  /** Along the run: where more or other letters are drawn than it reads. */
  readonly untold?: readonly Pick<TextPart, 'x' | 'w'>[];
}

/** Where a text reads a blank. */
export interface TextGap {
  /** Which of the text's blanks it is. */
  readonly blank: number;
  /** Along the text, in its units. */
  readonly from: number;
  readonly to: number;
  /** The file has a blank there. */
  readonly isBlank?: boolean;
  /** What follows is placed by itself. */
  readonly isApart: boolean;
}

/** As the renderer gives it. */
export interface RendererText {
  readonly str: string;
  readonly dir?: string;
  readonly transform: readonly number[];
  readonly width: number;
  readonly height: number;
  readonly fontName: string;
  readonly isRecognised?: boolean;
  readonly isHidden?: boolean;
  /** Between the letters of a text that is set wider. */
  readonly spacing?: number;
  readonly gaps?: readonly TextGap[];
}

/** The renderer's texts of a page, and those that saved edits have covered. */
export interface PageContent<T extends RendererText = RendererText> {
  readonly items: T[];
  readonly styles: Readonly<Record<string, { fontFamily: string; vertical: boolean }>>;
  readonly covered?: readonly CoveredText[];
}

export const DEFAULT_RUN_SIZE = 12;
/** The width of an average letter, in letter sizes. */
export const AVERAGE_ADVANCE = 0.55;
export const MIN_WORD_WIDTH = 4;

/** From the run's own plane (x along the baseline, y below it) to the page. */
export const frameOf = ({ x, base, angle = 0, mirrored }: Run): Matrix =>
  sequence(scaling(1, mirrored ? -1 : 1), rotation(angle), translation(x, base));

/** Maps the unit square onto the run: along its baseline, and from there across a line. */
export const areaOfRun = (run: Run): Matrix => multiply(frameOf(run), scaling(run.w, run.h));

const runOfArea = (area: Matrix): Run => {
  const [a, b, c, d, x, base] = area;
  const angle = toDegrees(Math.atan2(b, a));
  return { x, base, w: Math.hypot(a, b), h: Math.hypot(c, d), angle, mirrored: determinant(area) < 0 };
};

export const pointOnRun = (run: Run, along: number, below: number): Point =>
  transformPoint(frameOf(run), { x: along, y: below });

export const intoRun = (run: Run, { x, y }: Point): Point =>
  run.angle || run.mirrored ? transformPoint(invert(frameOf(run)), { x, y }) : { x: x - run.x, y: y - run.base };

/**
 * On the same line, and so close behind the run that it begins before its end, as a tolerance does behind its size, or the
 * next cell of a table behind a value that is too long for its own.
 */
function isBehind(run: Run, other: Run): boolean {
  const { x } = intoRun(run, { x: other.x, y: other.base });
  const overrun = x + other.w - run.w;
  // A short word may have been given more than its own width.
  return x > 0.1 * run.h && x < run.w && overrun > Math.min(other.w / 2, Math.max(MIN_WORD_WIDTH, run.h / 4));
}

/** On the run's own baseline, between its ends. */
export function beginsOn(run: Run, other: Run): boolean {
  const { x, y } = intoRun(run, { x: other.x, y: other.base });
  return x >= -0.1 * run.h && x < run.w && Math.abs(y) < 0.1 * run.h;
}

export const isPartOf = (run: Run, word: Run): boolean => beginsOn(run, word) && !isBehind(run, word);

/** The width of a text in the lettering of a run, in any unit. */
export type Measure = (item: SetText, text: string) => number;

/**
 * How far along a part of the run its letter `at` begins, or ends when it is the last one. The renderer tells only the
 * width of a whole part, which is shared out as `measure` has its letters.
 */
function alongPart(item: SetText, part: TextPart, at: number, measure: Measure): number {
  const { str, spacing = 0 } = item;
  const { start, end, x, w } = part;
  const scale = (w - spacing * (end - start - 1)) / (measure(item, str.slice(start, end)) || 1);
  return x + scale * measure(item, str.slice(start, at)) + spacing * (at - start);
}

function partAt({ str, w, parts = [] }: SetText, letter: number): TextPart {
  return parts.findLast((part) => part.start <= letter) ?? { start: 0, end: str.length, x: 0, w };
}

/** How far along the run one of its letters begins, or a blank where the letter before it ends. */
export const alongRun = (item: SetText, letter: number, measure: Measure): number =>
  alongPart(item, partAt(item, letter), letter, measure);

export function partOfRun(item: SetText, start: number, length: number, minWidth: number, measure: Measure): Run {
  const { w, h, angle, mirrored, isRightToLeft, spacing = 0 } = item;
  const end = start + length;
  const from = alongRun(item, start, measure);
  const to = alongPart(item, partAt(item, Math.max(start, end - 1)), end, measure) - spacing;
  const { x, y } = pointOnRun(item, isRightToLeft ? w - to : from, 0);
  return { x, base: y, w: Math.max(minWidth, to - from), h, angle, mirrored };
}

/** The run from one letter up to another. */
export function cutOut<T extends SetText>(item: T, start: number, end: number, measure: Measure): T {
  const cut = partOfRun(item, start, end - start, 0, measure);
  const parts = item.parts?.flatMap((part) => {
    const [first, last] = [Math.max(start, part.start), Math.min(end, part.end)];
    if (first >= last) return [];
    const run = partOfRun(item, first, last - first, 0, measure);
    return { ...part, start: first - start, end: last - start, x: intoRun(cut, { x: run.x, y: run.base }).x, w: run.w };
  });
  return { ...item, ...cut, str: item.str.slice(start, end), parts };
}

/** What a letter arrives as that its font does not name. */
const UNNAMED_LETTER = /(?!\s)[\p{Cc}\p{Co}]/u;

/** Nothing tells what they look like, so they cannot be set anew. */
export const hasUnnamedLetters = (text: string): boolean => UNNAMED_LETTER.test(text);

/** Blanks to fill in, leaders, and the borders of a table that is set in letters. Other values stand on and between them. */
const RULE = /^(_{3,}|\.{4,}|\|)$/;
const WORD_OR_RULE = /_{3,}|\.{4,}|(?:(?!_{3}|\.{4})\S)+/g;

const kindOf = (word: string): string => (hasUnnamedLetters(word) ? 'unnamed' : RULE.test(word) ? 'rule' : 'text');

/** A run in the pieces that are edited by themselves. Those with unnamed letters stand apart, and so do blanks and borders. */
export function editablePieces<T extends SetText>(item: T, measure: Measure): T[] {
  const words = [...item.str.matchAll(WORD_OR_RULE)].map(({ 0: word, index }) => ({
    start: index,
    end: index + word.length,
    // Some plotters begin a text with the bracket that closes the one before.
    kind: index === 0 && word === ')' ? 'rule' : kindOf(word),
  }));
  const firsts = words.flatMap(({ kind }, i) => (i > 0 && kind === words[i - 1].kind ? [] : i));
  if (firsts.length < 2) return [item];
  return firsts.map((first, i) => {
    const last = (firsts.at(i + 1) ?? words.length) - 1;
    return cutOut(item, words[first].start, words[last].end, measure);
  });
}

/** Short words are given a width that can be hit, unless `minWidth` says otherwise. */
export function wordsOf<T extends SetText>(
  item: T,
  measure: Measure,
  minWidth = MIN_WORD_WIDTH,
): (SetText & { readonly parentItem: T })[] {
  const { str, fam, spacing, isRightToLeft, bold, italic } = item;
  return [...str.matchAll(/\S+/g)].map(({ 0: word, index }) => ({
    ...partOfRun(item, index, word.length, minWidth, measure),
    str: word,
    fam,
    spacing,
    isRightToLeft,
    bold,
    italic,
    parentItem: item,
  }));
}

function partsOf({ str, width, gaps = [] }: RendererText, scale: number): TextPart[] | undefined {
  if (gaps.length === 0) return undefined;
  const blanks = [...str.matchAll(/ /g)].map(({ index }) => index);
  return [undefined, ...gaps].map((gap, i) => {
    const [x, next] = [gap?.to ?? 0, gaps.at(i)];
    return {
      start: gap ? blanks[gap.blank] + 1 : 0,
      end: next ? blanks[next.blank] : str.length,
      x: x * scale,
      w: ((next?.from ?? width) - x) * scale,
    };
  });
}

/** The runs that are not blank. `transform` takes the page's own space to that of the runs. */
export function readItems(
  { items, styles, covered = [] }: PageContent,
  transform: readonly number[],
  flagsOf: (fontName: string) => FontFlags = () => ({}),
): ContentItem[] {
  const scale = Math.hypot(transform[0], transform[1]);
  const coveredRuns = covered.map(({ area, before }) => ({
    run: runOfArea(multiply(toMatrix(transform), area)),
    before,
  }));
  return items.flatMap((item, index) => {
    if (!item.str.trim()) return [];
    const matrix = multiply(toMatrix(transform), toMatrix(item.transform));
    const [a, b, c, d, x, base] = matrix;
    const style = styles[item.fontName];
    const h = Math.hypot(c, d) || Math.hypot(a, b) || DEFAULT_RUN_SIZE;
    const length = style?.vertical ? item.height : item.width;
    // Text space has y up and the page as shown y down, so plain text has a negative determinant.
    const mirrored = determinant(matrix) > 0;
    return {
      index,
      str: item.str,
      x,
      base,
      w: length * scale || item.str.length * h * AVERAGE_ADVANCE,
      h,
      angle: toDegrees(Math.atan2(b, a)) + (style?.vertical ? 90 : 0),
      mirrored,
      isRecognised: item.isRecognised,
      isHidden: item.isHidden,
      // Recognised words are mirrored in place of being written backwards.
      isRightToLeft: item.dir === 'rtl' && !mirrored,
      fam: style?.fontFamily || 'sans-serif',
      spacing: item.spacing && item.spacing * scale,
      parts: partsOf(item, scale),
      ...flagsOf(item.fontName),
      coveredSince: coveredRuns.flatMap(({ run, before }) => (index < before ? run : [])),
    };
  });
}

/** The other way round, as far as it tells a text's place. `transform` takes the space of the run to the page's own. */
export function asRendererText(run: Lettered, transform: Matrix): Omit<RendererText, 'fontName'> {
  const matrix = multiply(transform, multiply(frameOf(run), scaling(run.h, -run.h)));
  const height = Math.hypot(matrix[0], matrix[1]);
  return { str: run.str, transform: matrix, width: (run.w / run.h) * height, height };
}

/** The standard family that stands in for a run's font. */
export function famOf({ fam }: { fam: string }): string {
  if (fam.includes('serif') && !fam.includes('sans')) return 'Times';
  return fam.includes('mono') ? 'Courier' : 'Helvetica';
}
