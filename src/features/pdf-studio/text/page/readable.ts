/** The page's text as it reads now: an edit, pending or saved, covers the words that it replaces. */
import { groupBy } from '#core/collections';
import { boxesOverlap, boxIntersection, type Point, type Rect, rectToBox } from '#core/geometry';
import { coveredWords, piecesOf } from '#engines/pdf/edited-text';
import {
  beginsOn,
  type ContentItem,
  editablePieces,
  intoRun,
  isPartOf,
  type Run,
  wordsOf,
} from '#engines/pdf/text-runs';
import { inStandardFace } from '#platform/fonts/standard-face';
import { element } from '#ui/mount';
import { here, listAt } from '../../annotations/page-records';
import { type Ann, isTextCover } from '../../annotations/types';
import { currentDocument } from '../../document/state';
import { textLayer } from '../../view/page-layers';
import { rectOfLine, type SelectionBox } from '../selection/lines';
import { clearTextSelection, selInfo } from '../selection/selection';
import { asWritten, pageText, spanOf } from './page-text';
import { isPlacedText, placedText, replacedBy, spanOver } from './placed-text';
import {
  boundsOfRun,
  CAPITALS,
  distanceToRun,
  ITEM_REACH,
  type RunReach,
  runAt,
  runsIn,
  type TextItem,
  WORD_REACH,
} from './runs';
import { layOutText, offsetIn } from './spans';

interface Reading {
  readonly source: readonly ContentItem[];
  readonly records: readonly Ann[];
  /** Of runs that are covered at least in part, for each word whether it is. */
  readonly hidden: ReadonlyMap<TextItem | undefined, readonly boolean[]>;
  /** Without the words that are covered, which may leave a run in several pieces, and with those in their place. */
  readonly items: readonly TextItem[];
  readonly words: readonly TextItem[];
  /** What can be set anew without harm to other letters. */
  readonly editable: readonly TextItem[];
}

const COVERED_SHARE = 0.5;

/** A recogniser takes the borders of a cell for signs at the ends of its text. */
function withoutBorders(item: TextItem): TextItem {
  if (!item.isRecognised) return item;
  const str = item.str.replace(/^[\s|]+|[\s|]+$/g, '').replace(/^[[{](?=[^\]}]*$)|(?<=^[^[{]*)[\]}]$/g, '');
  return str && str !== item.str ? { ...item, str } : item;
}

const areaOf = ({ w, h }: Rect): number => w * h;

function isHiddenBy(word: TextItem, covers: readonly Rect[]): boolean {
  const letters = boundsOfRun(word, CAPITALS);
  const covered = covers.reduce((sum, cover) => {
    const { minX, minY, maxX, maxY } = boxIntersection(rectToBox(letters), rectToBox(cover));
    return sum + Math.max(0, maxX - minX) * Math.max(0, maxY - minY);
  }, 0);
  return covered > COVERED_SHARE * areaOf(letters);
}

/** For each run that is covered at least in part. */
function hiddenWords(source: readonly TextItem[], records: readonly Ann[] = []): Map<TextItem | undefined, boolean[]> {
  const pending = records.filter(isTextCover);
  const replaced = replacedBy(records);
  const hidden = new Map<TextItem | undefined, boolean[]>();
  for (const item of source) {
    const box = rectToBox(boundsOfRun(item, CAPITALS));
    const covers = pending.filter((cover) => boxesOverlap(rectToBox(cover), box));
    const edited = coveredWords(item.written ?? item, [...replaced, ...(item.coveredSince ?? [])], inStandardFace);
    if (covers.length + edited.length === 0) continue;
    const words = wordsOf(item, inStandardFace, 0);
    hidden.set(
      item,
      words.map((word, i) => edited[i] || isHiddenBy(word, covers)),
    );
  }
  return hidden;
}

const textLeftOf = (item: TextItem, isHidden: readonly boolean[] = []): TextItem[] =>
  piecesOf(item, isHidden, inStandardFace).map((left, piece) =>
    left === item ? item : { ...left, parentItem: item, piece },
  );

const placedAmong = (records: readonly Ann[]): TextItem[] => records.filter(isPlacedText).map(placedText);

/**
 * For each run what reads there now, from left to right. An edit is drawn after all else, but the value that it sets stands
 * in the place of the old one, or a search for "R1 10k" would miss it.
 */
function textsInPlace(
  source: readonly TextItem[],
  hidden: ReadonlyMap<TextItem | undefined, readonly boolean[]>,
  placed: readonly TextItem[] = [],
): { lines: TextItem[][]; moved: ReadonlySet<TextItem> } {
  const moved = new Set<TextItem>();
  const lines = source.map((item, i) => {
    if (moved.has(item)) return [];
    const left = textLeftOf(item, hidden.get(item));
    if (!hidden.get(item)?.includes(true)) return left;
    const along = ({ x, base }: Run): number => intoRun(item, { x, y: base }).x;
    const set = [...source.slice(i + 1), ...placed].filter((other) => !moved.has(other) && beginsOn(item, other));
    for (const other of set) moved.add(other);
    const texts = set.flatMap((other) => textLeftOf(other, hidden.get(other)));
    return [...left, ...texts].sort((a, b) => along(a) - along(b));
  });
  return { lines, moved };
}

/** The runs of any page as saved and pending edits have them, in the order of reading. */
export function withEdits(source: readonly TextItem[], records: readonly Ann[] = []): TextItem[] {
  const placed = placedAmong(records);
  const { lines, moved } = textsInPlace(source, hiddenWords(source, records), placed);
  return [...lines.flat(), ...placed.filter((text) => !moved.has(text))];
}

let reading: Reading | undefined;

const isSeen = ({ isUnseen }: TextItem): boolean => !isUnseen;

function readingNow(): Reading {
  const { titems: source, wordItems } = pageText();
  const records = listAt(here(), 'ann');
  if (reading?.source === source && reading.records === records) return reading;
  const hidden = hiddenWords(source, records);
  const placed = placedAmong(records);
  const left = source.filter(isSeen).flatMap((item) => textLeftOf(item, hidden.get(item)));
  reading = {
    source,
    records,
    hidden,
    items: [...left, ...placed],
    editable: [...left.flatMap((item) => editablePieces(item, inStandardFace)).map(withoutBorders), ...placed],
    words: [...groupBy(wordItems, ({ parentItem }) => parentItem)]
      .flatMap(([item, words]) => (item && isSeen(item) ? words.filter((_, i) => !hidden.get(item)?.[i]) : []))
      .concat(placed),
  };
  return reading;
}

interface Stretch {
  readonly start: number;
  readonly end: number;
}

/** What covered words leave of a text, piece by piece and with the blanks around them. */
function stretchesLeft(str: string, isHidden: readonly boolean[]): Stretch[] {
  const covered = [...str.matchAll(/\S+/g)].filter((_, i) => isHidden[i]);
  return [undefined, ...covered]
    .map((word, i) => ({ start: word ? word.index + word[0].length : 0, end: covered.at(i)?.index ?? str.length }))
    .filter(({ start, end }) => str.slice(start, end).trim());
}

/** What the runs of any page read, by their index, as saved edits have left them. */
export function readableTexts(source: readonly ContentItem[]): Map<number, string> {
  const { lines } = textsInPlace(source, hiddenWords(source));
  return new Map(source.map(({ index }, i) => [index, lines[i].map(({ str }) => str).join(' ')]));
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

/** Each piece that edits leave of a run has a span of its own, so that it is selected where its letters are. */
function layOutPieces(run: ContentItem, isHidden: readonly boolean[] = []): void {
  const { pieceSpans } = pageText();
  const whole = spanOf(run);
  if (!whole || (!isHidden.includes(true) && whole.textContent === run.str)) return;
  const [first = { start: 0, end: 0 }, ...others] = stretchesLeft(run.str, isHidden);
  const spans = pieceSpans.get(run.index) ?? [];
  for (const span of spans.splice(others.length)) span.remove();
  while (spans.length < others.length) {
    const span = element('span', { dir: whole.dir });
    span.style.cssText = whole.style.cssText;
    textLayer().append(span);
    spans.push(span);
  }
  pieceSpans.set(run.index, spans);
  for (const [i, { start, end }] of [first, ...others].entries()) {
    layOutText(i > 0 ? spans[i - 1] : whole, run, start, end);
  }
}

/** What the text layer holds. */
let selectable: Reading | undefined;

/** Answers what can be selected, as the text layer reads it, once that holds this and nothing else. */
export function readableRuns(): readonly TextItem[] {
  for (const run of pageText().titems) layOutPieces(run, readingNow().hidden.get(run));
  selectable = readingNow();
  layOutPlaced(selectable.items);
  return selectable.items.map((item) =>
    item.piece === undefined ? item : { ...item, str: spanOf(item)?.textContent ?? item.str },
  );
}

/** An undone edit takes the selection of its text along. That of another text stays. */
export function endOutdatedSelection(): void {
  const selected = selInfo()?.txt;
  if (!selected || readingNow() === selectable) return;
  readableRuns();
  if (selInfo()?.txt !== selected) clearTextSelection();
}

/** Where a text was deleted there is none, however close its neighbours are. */
function isEmptied(at: Point, nearest: Run): boolean {
  const { source, records } = readingNow();
  const covered = [...replacedBy(records), ...(source.at(0)?.coveredSince ?? [])];
  return covered.some((run) => distanceToRun(run, at) === 0 && !isPartOf(run, asWritten(nearest)));
}

function textAt(runs: readonly TextItem[], at: Point, reach: RunReach): TextItem | null {
  const found = runAt(runs, at, reach);
  return found && distanceToRun(found, at) > 0 && isEmptied(at, found) ? null : found;
}

export const itemAt = (x: number, y: number): TextItem | null => textAt(readingNow().items, { x, y }, ITEM_REACH);

/** The run, or the piece of it, that an edit there sets anew. */
export const editableAt = (at: Point, mayBeMeant: (run: TextItem) => boolean = () => true): TextItem | null =>
  textAt(readingNow().editable.filter(mayBeMeant), at, ITEM_REACH);

export const wordAt = (x: number, y: number): TextItem | null => textAt(readingNow().words, { x, y }, WORD_REACH);

export function isOnLetters(at: Point): boolean {
  const item = itemAt(at.x, at.y);
  return item !== null && distanceToRun(item, at) === 0;
}

/** In reading order. */
export const itemsIn = (boxes: readonly SelectionBox[]): TextItem[] =>
  runsIn(readingNow().items, boxes.map(rectOfLine));

/** Those of a line's pieces, from left to right, that lie between two letters of it. */
function piecesBetween(pieces: readonly TextItem[], line: string, from: number, to: number): TextItem[] {
  let end = 0;
  return pieces.filter(({ str }) => {
    const start = line.indexOf(str, end);
    end = start + str.length;
    return start < to && end > from;
  });
}

/** What can be edited of which at least a letter is selected, in the order of the selection. */
export function itemsSelected(range: Range): TextItem[] {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const pieces = groupBy(readingNow().editable, spanOf);
  return [...textLayer().children].flatMap((span) => {
    const own = span instanceof HTMLElement ? pieces.get(span) : undefined;
    if (!own || !range.intersectsNode(span)) return [];
    const from = span.contains(startContainer) ? offsetIn(span, startContainer, startOffset) : 0;
    const to = span.contains(endContainer) ? offsetIn(span, endContainer, endOffset) : Infinity;
    return from < span.textContent.length && to > 0 ? piecesBetween(own, span.textContent, from, to) : [];
  });
}
