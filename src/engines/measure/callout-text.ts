/**
 * What a drawing asks for at a point. Many programs write one dimension as several texts: its size, the sign, the tolerance,
 * or two deviations one above the other.
 */
import { normalizeDegrees, type Point } from '#core/geometry';
import { intoRun, type Lettered, pointOnRun } from '#engines/pdf/text-runs';

/** All in letter sizes. */
const REACH = 1.5;
const LONGEST_CALLOUT = 30;
const WORD_GAP = 1;
const BLANK = 0.2;
/** Two figures that are closer than this are one number in two pieces. */
const TOUCHING = 0.1;
const SAME_LINE = 0.25;
const SAME_SIGN = 0.7;
const STACKED = { from: 0.5, to: 1.6 };
/** How far a tolerance may stand above or below the line of its size. */
const OFF_LINE = 0.75;
const CAPITAL = { above: 0.9, below: 0.25 };

const PARALLEL_WITHIN_DEGREES = 3;
const MOST_UNLIKE_SIZES = 1.35;

interface Text extends Lettered {
  /** Deviations, which stand beside their size in letters of their own. */
  readonly isStack?: boolean;
}

/** A text beside another one, in the letter sizes of that one and along its line. */
interface Part {
  readonly text: Text;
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
const DEVIATION = String.raw`(?:[+−–-]\s*[\d.,]+|0?[.,]?0+)[°"]?`;
const DEVIATIONS = new RegExp(String.raw`^(?=\+|.*/[−–-])${DEVIATION}/${DEVIATION}$`);
const TOLERANCE = /^±\s*[\d.,]+[°"]?$/;
const LIMIT = /^[⌀Ø∅ΦR]?(\d*)[.,](\d{2,})$/;
/** In units of their last decimal. Sizes further apart are two dimensions of a chain. */
const WIDEST_LIMITS = 25;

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

const areParallel = (text: Lettered, other: Lettered): boolean =>
  text.mirrored === other.mirrored &&
  normalizeDegrees((other.angle ?? 0) - (text.angle ?? 0) + PARALLEL_WITHIN_DEGREES) <= 2 * PARALLEL_WITHIN_DEGREES;

/** Right below, in letters of the same size. */
function isBelow(upper: Lettered, lower: Lettered): boolean {
  if (!areParallel(upper, lower) || Math.max(upper.h / lower.h, lower.h / upper.h) > MOST_UNLIKE_SIZES) return false;
  const { x, y } = intoRun(upper, { x: lower.x, y: lower.base });
  const overlap = Math.min(upper.w, x + lower.w) - Math.max(0, x);
  return y > STACKED.from * upper.h && y < STACKED.to * upper.h && overlap > Math.min(upper.w, lower.w) / 2;
}

function areLimits(upper: Lettered, lower: Lettered, texts: readonly Lettered[]): boolean {
  const [high, low] = [upper, lower].map(({ str }) => LIMIT.exec(str.trim()) ?? ['', '', '']);
  const spread = Number(high[1] + high[2]) - Number(low[1] + low[2]);
  const isInColumn = (text: Lettered): boolean =>
    LIMIT.test(text.str.trim()) && (isBelow(text, upper) || isBelow(lower, text));
  return high[2].length === low[2].length && spread > 0 && spread <= WIDEST_LIMITS && !texts.some(isInColumn);
}

/** Deviations and limits that stand one above the other, each pair as one text on the line between them. */
function withStacksJoined(texts: readonly Lettered[]): Text[] {
  const stacks = texts.flatMap((upper) => {
    const lower = /\d/.test(upper.str) && texts.find((text) => isBelow(upper, text));
    if (!lower) return [];
    const str = `${upper.str.trim()}/${lower.str.trim()}`;
    const isStack = DEVIATIONS.test(str);
    if (!isStack && !areLimits(upper, lower, texts)) return [];
    const { x, y } = intoRun(upper, { x: lower.x, y: lower.base });
    const start = Math.min(0, x);
    const middle = pointOnRun(upper, start, y / 2);
    const w = Math.max(upper.w, x + lower.w) - start;
    return { upper, lower, joined: { ...upper, x: middle.x, base: middle.y, w, str, isStack } };
  });
  const stacked = new Set(stacks.flatMap(({ upper, lower }) => [upper, lower]));
  return [...texts.filter((text) => !stacked.has(text)), ...stacks.map(({ joined }) => joined)];
}

function partsAlong(line: Text, texts: readonly Text[]): Part[] {
  return texts.flatMap((text) => {
    if (!areParallel(line, text)) return [];
    const { x, y } = intoRun(line, { x: text.x, y: text.base });
    const [start, drop, size, width] = [x, y, text.h, text.w].map((length) => length / line.h);
    // A note of a DXF drawing is one text with line breaks, and "±.005" above "2 PLACES" is no "±.0052".
    const str = text.str.trim().replace(/\s+/g, ' ').replace(MISREAD_PLUS_MINUS, '±');
    return { text, str, start, end: start + width, drop, size };
  });
}

/** A tolerance may be lettered smaller than its size, and stand a little above or below its line. */
function isOnLine({ text, str, drop, size }: Part): boolean {
  if (text.isStack || str.startsWith('±')) return Math.abs(drop) < OFF_LINE && size < MOST_UNLIKE_SIZES;
  return Math.abs(drop) < SAME_LINE && Math.max(size, 1 / size) < MOST_UNLIKE_SIZES;
}

/** Two sizes that stand close together are two dimensions. */
function areApart(left: Part, right: Part): boolean {
  const gap = right.start - left.end;
  const isNext = !right.text.isStack && ENDS_SIZE.test(left.str) && BEGINS_SIZE.test(right.str);
  return Math.abs(gap) > (isNext ? TOUCHING : WORD_GAP);
}

const written = (line: readonly Part[]): string =>
  line.reduce((before, { text, str, start }, i) => {
    const isApart = i > 0 && (text.isStack || start - line[i - 1].end > BLANK || COUNT.test(line[i - 1].str));
    // The symbol fonts of CAD programs have the diameter sign at "n".
    const isDiameter = str === 'n' && /^\.?\d/.test(line.at(i + 1)?.str ?? '');
    return before + (isApart ? ' ' : '') + (isDiameter ? '⌀' : str);
  }, '');

interface Callout {
  readonly texts: readonly Text[];
  readonly str: string;
}

function calloutAround(text: Text, texts: readonly Text[]): Callout {
  const line = partsAlong(text, texts)
    .filter(isOnLine)
    .sort((a, b) => a.start - b.start);
  const own = line.findIndex((part) => part.text === text);
  const first = line.findLastIndex((part, i) => i <= own && (i === 0 || areApart(line[i - 1], part)));
  const last = line.findIndex((part, i) => i >= own && (i === line.length - 1 || areApart(part, line[i + 1])));
  const joined = line.slice(first, last + 1);
  return { texts: joined.map((part) => part.text), str: written(joined) };
}

/** As "1.250" above "±.005". */
const isAboveItsTolerance = (size: Callout, tolerance: Callout): boolean =>
  TOLERANCE.test(tolerance.str) &&
  ENDS_SIZE.test(size.str) &&
  !/[±+]/.test(size.str) &&
  size.texts.some((upper) => tolerance.texts.some((lower) => isBelow(upper, lower)));

/** The whole callout at a point of the page; empty where there is none. */
export function calloutAt(page: readonly Lettered[], at: Point): string {
  const near = page
    .filter((text) => text.str.trim() && distanceTo(text, at) < LONGEST_CALLOUT)
    .filter((text, i, all) => !isDrawnAgain(text, i, all));
  // The size and turn of a DXF drawing's dimensions are not known here, so that close ones lie over each other.
  const texts = withStacksJoined(near).sort(
    (a, b) => distanceTo(a, at) - distanceTo(b, at) || distanceToMiddle(a, at) - distanceToMiddle(b, at),
  );
  const nearest = texts.at(0);
  if (!nearest || distanceTo(nearest, at) > REACH) return '';
  const callouts = texts.map((text) => calloutAround(text, texts));
  const longest = (some: readonly Callout[]): Callout | undefined =>
    some.toSorted((one, other) => other.texts.length - one.texts.length).at(0);
  // A tolerance belongs to the size before it, whose callout is the longer one.
  const own = longest(callouts.filter((callout) => callout.texts.includes(nearest)));
  if (!own) return '';
  const size = longest(callouts.filter((callout) => isAboveItsTolerance(callout, own))) ?? own;
  const tolerance = callouts.find((callout) => isAboveItsTolerance(size, callout));
  return tolerance ? `${size.str} ${tolerance.str}` : size.str;
}
