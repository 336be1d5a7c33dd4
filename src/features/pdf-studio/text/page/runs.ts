/** The page's own text as geometry, in points of the page as shown. */

import { type Box, boxContains, boxToRect, clamp, type Point, type Rect, rectToBox } from '#core/geometry';
import { invert, transformBox } from '#core/matrix';
import { roundTo } from '#core/numbers';
import { DEFAULT_RUN_SIZE, frameOf, intoRun, type Lettered, type Run, type SetText } from '#engines/pdf/text-runs';
import type { TextAnn } from '../../annotations/types';

export interface TextItem extends SetText {
  /** The run that a word was cut from. */
  readonly parentItem?: TextItem;
  /** The markup that an edit has set in place of the page's own text. */
  readonly placed?: TextAnn;
  /** The place of page text among all texts of the renderer's, blank ones included. */
  readonly index?: number;
  /** Which it is of the pieces that edits have left of that text. */
  readonly piece?: number;
  /** What has been covered since the text was drawn, on the whole page. */
  readonly coveredSince?: readonly Run[];
  /** As the file has it, when it lies beside its letters. */
  readonly written?: SetText;
  /** A name for searching, for which no letters are drawn. */
  readonly isUnseen?: boolean;
  /** Ink and paper, once they have been sampled. */
  pdfColor?: string;
  pdfBgColor?: string;
}

/** How far a box reaches around a run: above and below the baseline in letter sizes, beyond its ends in points. */
export interface Band {
  readonly above: number;
  readonly below: number;
  readonly before?: number;
  readonly after?: number;
}

/** Recognised text of a scan is rarely quite level. */
const UPRIGHT_WITHIN_DEGREES = 1;

/** Underscores do not count: drawn ones run into the letters beside them. */
export const lettersIn = ({ str }: Lettered): number => str.replace(/[\s_]/g, '').length;

export const wordsIn = (text: string): string[] => text.trim().split(/\s+/);

export const isUpright = ({ angle = 0, mirrored }: Run): boolean =>
  Math.abs(angle) <= UPRIGHT_WITHIN_DEGREES && !mirrored;

const SAME_DIRECTION_WITHIN_DEGREES = 5;

export function readsAlike(a: Run, b: Run): boolean {
  const turn = Math.abs((a.angle ?? 0) - (b.angle ?? 0)) % 360;
  return Math.min(turn, 360 - turn) < SAME_DIRECTION_WITHIN_DEGREES && Boolean(a.mirrored) === Boolean(b.mirrored);
}

const bandBox = ({ w, h }: Run, { above, below, before = 0, after = 0 }: Band): Box => ({
  minX: -before,
  minY: -above * h,
  maxX: w + after,
  maxY: below * h,
});

/** The upright rectangle around a band of the run. */
export const boundsOfRun = (run: Run, band: Band): Rect => boxToRect(transformBox(frameOf(run), bandBox(run, band)));

/** A point inside `band` hits at once; failing that, the nearest run closer than `nearest` points does. */
export interface RunReach {
  readonly band: Band;
  readonly nearest: number;
}

export const ITEM_REACH: RunReach = { band: { above: 1.05, below: 0.45, before: 4, after: 6 }, nearest: 14 };
export const WORD_REACH: RunReach = { band: { above: 1.02, below: 0.35, before: 3, after: 3 }, nearest: 12 };
const LETTER_BAND: Band = { above: 0.9, below: 0.25 };
/** The letters of the rows above and below are outside. */
export const CAPITALS: Band = { above: 0.72, below: 0 };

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

/** Of two texts that lie over one another: a stamp across a drawing, or a misread row of a scan, hides what is under it. */
const MUCH_LARGER = 1.5;

/** Of several that are as near, the one drawn last, unless it is much larger. */
export function runAt<R extends Run>(runs: readonly R[], at: Point, { band, nearest }: RunReach): R | null {
  const under = runs.filter((run) => boxContains(bandBox(run, band), intoRun(run, at)));
  const near = under.length > 0 ? under : runs.filter((run) => distanceToRun(run, at) < nearest);
  let best: R | null = null;
  let least = Infinity;
  for (const run of near) {
    const { x, y } = offsetFromRun(run, at, CAPITALS);
    const distance = Math.hypot(x, ACROSS_WEIGHT * y);
    const isTaken = distance < least || (distance === least && run.h < MUCH_LARGER * (best?.h ?? 0));
    if (isTaken) [best, least] = [run, distance];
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

export const sizeOfRun = ({ h }: Run): number => roundTo(h || DEFAULT_RUN_SIZE, 2);
