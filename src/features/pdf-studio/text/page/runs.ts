/** The page's own text as geometry, in points of the page as shown. */

import type { TextItem as RendererText, TextContent } from 'pdfjs-dist/types/src/display/api';
import { type Box, boxContains, boxToRect, clamp, type Point, type Rect, rectToBox, toDegrees } from '#core/geometry';
import {
  determinant,
  invert,
  type Matrix,
  multiply,
  rotation,
  scaling,
  sequence,
  toMatrix,
  transformBox,
  transformPoint,
  translation,
} from '#core/matrix';
import { roundTo } from '#core/numbers';
import type { CoveredText } from '#engines/pdf/covered-text';
import type { TextAnn } from '../../annotations/types';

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
  readonly bold?: boolean;
  readonly italic?: boolean;
  /** Its letters had to be saved as a picture, under a hidden text. */
  readonly isPicture?: boolean;
}

export interface TextItem extends Lettered, FontFlags {
  /** The renderer's generic family, such as "serif". */
  readonly fam: string;
  /** The run that a word was cut from. */
  readonly parentItem?: TextItem;
  /** The markup that an edit has set in place of the page's own text. */
  readonly placed?: TextAnn;
  /** The place of page text among all texts of the renderer's, blank ones included. */
  readonly index?: number;
  /** What has been covered since the text was drawn, on the whole page. */
  readonly coveredSince?: readonly Run[];
  /** Ink and paper, once they have been sampled. */
  pdfColor?: string;
  pdfBgColor?: string;
}

export interface ContentItem extends TextItem {
  readonly index: number;
}

/** The renderer's texts of a page, and those that saved edits have covered. */
export interface PageContent extends Pick<TextContent, 'styles'> {
  readonly items: RendererText[];
  readonly covered?: readonly CoveredText[];
}

/** How far a box reaches around a run: above and below the baseline in letter sizes, beyond its ends in points. */
export interface Band {
  readonly above: number;
  readonly below: number;
  readonly before?: number;
  readonly after?: number;
}

export const DEFAULT_RUN_SIZE = 12;
/** The width of an average letter, in letter sizes. */
export const AVERAGE_ADVANCE = 0.55;
export const MIN_WORD_WIDTH = 4;
/** Recognised text of a scan is rarely quite level. */
const UPRIGHT_WITHIN_DEGREES = 1;

/** Underscores do not count: drawn ones run into the letters beside them. */
export const lettersIn = ({ str }: Lettered): number => str.replace(/[\s_]/g, '').length;

export const isUpright = ({ angle = 0, mirrored }: Run): boolean =>
  Math.abs(angle) <= UPRIGHT_WITHIN_DEGREES && !mirrored;

/** From the run's own plane (x along the baseline, y below it) to the page. */
const frameOf = ({ x, base, angle = 0, mirrored }: Run): Matrix =>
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

/** On the same line, and so close behind the run that it begins before its end, as a tolerance does behind its size. */
export function isBehind(run: Run, other: Run): boolean {
  const { x } = intoRun(run, { x: other.x, y: other.base });
  return x > 0.1 * run.h && x < run.w && x + other.w / 2 > run.w;
}

/** It begins on the run's own baseline, between its ends. */
export function isPartOf(run: Run, word: Run): boolean {
  const { x, y } = intoRun(run, { x: word.x, y: word.base });
  return x >= -0.1 * run.h && x < run.w && Math.abs(y) < 0.1 * run.h && !isBehind(run, word);
}

const bandBox = ({ w, h }: Run, { above, below, before = 0, after = 0 }: Band): Box => ({
  minX: -before,
  minY: -above * h,
  maxX: w + after,
  maxY: below * h,
});

/** The upright rectangle around a band of the run. */
export const boundsOfRun = (run: Run, band: Band): Rect => boxToRect(transformBox(frameOf(run), bandBox(run, band)));

/** The width of a text in the lettering of a run, in any unit. */
export type Measure = (item: TextItem, text: string) => number;

/** The renderer tells only the width of a whole run, which is shared out as `measure` has its letters. */
export function partOfRun(item: TextItem, start: number, length: number, minWidth: number, measure: Measure): Run {
  const scale = item.w / (measure(item, item.str) || 1);
  const widthOf = (from: number, to: number): number => scale * measure(item, item.str.slice(from, to));
  const { x, y } = pointOnRun(item, widthOf(0, start), 0);
  const { h, angle, mirrored } = item;
  return { x, base: y, w: Math.max(minWidth, widthOf(start, start + length)), h, angle, mirrored };
}

/** The runs that are not blank. `transform` is that of the page's viewport at scale 1. */
export function readItems(
  content: PageContent,
  transform: readonly number[],
  flagsOf: (fontName: string) => FontFlags = () => ({}),
): ContentItem[] {
  const scale = Math.hypot(transform[0], transform[1]);
  const covered = (content.covered ?? []).map(({ area, before }) => ({
    run: runOfArea(multiply(toMatrix(transform), area)),
    before,
  }));
  return content.items.flatMap((item, index) => {
    if (!item.str.trim()) return [];
    const matrix = multiply(toMatrix(transform), toMatrix(item.transform));
    const [a, b, c, d, x, base] = matrix;
    const style = content.styles[item.fontName];
    const h = Math.hypot(c, d) || Math.hypot(a, b) || DEFAULT_RUN_SIZE;
    const length = style?.vertical ? item.height : item.width;
    return {
      index,
      str: item.str,
      x,
      base,
      w: length * scale || item.str.length * h * AVERAGE_ADVANCE,
      h,
      angle: toDegrees(Math.atan2(b, a)) + (style?.vertical ? 90 : 0),
      // Text space has y up and the page as shown y down, so plain text has a negative determinant.
      mirrored: determinant(matrix) > 0,
      fam: style?.fontFamily || 'sans-serif',
      ...flagsOf(item.fontName),
      coveredSince: covered.flatMap(({ run, before }) => (index < before ? run : [])),
    };
  });
}

/** Short words are given a width that can be hit, unless `minWidth` says otherwise. */
export function wordsOf(item: TextItem, measure: Measure, minWidth = MIN_WORD_WIDTH): TextItem[] {
  const { str, fam, bold, italic } = item;
  return [...str.matchAll(/\S+/g)].map(({ 0: word, index }) => ({
    ...partOfRun(item, index, word.length, minWidth, measure),
    str: word,
    fam,
    bold,
    italic,
    parentItem: item,
  }));
}

/** A point inside `band` hits at once; failing that, the nearest run closer than `nearest` points does. */
export interface RunReach {
  readonly band: Band;
  readonly nearest: number;
}

export const ITEM_REACH: RunReach = { band: { above: 1.05, below: 0.45, before: 4, after: 6 }, nearest: 14 };
export const WORD_REACH: RunReach = { band: { above: 1.02, below: 0.35, before: 3, after: 3 }, nearest: 12 };
const LETTER_BAND: Band = { above: 0.9, below: 0.25 };

/** How far a point is beyond the run's ends, and above or below its letters. */
function offsetFromRun(run: Run, at: Point, band = LETTER_BAND): Point {
  const { x, y } = intoRun(run, at);
  const { minX, minY, maxX, maxY } = bandBox(run, band);
  return { x: x - clamp(x, minX, maxX), y: y - clamp(y, minY, maxY) };
}

export function distanceToRun(run: Run, at: Point, band?: Band): number {
  const { x, y } = offsetFromRun(run, at, band);
  return Math.hypot(x, y);
}

/** Beside the end of a line the pointer may be closer to a longer one above or below. */
const ACROSS_WEIGHT = 3;

/** Of several that are as near, the one drawn last. */
export function runAt<R extends Run>(runs: readonly R[], at: Point, { band, nearest }: RunReach): R | null {
  const under = runs.filter((run) => boxContains(bandBox(run, band), intoRun(run, at)));
  const near = under.length > 0 ? under : runs.filter((run) => distanceToRun(run, at) < nearest);
  let best: R | null = null;
  let least = Infinity;
  for (const run of near) {
    const { x, y } = offsetFromRun(run, at);
    const distance = Math.hypot(x, ACROSS_WEIGHT * y);
    if (distance <= least) [best, least] = [run, distance];
  }
  return best;
}

const COVERED_BAND: Band = { above: 0.85, below: 0.25 };
const COVERED_WIDTH = 1;
const COVERED_HEIGHT_SHARE = 0.35;

function isCovered(run: Run, area: Rect): boolean {
  const band = bandBox(run, COVERED_BAND);
  const box = transformBox(invert(frameOf(run)), rectToBox(area));
  const along = Math.min(band.maxX, box.maxX) - Math.max(band.minX, box.minX);
  const across = Math.min(band.maxY, box.maxY) - Math.max(band.minY, box.minY);
  return along > COVERED_WIDTH && across > COVERED_HEIGHT_SHARE * run.h;
}

const byReadingOrder = (a: Run, b: Run): number => (Math.abs(a.base - b.base) < a.h / 2 ? a.x - b.x : a.base - b.base);

export const runsIn = <R extends Run>(runs: readonly R[], areas: readonly Rect[]): R[] =>
  runs.filter((run) => areas.some((area) => isCovered(run, area))).sort(byReadingOrder);

/** The standard family that stands in for a run's font. */
export function famOf({ fam }: { fam: string }): string {
  if (fam.includes('serif') && !fam.includes('sans')) return 'Times';
  return fam.includes('mono') ? 'Courier' : 'Helvetica';
}

export const sizeOfRun = ({ h }: Run): number => roundTo(h || DEFAULT_RUN_SIZE, 2);
