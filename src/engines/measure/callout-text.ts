/**
 * What a drawing asks for at a point. Many programs write one dimension as several texts: its size, the sign, the tolerance,
 * or two deviations one above the other.
 */
import { normalizeDegrees, type Point } from '#core/geometry';
import { intoRun, type Lettered } from '#engines/pdf/text-runs';

/** All in letter sizes. */
const REACH = 1.5;
const LONGEST_CALLOUT = 30;
const WORD_GAP = 1;
const BLANK = 0.3;
/** Two figures that are closer than this are one number in two pieces. */
const TOUCHING = 0.1;
const SAME_LINE = 0.25;
const SAME_SIGN = 0.7;
const DEVIATIONS = { gap: 0.8, spread: 1.5 };
const CAPITAL = { above: 0.9, below: 0.25 };

const PARALLEL_WITHIN_DEGREES = 3;
const MOST_UNLIKE_SIZES = 1.35;

/** A text beside another one, in the letter sizes of that one and along its line. */
interface Part {
  readonly text: Lettered;
  readonly str: string;
  readonly start: number;
  readonly end: number;
  /** Of its baseline, below the line. */
  readonly drop: number;
  readonly size: number;
}

/** The two bytes that "±" has in Chinese fonts, as letters of a Western one. */
const MISREAD_PLUS_MINUS = /^(?:°¿|¡À)$/;
const SIGN = /^[^\p{L}\d]+$/u;
const COUNT = /^\d+[x×]$/i;
const ENDS_SIZE = /\d[°"')]?$/;
const BEGINS_SIZE = /^(?:[⌀Ø∅Φ□]|n$|[(R]*\.?\d)/;
const DEVIATION = /^(?:[+−–-]\s*[\d.,]+|0(?:[.,]0+)?)$/;

function distanceTo(text: Lettered, at: Point): number {
  const { x, y } = intoRun(text, at);
  const above = -y - CAPITAL.above * text.h;
  const below = y - CAPITAL.below * text.h;
  return Math.hypot(Math.max(-x, x - text.w, 0), Math.max(above, below, 0)) / text.h;
}

function distanceToMiddle(text: Lettered, at: Point): number {
  const { x, y } = intoRun(text, at);
  return Math.hypot(x - text.w / 2, y + ((CAPITAL.above - CAPITAL.below) * text.h) / 2);
}

/** Signs that the lettering of a plotter lacks are drawn over hidden ones, those of one callout perhaps as one text. */
const isDrawnAgain = ({ str, x, base, h }: Lettered, index: number, texts: readonly Lettered[]): boolean =>
  SIGN.test(str) &&
  (/\S\s+\S/.test(str) ||
    texts.some(
      (other, i) => i > index && other.str === str && Math.hypot(other.x - x, other.base - base) < SAME_SIGN * h,
    ));

function partsAlong(line: Lettered, texts: readonly Lettered[]): Part[] {
  return texts.flatMap((text) => {
    const turn = normalizeDegrees((text.angle ?? 0) - (line.angle ?? 0) + PARALLEL_WITHIN_DEGREES);
    if (turn > 2 * PARALLEL_WITHIN_DEGREES || text.mirrored !== line.mirrored) return [];
    const { x, y } = intoRun(line, { x: text.x, y: text.base });
    const [start, drop, size, width] = [x, y, text.h, text.w].map((length) => length / line.h);
    // A note of a DXF drawing is one text with line breaks, and "±.005" above "2 PLACES" is no "±.0052".
    const str = text.str.trim().replace(/\s+/g, ' ').replace(MISREAD_PLUS_MINUS, '±');
    return { text, str, start, end: start + width, drop, size };
  });
}

/** Two sizes that stand close together are two dimensions. */
function areApart(left: Part, right: Part): boolean {
  const gap = right.start - left.end;
  return (
    Math.abs(gap) > WORD_GAP || (Math.abs(gap) > TOUCHING && ENDS_SIZE.test(left.str) && BEGINS_SIZE.test(right.str))
  );
}

/** The upper and the lower deviation right behind a size. */
function deviationsBehind(size: Part, parts: readonly Part[]): Part[] {
  const found = parts
    .filter(({ str, start, drop }) => {
      const gap = start - size.end;
      return DEVIATION.test(str) && gap > -BLANK && gap < DEVIATIONS.gap && Math.abs(drop) < DEVIATIONS.spread;
    })
    .sort((a, b) => a.drop - b.drop);
  const [upper, lower] = found;
  const areStacked = found.length === 2 && upper.drop < 0 && lower.drop - upper.drop > upper.size / 2;
  return areStacked && ENDS_SIZE.test(size.str) ? found : [];
}

const written = (line: readonly Part[]): string =>
  line.reduce((before, { str, start }, i) => {
    const isApart = i > 0 && (start - line[i - 1].end > BLANK || COUNT.test(line[i - 1].str));
    // The symbol fonts of CAD programs have the diameter sign at "n".
    const isDiameter = str === 'n' && /^\.?\d/.test(line.at(i + 1)?.str ?? '');
    return before + (isApart ? ' ' : '') + (isDiameter ? '⌀' : str);
  }, '');

interface Callout {
  readonly texts: readonly Lettered[];
  readonly str: string;
}

function calloutAround(text: Lettered, texts: readonly Lettered[]): Callout {
  const parts = partsAlong(text, texts);
  const line = parts
    .filter(({ drop, size }) => Math.abs(drop) < SAME_LINE && Math.max(size, 1 / size) < MOST_UNLIKE_SIZES)
    .sort((a, b) => a.start - b.start);
  const own = line.findIndex((part) => part.text === text);
  const first = line.findLastIndex((part, i) => i <= own && (i === 0 || areApart(line[i - 1], part)));
  const last = line.findIndex((part, i) => i >= own && (i === line.length - 1 || areApart(part, line[i + 1])));
  const joined = line.slice(first, last + 1);
  const deviations = deviationsBehind(line[last], parts);
  const stack = deviations.map(({ str }) => str).join('/');
  return { texts: [...joined, ...deviations].map((part) => part.text), str: `${written(joined)} ${stack}`.trim() };
}

/** The whole callout at a point of the page; empty where there is none. */
export function calloutAt(page: readonly Lettered[], at: Point): string {
  const texts = page
    .filter((text) => text.str.trim() && distanceTo(text, at) < LONGEST_CALLOUT)
    .filter((text, i, near) => !isDrawnAgain(text, i, near))
    // The size and turn of a DXF drawing's dimensions are not known here, so that close ones lie over each other.
    .sort((a, b) => distanceTo(a, at) - distanceTo(b, at) || distanceToMiddle(a, at) - distanceToMiddle(b, at));
  const nearest = texts.at(0);
  if (!nearest || distanceTo(nearest, at) > REACH) return '';
  // A deviation belongs to the size before it, whose callout is the longer one.
  const callouts = texts.map((text) => calloutAround(text, texts)).filter((callout) => callout.texts.includes(nearest));
  return callouts.reduce((longest, other) => (other.texts.length > longest.texts.length ? other : longest)).str;
}
