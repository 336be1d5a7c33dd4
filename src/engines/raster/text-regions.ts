import {
  type Box,
  boxArea,
  boxAround,
  boxEncloses,
  boxIntersection,
  boxToRect,
  distance,
  type Point,
  padBox,
  type Rect,
  rectContains,
  rectToBox,
  wholePixels,
} from '#core/geometry';
import type { Slot } from '#core/slots';
import { anyDifferIn, type DiffOptions, diffPixels, type PixelDiff } from './diff';
import { isCentredIn } from './ignore-zones';
import { type DiffRegion, ONLY_A, ONLY_B, type RasterImage } from './model';
import { findMoves } from './moved-words';
import { type PlacedWord, type WordChanges, wordChanges } from './page-text';
import { channelDistance, packPixel, pixelsOf } from './pixels';
import { joinRegions, sortRegions } from './regions';
import { hasOtherLines } from './word-lines';

const NOTE_LENGTH = 60;
/** Regions are whole cells and word boxes are estimates: a region this far outside its words is still theirs. */
const WORD_SLACK = 10;
/** In letter sizes: hidden words over plotted letters are estimated worse, and this far outside them lies something else. */
const MORE_THAN_TEXT = 2;
/** The share of a box that another word must cover to stand in its place. The next line's may reach into it. */
const SAME_PLACE_SHARE = 0.5;
/** In letter sizes: how far a page that was plotted anew may lie beside the old one. */
const FIT = 1 / 8;
/** Of the changed pixels of a region. The letters of hidden words may lie that far beside them. */
const UNEXPLAINED_SHARE = 0.1;
/** Of a word's own contrast: equal letters with smoothed edges differ by less. */
const NOISE_SHARE = 1 / 16;

/** Asked of every word for every region, so it makes no boxes. */
const overlaps = (p: Rect, q: Rect): boolean =>
  p.x <= q.x + q.w && q.x <= p.x + p.w && p.y <= q.y + q.h && q.y <= p.y + p.h;

const areaOf = ({ w, h }: Rect): number => w * h;

function sharePlace(p: Rect, q: Rect): boolean {
  if (!overlaps(p, q)) return false;
  const shared = boxArea(boxIntersection(rectToBox(p), rectToBox(q)));
  return shared > SAME_PLACE_SHARE * Math.min(areaOf(p), areaOf(q));
}

/** The words that `others` does not have in the same place. A word printed over itself counts once. */
function unmatchedWords(words: readonly PlacedWord[], others: readonly PlacedWord[]): PlacedWord[] {
  const known = new Map<string, PlacedWord[]>();
  const remember = (word: PlacedWord): void => {
    const same = known.get(word.text);
    if (same) same.push(word);
    else known.set(word.text, [word]);
  };
  for (const word of others) remember(word);
  const unmatched: PlacedWord[] = [];
  for (const word of words) {
    if (known.get(word.text)?.some((other) => distance(word, other) <= word.size / 2)) continue;
    remember(word);
    unmatched.push(word);
  }
  return unmatched;
}

export function quote(words: readonly string[]): string {
  const text = words.join(' ');
  return `"${text.length > NOTE_LENGTH ? `${text.slice(0, NOTE_LENGTH)}…` : text}"`;
}

type Moves = ReadonlyMap<PlacedWord, Point>;

/** Whether all that left a place and all that came there moved alike. Words that went different ways traded places. */
function wentOneWay(words: readonly PlacedWord[], moves: Moves): boolean {
  const ways = words.map((word) => moves.get(word));
  return ways.every((way, i) => way && ways[0] && distance(way, ways[0]) <= words[i].size / 2);
}

/** Nothing when the same letters only lie elsewhere in the region or were cut into runs differently. */
function describe(
  before: readonly PlacedWord[],
  after: readonly PlacedWord[],
  moves: Moves,
): Pick<DiffRegion, 'kind' | 'note' | 'quoted'> | undefined {
  const { removed, added } = wordChanges(before, after);
  if (removed.join('') === added.join('')) return undefined;
  const quoted = [...new Set([...before, ...after].map(({ run }) => run))];
  if (added.length === 0) return { kind: 'r', quoted, note: `Text removed: ${quote(removed)}` };
  if (removed.length === 0) return { kind: 'a', quoted, note: `Text added: ${quote(added)}` };
  const note = wentOneWay([...before, ...after], moves)
    ? `Text moved: ${quote(removed)}`
    : `Text changed: ${quote(removed)} → ${quote(added)}`;
  return { kind: 'c', quoted, note };
}

const overlapping =
  (region: Rect) =>
  (word: Rect): boolean =>
    overlaps(word, region);

/** The edges of a frame run around words whose changes have regions of their own, and are no part of them. */
const isCloserTo =
  (word: Rect, region: Rect) =>
  (other: Rect): boolean =>
    areaOf(other) < areaOf(region) && overlaps(word, other);

/** A value that loses its last character ends short of the changed pixels, but it is what the longer one became. */
function withCounterparts(
  words: readonly PlacedWord[],
  others: readonly PlacedWord[],
  candidates: readonly PlacedWord[],
): readonly PlacedWord[] {
  if (others.length === 0) return words;
  return candidates.filter((word) => words.includes(word) || others.some((other) => sharePlace(word, other)));
}

/**
 * Notes the changed words on their regions. A region that is nothing but text takes its kind from the words (a 3 that
 * became an 8 only gained ink), and is one difference with the other regions of the same words.
 */
function annotate(
  regions: readonly DiffRegion[],
  gone: readonly PlacedWord[],
  come: readonly PlacedWord[],
  moves: Moves,
  isShown: (word: PlacedWord) => boolean,
  hasMore: (region: Rect, words: readonly PlacedWord[], size: number) => boolean,
): DiffRegion[] {
  const [goneShown, comeShown] = [gone.filter(isShown), come.filter(isShown)];
  const others: DiffRegion[] = [];
  const byWords = new Map<string, DiffRegion>();
  for (const region of regions) {
    const touched = { gone: goneShown.filter(overlapping(region)), come: comeShown.filter(overlapping(region)) };
    const before = withCounterparts(touched.gone, touched.come, gone);
    const after = withCounterparts(touched.come, touched.gone, come);
    const change = describe(before, after, moves);
    const wordsHere = [...before, ...after];
    const words = padBox(boxAround(wordsHere), WORD_SLACK);
    const size = Math.max(...wordsHere.map((word) => word.size));
    const isKnownMore = change !== undefined && hasMore(region, wordsHere, size);
    if (!change) {
      others.push(region);
    } else if (!isKnownMore && boxEncloses(words, rectToBox(region))) {
      const key = JSON.stringify(words);
      const sibling = byWords.get(key);
      byWords.set(key, sibling ? joinRegions(sibling, region) : { ...region, ...change });
    } else if (region.isLineEdges && wordsHere.every((word) => regions.some(isCloserTo(word, region)))) {
      others.push(region);
    } else {
      const reach = MORE_THAN_TEXT * size;
      const box = rectToBox(region);
      // However badly a word is estimated, its letters do not stick out on every side: that is a frame or an outline.
      const isMore = isKnownMore || boxEncloses(box, words) || !boxEncloses(padBox(words, reach), box);
      const kind = change.kind === 'c' ? 'c' : region.kind;
      // An outline that changed along with its figure must not pass for a mere change of text.
      others.push({
        ...region,
        ...change,
        kind,
        note: `${change.note}${isMore ? ', with other changes around it' : ''}`,
      });
    }
  }
  return [...others, ...byWords.values()];
}

function eachPixel({ x, y, w, h }: Rect, { width, height }: RasterImage, visit: (index: number) => void): void {
  for (let row = Math.max(0, y); row < Math.min(height, y + h); row++) {
    for (let column = Math.max(0, x); column < Math.min(width, x + w); column++) visit(row * width + column);
  }
}

/** Whether much has changed away from any of the words, as where a board was routed anew around its labels. */
function changesBetween({ classes, A }: PixelDiff, region: Rect, words: readonly PlacedWord[], size: number): boolean {
  if (words.length < 2) return false;
  const explained = new Set<number>();
  for (const { run } of words) {
    eachPixel(wholePixels(padBox(rectToBox(run), size / 2)), A, (i) => classes[i] && explained.add(i));
  }
  const counts = { all: 0, between: 0 };
  eachPixel(wholePixels(rectToBox(region)), A, (i) => {
    if (!classes[i]) return;
    counts.all++;
    if (!explained.has(i)) counts.between++;
  });
  return counts.between > UNEXPLAINED_SHARE * counts.all;
}

/** How far the ink of an area stands out from the ground. */
function contrastIn(rect: Rect, { A, B, background }: PixelDiff): number {
  const [a, b, ground] = [pixelsOf(A), pixelsOf(B), packPixel(background)];
  let most = 0;
  eachPixel(rect, A, (i) => {
    most = Math.max(most, channelDistance(a[i], ground), channelDistance(b[i], ground));
  });
  return most;
}

/** Counts by the tolerance alone, whatever the edge radius and the cell minimum let pass, and shows what it counts. */
function claimDifferences(
  diff: PixelDiff,
  rect: Rect,
  tol: number,
  ignored: readonly Rect[],
): { onlyA: number; onlyB: number } {
  const { width } = diff.A;
  const [a, b] = [pixelsOf(diff.A), pixelsOf(diff.B)];
  const background = packPixel(diff.background);
  const counts = { onlyA: 0, onlyB: 0 };
  eachPixel(rect, diff.A, (i) => {
    if (channelDistance(a[i], b[i]) <= tol) return;
    if (ignored.some((area) => rectContains(area, { x: i % width, y: Math.floor(i / width) }))) return;
    const belongsToA = channelDistance(a[i], background) > channelDistance(b[i], background);
    counts[belongsToA ? 'onlyA' : 'onlyB']++;
    diff.classes[i] = belongsToA ? ONLY_A : ONLY_B;
  });
  return counts;
}

/** Words that were replaced in place so slightly that the pixel pass let them through. */
function missedReplacements(
  diff: PixelDiff,
  gone: readonly PlacedWord[],
  come: readonly PlacedWord[],
  moves: Moves,
  { dpi, tol, ignore = [], images }: DiffOptions,
): DiffRegion[] {
  const found: DiffRegion[] = [];
  for (const word of gone) {
    const successors = come.filter((other) => isCentredIn([word], other) && isCentredIn([other], word));
    const change = describe([word], successors, moves);
    if (change?.kind !== 'c') continue;
    const rect = wholePixels(boxAround([word, ...successors]));
    const touches = (other: Rect): boolean => overlaps(rect, other);
    if (found.some(touches)) continue;
    if (diff.regions.some(touches) && anyDifferIn(rectToBox(rect), diff)) continue;
    // Hidden text layers and fonts without a character map can differ while the page looks the same.
    const isDrawn = images && !images.some(touches);
    const least = isDrawn ? Math.min(tol, contrastIn(rect, diff) * NOISE_SHARE) : tol;
    // An area beside a word touches its box, but not what differs.
    const counts = claimDifferences(diff, rect, least, ignore.filter(touches));
    if (counts.onlyA + counts.onlyB > 0) found.push({ ...rect, ...counts, ...change, dpi, subBoxes: [] });
  }
  return found;
}

/** A page that is a scan may show these words all the same: that it has none to be read says nothing of them. */
const notOnPictures = (words: readonly PlacedWord[], images: readonly Rect[] = []): PlacedWord[] =>
  words.filter((word) => !images.some((image) => boxEncloses(padBox(rectToBox(image), WORD_SLACK), rectToBox(word))));

/**
 * The words of a page whose other revision has none to be read. Letters drawn as outlines or shown by a scan cannot be
 * read either, so only where the other revision lost most of the ink are the words gone.
 */
function wordsWithoutInk(slot: Slot, words: readonly PlacedWord[], diff: PixelDiff, { tol, images }: DiffOptions) {
  const ground = packPixel(diff.background);
  const [own, other] = (slot === 'A' ? [diff.A, diff.B] : [diff.B, diff.A]).map(pixelsOf);
  return notOnPictures(words, images).filter((word) => {
    const ink = { own: 0, other: 0 };
    eachPixel(wholePixels(padBox(rectToBox(word), word.size * FIT)), diff.A, (i) => {
      if (channelDistance(own[i], ground) > tol) ink.own++;
      if (channelDistance(other[i], ground) > tol) ink.other++;
    });
    return 2 * ink.other < ink.own;
  });
}

function cut({ data, width }: RasterImage, { x, y, w, h }: Rect): RasterImage {
  const part = new Uint8ClampedArray(4 * w * h);
  for (let row = 0; row < h; row++) {
    const start = 4 * ((y + row) * width + x);
    part.set(data.subarray(start, start + 4 * w), 4 * row * w);
  }
  return { data: part, width: w, height: h };
}

/** Whether an area of Rev A shows the same as Rev B further that way, but for edges that fall between other pixels. */
function looksMoved(
  { A, B }: PixelDiff,
  area: Box,
  way: Point,
  beside: readonly Rect[],
  options: DiffOptions,
): boolean {
  const [dx, dy] = [Math.round(way.x), Math.round(way.y)];
  const sheet = { x: 0, y: 0, w: A.width, h: A.height };
  const [onA, onB] = [sheet, { ...sheet, x: -dx, y: -dy }].map(rectToBox);
  const before = wholePixels(boxIntersection(boxIntersection(area, onA), onB));
  if (before.w <= 0 || before.h <= 0) return false;
  const after = { ...before, x: before.x + dx, y: before.y + dy };
  const edge = Math.max(1, options.edge);
  const ignore = beside.map(({ x, y, w, h }) => ({ x: x - before.x, y: y - before.y, w, h }));
  const { regions } = diffPixels(cut(A, before), cut(B, after), { ...options, edge, ignore, images: undefined });
  return regions.every(({ isLineEdges }) => isLineEdges);
}

export function pageWordChanges(
  diff: PixelDiff,
  wordsA: readonly PlacedWord[],
  wordsB: readonly PlacedWord[],
  options: DiffOptions,
): WordChanges {
  if (wordsA.length > 0 && wordsB.length > 0) return wordChanges(wordsA, wordsB);
  return wordChanges(wordsWithoutInk('A', wordsA, diff, options), wordsWithoutInk('B', wordsB, diff, options));
}

/** The regions of a pixel pass, with what the page text says about them and what only the text gives away. */
export function matchPageText(
  diff: PixelDiff,
  wordsA: readonly PlacedWord[],
  wordsB: readonly PlacedWord[],
  options: DiffOptions,
): DiffRegion[] {
  const gone = wordsB.length > 0 ? unmatchedWords(wordsA, wordsB) : wordsWithoutInk('A', wordsA, diff, options);
  const come = wordsA.length > 0 ? unmatchedWords(wordsB, wordsA) : wordsWithoutInk('B', wordsB, diff, options);
  const moves = findMoves(gone, wordsA, wordsB, (area, way, beside) => looksMoved(diff, area, way, beside, options));
  // A page's text includes that of its hidden layers, which explains nothing in the picture.
  const isShown = ({ run }: PlacedWord): boolean => anyDifferIn(rectToBox(run), diff);
  return sortRegions([
    ...annotate(
      diff.regions,
      gone,
      come,
      moves,
      isShown,
      (region, words, size) =>
        hasOtherLines(diff, region, boxToRect(boxAround(words)), size, options.tol) ||
        changesBetween(diff, region, words, size),
    ),
    ...missedReplacements(diff, gone, come, moves, options),
  ]);
}
