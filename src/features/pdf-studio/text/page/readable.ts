/** The page's text as it reads now: an edit, pending or saved, covers the words that it replaces. */
import { groupBy } from '#core/collections';
import { boxesOverlap, boxIntersection, type Point, type Rect, rectToBox } from '#core/geometry';
import { here, listAt } from '../../annotations/page-records';
import { type Ann, isTextCover } from '../../annotations/types';
import { currentDocument } from '../../document/state';
import { textLayer } from '../../view/page-layers';
import { patchOnScreen } from './colours';
import { readInk } from './ink';
import { rectOfLine, type SelectionBox } from './lines';
import { inStandardFace } from './measure';
import { pageText, spanOf } from './page-text';
import { isPlacedText, placedText, spanOver } from './placed-text';
import {
  type Band,
  boundsOfRun,
  type ContentItem,
  distanceToRun,
  ITEM_REACH,
  isPartOf,
  isUpright,
  partOfRun,
  type Run,
  runAt,
  runsIn,
  type TextItem,
  WORD_REACH,
  wordsOf,
} from './runs';
import { clearTextSelection, selInfo } from './selection';

interface Reading {
  readonly source: readonly ContentItem[];
  readonly records: readonly Ann[];
  /** Of runs that are covered at least in part, for each word whether it is. */
  readonly hidden: ReadonlyMap<TextItem | undefined, readonly boolean[]>;
  /** Without the words that are covered, which may leave a run in several pieces, and with those in their place. */
  readonly items: readonly TextItem[];
  readonly words: readonly TextItem[];
}

/** Where capitals stand. The letters of the rows above and below are outside. */
const CAPITALS: Band = { above: 0.72, below: 0 };
const COVERED_SHARE = 0.5;
/** In letter sizes. */
const SAME_PLACE_WITHIN = { base: 0.05, start: 0.25 };

const areaOf = ({ w, h }: Rect): number => w * h;

function isHiddenBy(word: TextItem, covers: readonly Rect[]): boolean {
  const letters = boundsOfRun(word, CAPITALS);
  const covered = covers.reduce((sum, cover) => {
    const { minX, minY, maxX, maxY } = boxIntersection(rectToBox(letters), rectToBox(cover));
    return sum + Math.max(0, maxX - minX) * Math.max(0, maxY - minY);
  }, 0);
  return covered > COVERED_SHARE * areaOf(letters);
}

/** A shorter text leaves nothing to be seen of the words behind it. */
function isBlankBeyond(over: Run, word: Run): boolean {
  const x = Math.max(word.x, over.x + over.w);
  const patch = patchOnScreen(boundsOfRun({ ...word, x, w: word.x + word.w - x }, CAPITALS));
  return patch !== undefined && !readInk(patch.data).fg;
}

/**
 * For each run the areas of the texts that a saved edit has set over it. Such a text begins where one of the run's words
 * does; others that run into it can still be seen, and so can signs that are made of several.
 */
function overprints(items: readonly ContentItem[]): Map<ContentItem, Rect[]> {
  const found = new Map<ContentItem, Rect[]>();
  const level = items.filter(isUpright).sort((a, b) => a.base - b.base);
  for (const [i, item] of level.entries()) {
    for (let j = i + 1; j < level.length && level[j].base - item.base < SAME_PLACE_WITHIN.base * item.h; j++) {
      const [under, over] = item.index < level[j].index ? [item, level[j]] : [level[j], item];
      if (over.x > under.x + under.w || over.x + over.w < under.x || !/[\p{L}\p{N}]/u.test(over.str)) continue;
      const words = wordsOf(under, inStandardFace, 0);
      const first = words.findIndex(({ x, h }) => Math.abs(x - over.x) < SAME_PLACE_WITHIN.start * h);
      if (first < 0) continue;
      const behind = words.slice(first + 1).filter((word) => isBlankBeyond(over, word));
      const replaced = [{ ...over, w: Math.max(over.w, words[first].w) }, ...behind];
      found.set(under, [...(found.get(under) ?? []), ...replaced.map((word) => boundsOfRun(word, CAPITALS))]);
    }
  }
  return found;
}

/** What is left of a run, in pieces of whole words. */
function piecesOf(item: TextItem, isHidden: readonly boolean[] = []): TextItem[] {
  if (!isHidden.includes(true)) return [item];
  const words = [...item.str.matchAll(/\S+/g)];
  return words.flatMap(({ index }, i) => {
    if (isHidden[i] || (i > 0 && !isHidden[i - 1])) return [];
    const next = isHidden.indexOf(true, i);
    const last = words[next < 0 ? words.length - 1 : next - 1];
    const str = item.str.slice(index, last.index + last[0].length);
    return { ...item, ...partOfRun(item, index, str.length, 0, inStandardFace), str, parentItem: item };
  });
}

/** For each run that is covered at least in part. `later` are the areas that saved edits cover. */
function hiddenWords(
  source: readonly TextItem[],
  records: readonly Ann[],
  later?: ReadonlyMap<TextItem, readonly Rect[]>,
): Map<TextItem | undefined, boolean[]> {
  const pending = records.filter(isTextCover);
  const replaced = [...groupBy(pending, ({ g }) => g).values()].flatMap(([{ over = [] }]) => over);
  const hidden = new Map<TextItem | undefined, boolean[]>();
  for (const item of source) {
    const box = rectToBox(boundsOfRun(item, CAPITALS));
    const covers = [...pending, ...(later?.get(item) ?? [])].filter((cover) => boxesOverlap(rectToBox(cover), box));
    const edited = replaced.filter((run) => boxesOverlap(rectToBox(boundsOfRun(run, CAPITALS)), box));
    if (covers.length + edited.length === 0) continue;
    const words = wordsOf(item, inStandardFace, 0);
    hidden.set(
      item,
      words.map((word) => edited.some((run) => isPartOf(run, word)) || isHiddenBy(word, covers)),
    );
  }
  return hidden;
}

const placedAmong = (records: readonly Ann[]): TextItem[] => records.filter(isPlacedText).map(placedText);

/** The runs of any page as its pending edits have them. */
export const withEdits = (source: readonly TextItem[], records: readonly Ann[]): TextItem[] => {
  const hidden = hiddenWords(source, records);
  return [...source.flatMap((item) => piecesOf(item, hidden.get(item))), ...placedAmong(records)];
};

let reading: Reading | undefined;

function readingNow(): Reading {
  const { titems: source, wordItems } = pageText();
  const records = listAt(here(), 'ann');
  if (reading?.source === source && reading.records === records) return reading;
  const hidden = hiddenWords(source, records, overprints(source));
  const placed = placedAmong(records);
  reading = {
    source,
    records,
    hidden,
    items: [...source.flatMap((item) => piecesOf(item, hidden.get(item))), ...placed],
    words: [...groupBy(wordItems, ({ parentItem }) => parentItem)]
      .flatMap(([item, words]) => words.filter((_, i) => !hidden.get(item)?.[i]))
      .concat(placed),
  };
  return reading;
}

/** What a run reads, with blanks for the covered words before others. */
function readableText(item: ContentItem): string {
  const isHidden = readingNow().hidden.get(item);
  if (!isHidden?.includes(true)) return item.str;
  let i = 0;
  return item.str.replace(/\S+/g, (word) => (isHidden[i++] ? ' '.repeat(word.length) : word)).trimEnd();
}

/** What is not placed on the page any more leaves the text layer. */
function layOutPlaced(items: readonly TextItem[]): void {
  const { placedSpans } = pageText();
  const { vp } = currentDocument();
  const placed = new Set(items.map((item) => item.placed));
  for (const [ann, span] of placedSpans) {
    if (placed.has(ann)) continue;
    span.remove();
    placedSpans.delete(ann);
  }
  for (const ann of placed) {
    if (!ann || !vp || placedSpans.has(ann)) continue;
    const span = spanOver(ann, vp);
    placedSpans.set(ann, span);
    textLayer().append(span);
  }
}

/** What the text layer holds. */
let selectable: Reading | undefined;

/** Answers what can be selected, once the text layer holds that and nothing else. */
export function readableRuns(): readonly TextItem[] {
  for (const run of pageText().titems) {
    const node = spanOf(run)?.firstChild;
    const text = readableText(run);
    if (node instanceof Text && node.data !== text) node.data = text;
  }
  selectable = readingNow();
  layOutPlaced(selectable.items);
  return selectable.items;
}

/** An undone edit takes the selection of its text along. */
export function endOutdatedSelection(): void {
  if (selInfo() && readingNow() !== selectable) clearTextSelection();
}

export function itemAt(x: number, y: number): TextItem | null {
  return runAt(readingNow().items, { x, y }, ITEM_REACH);
}

export function wordAt(x: number, y: number): TextItem | null {
  return runAt(readingNow().words, { x, y }, WORD_REACH);
}

export function isOnLetters(at: Point): boolean {
  const item = itemAt(at.x, at.y);
  return item !== null && distanceToRun(item, at) === 0;
}

/** In reading order. */
export const itemsIn = (boxes: readonly SelectionBox[]): TextItem[] =>
  runsIn(readingNow().items, boxes.map(rectOfLine));

/** The runs of which at least a letter is selected, in the order of the selection. */
export function itemsSelected(range: Range): TextItem[] {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const pieces = groupBy(readingNow().items, spanOf);
  return [...textLayer().children].flatMap((span) => {
    const own = span instanceof HTMLElement ? pieces.get(span) : undefined;
    const isGrazed =
      (span.contains(startContainer) && startOffset === startContainer.textContent?.length) ||
      (span.contains(endContainer) && endOffset === 0);
    return own && range.intersectsNode(span) && !isGrazed ? own : [];
  });
}
