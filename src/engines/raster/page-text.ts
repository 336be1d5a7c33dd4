import type { Rect } from '#core/geometry';
import { type Matrix, multiply } from '#core/matrix';
import { transformRect } from './sheet-transform';

/** A run of text as a PDF renderer reports it: `transform` places its baseline, `width` is in user space. */
export interface TextRun {
  str: string;
  transform: readonly number[];
  width: number;
  /** How far its further lines reach below the baseline, in user space. */
  depth?: number;
}

/** A word with its box on the raster. */
export interface PlacedWord extends Rect {
  text: string;
  /** The font size in raster pixels. */
  size: number;
  /** The box of its whole run. Its own box is an estimate; this one is sure to hold it. */
  run: Rect;
}

/** Fractions of the font size. */
const ASCENT = 0.85;
const DESCENT = 0.25;

/** Only a run's whole width is known, so it is shared among its letters by the proportions of a typical face. */
function letterWidth(letter: string): number {
  if (/[\s.,:;!|'()[\]/ijlftrI-]/.test(letter)) return 0.3;
  if (/[mwMW@%]/.test(letter)) return 0.85;
  return /[A-Z]/.test(letter) ? 0.69 : 0.55;
}

function wordsOfRun({ str, transform, width, depth = 0 }: TextRun, userToSheet: Matrix): PlacedWord[] {
  const [a, b, c, d, e, f] = transform;
  const advance = Math.hypot(a, b);
  if (!(advance > 0)) return [];
  // Along the baseline in user units, and up it in font sizes.
  const frame = multiply(userToSheet, [a / advance, b / advance, c, d, e, f]);
  const below = DESCENT + (depth && depth / Math.hypot(c, d));
  const run = transformRect(frame, { x: 0, y: -below, w: width, h: ASCENT + below });
  const offsets = [0];
  for (let i = 0; i < str.length; i++) offsets.push(offsets[i] + letterWidth(str[i]));
  const unit = width / offsets[str.length];
  return [...str.matchAll(/\S+/g)].map(({ 0: text, index }) => {
    const x = offsets[index] * unit;
    const w = offsets[index + text.length] * unit - x;
    const box = transformRect(frame, { x, y: -DESCENT, w, h: ASCENT + DESCENT });
    return { ...box, text, size: Math.hypot(frame[2], frame[3]), run };
  });
}

/** `userToSheet` takes the page's user space to raster pixels. */
export const placeWords = (runs: readonly TextRun[], userToSheet: Matrix): PlacedWord[] =>
  runs.flatMap((run) => wordsOfRun(run, userToSheet));

/** The texts that `these` holds more often than `those`, once for each time more, in their order. */
export function surplusWords(these: readonly string[], those: readonly string[]): string[] {
  const available = new Map<string, number>();
  for (const text of those) available.set(text, (available.get(text) ?? 0) + 1);
  return these.filter((text) => {
    const count = available.get(text) ?? 0;
    available.set(text, count - 1);
    return count <= 0;
  });
}

export interface WordChanges {
  /** Found more often in Rev A. */
  removed: string[];
  /** Found more often in Rev B. */
  added: string[];
}

export function wordChanges(wordsA: readonly PlacedWord[], wordsB: readonly PlacedWord[]): WordChanges {
  const textsA = wordsA.map((word) => word.text);
  const textsB = wordsB.map((word) => word.text);
  return { removed: surplusWords(textsA, textsB), added: surplusWords(textsB, textsA) };
}
