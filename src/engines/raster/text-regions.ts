import {
  type Box,
  boxContains,
  boxCorners,
  boxesOverlap,
  boxToRect,
  emptyBox,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
} from '#core/geometry';
import type { DiffOptions, PixelDiff } from './diff';
import { isCentredIn } from './ignore-zones';
import type { DiffKind, DiffRegion } from './model';
import { type PlacedWord, type WordChanges, wordChanges } from './page-text';
import { channelDistance, packPixel, pixelsOf } from './pixels';
import { sortRegions } from './regions';

const NOTE_LENGTH = 60;
/** Regions are whole cells and word boxes are estimates: a region this far outside its words is still theirs. */
const WORD_SLACK = 10;

const overlaps = (p: Rect, q: Rect): boolean => boxesOverlap(rectToBox(p), rectToBox(q));

function boxAround(rects: readonly Rect[]): Box {
  const box = emptyBox();
  for (const rect of rects) includeBox(box, rectToBox(rect));
  return box;
}

/** The words of each side that the other does not have in the same place. */
function unmatchedWords(wordsA: readonly PlacedWord[], wordsB: readonly PlacedWord[]): [PlacedWord[], PlacedWord[]] {
  const byText = new Map<string, PlacedWord[]>();
  for (const word of wordsB) {
    const same = byText.get(word.text);
    if (same) same.push(word);
    else byText.set(word.text, [word]);
  }
  const matched = new Set<PlacedWord>();
  const gone = wordsA.filter((word) => {
    const twin = byText
      .get(word.text)
      ?.find((other) => !matched.has(other) && Math.hypot(other.x - word.x, other.y - word.y) <= word.size / 2);
    if (twin) matched.add(twin);
    return !twin;
  });
  return [gone, wordsB.filter((word) => !matched.has(word))];
}

function quote(words: readonly string[]): string {
  const text = words.join(' ');
  return `"${text.length > NOTE_LENGTH ? `${text.slice(0, NOTE_LENGTH)}…` : text}"`;
}

/** Nothing when the same letters were only moved or cut into runs differently. */
function describe({ removed, added }: WordChanges): { kind: DiffKind; note: string } | undefined {
  if (removed.join('') === added.join('')) return undefined;
  if (added.length === 0) return { kind: 'r', note: `Text removed: ${quote(removed)}` };
  if (removed.length === 0) return { kind: 'a', note: `Text added: ${quote(added)}` };
  return { kind: 'c', note: `Text changed: ${quote(removed)} → ${quote(added)}` };
}

/** A region that is nothing but text takes its kind from the words: a 3 that became an 8 only gained ink. */
function annotate(region: DiffRegion, gone: readonly PlacedWord[], come: readonly PlacedWord[]): DiffRegion {
  const before = gone.filter((word) => overlaps(word, region));
  const after = come.filter((word) => overlaps(word, region));
  const change = describe(wordChanges(before, after));
  if (!change) return region;
  const words = padBox(boxAround([...before, ...after]), WORD_SLACK);
  const isOnlyText = boxCorners(rectToBox(region)).every((corner) => boxContains(words, corner));
  return { ...region, note: change.note, kind: isOnlyText ? change.kind : region.kind };
}

/** Counts by the tolerance alone, whatever the edge radius and the cell minimum let pass. */
function countDifferences(diff: PixelDiff, rect: Rect, tol: number): { onlyA: number; onlyB: number } {
  const { width, height } = diff.A;
  const a = pixelsOf(diff.A);
  const b = pixelsOf(diff.B);
  const background = packPixel(diff.background);
  const counts = { onlyA: 0, onlyB: 0 };
  for (let y = Math.max(0, rect.y); y < Math.min(height, rect.y + rect.h); y++) {
    for (let x = Math.max(0, rect.x); x < Math.min(width, rect.x + rect.w); x++) {
      const i = y * width + x;
      if (channelDistance(a[i], b[i]) <= tol) continue;
      counts[channelDistance(a[i], background) > channelDistance(b[i], background) ? 'onlyA' : 'onlyB']++;
    }
  }
  return counts;
}

function wholePixels({ minX, minY, maxX, maxY }: Box): Rect {
  return boxToRect({ minX: Math.floor(minX), minY: Math.floor(minY), maxX: Math.ceil(maxX), maxY: Math.ceil(maxY) });
}

/** Words that were replaced in place so slightly that the pixel pass let them through. */
function missedReplacements(
  diff: PixelDiff,
  gone: readonly PlacedWord[],
  come: readonly PlacedWord[],
  { dpi, tol, ignore = [] }: DiffOptions,
): DiffRegion[] {
  const found: DiffRegion[] = [];
  for (const word of gone) {
    const successors = come.filter((other) => isCentredIn([word], other) && isCentredIn([other], word));
    const change = describe(wordChanges([word], successors));
    if (change?.kind !== 'c') continue;
    const rect = wholePixels(boxAround([word, ...successors]));
    const touches = (other: Rect): boolean => overlaps(rect, other);
    if (diff.regions.some(touches) || found.some(touches) || ignore.some(touches)) continue;
    // Hidden text layers and fonts without a character map can differ while the page looks the same.
    const counts = countDifferences(diff, rect, tol);
    if (counts.onlyA + counts.onlyB > 0) found.push({ ...rect, ...counts, ...change, dpi, subBoxes: [] });
  }
  return found;
}

/** The regions of a pixel pass, with what the page text says about them and what only the text gives away. */
export function matchPageText(
  diff: PixelDiff,
  wordsA: readonly PlacedWord[],
  wordsB: readonly PlacedWord[],
  options: DiffOptions,
): DiffRegion[] {
  const [gone, come] = unmatchedWords(wordsA, wordsB);
  const annotated = diff.regions.map((region) => annotate(region, gone, come));
  return sortRegions([...annotated, ...missedReplacements(diff, gone, come, options)]);
}
