import Flatbush from 'flatbush';
import { groupBy } from '#core/collections';
import { type Box, boxAround, distance, type Point, padBox, type Rect } from '#core/geometry';
import type { PlacedWord } from './page-text';

/** In letter sizes. */
const REACH = {
  /** From one word of a text to the next. */
  word: 1,
  /** From one cell of a line to the next. */
  cell: 30,
  /** To what a word may belong that stands above or below it. */
  around: 4,
};

/** What stands in more places cannot tell where a line went. */
const MOST_PLACES = 20;

type WordSearch = (minX: number, minY: number, maxX: number, maxY: number) => PlacedWord[];

function indexWords(words: readonly PlacedWord[]): WordSearch {
  const tree = new Flatbush(words.length);
  for (const { x, y, w, h } of words) tree.add(x, y, x + w, y + h);
  tree.finish();
  return (...area) => tree.search(...area).map((position) => words[position]);
}

/** The texts on a word's line, from left to right, with no more than a cell's width between one and the next. */
function lineAround({ x, y, w, h, size }: PlacedWord, wordsIn: WordSearch): PlacedWord[][] {
  const [middle, reach] = [y + h / 2, REACH.cell * size];
  let [start, end] = [x, x + w];
  let line: PlacedWord[] = [];
  for (let count = -1; count < line.length; ) {
    count = line.length;
    line = wordsIn(start - reach, middle, end + reach, middle);
    start = Math.min(...line.map((word) => word.x));
    end = Math.max(...line.map((word) => word.x + word.w));
  }
  const texts: PlacedWord[][] = [];
  for (const word of line.sort((p, q) => p.x - q.x)) {
    const last = texts.at(-1)?.at(-1);
    if (last && word.x - last.x - last.w < REACH.word * size) texts.at(-1)?.push(word);
    else texts.push([word]);
  }
  return texts;
}

/**
 * Which way words went that are `gone` from their places, and those of the others that they became. It is told only where
 * a whole line lies higher or lower, as in a table that got another line, and nothing around it stayed behind: a value
 * that left its label, a signal on the next pin or a part with another number has not moved, but changed. Symbols, strikes
 * and colours are no words, so the line must look the same in its new place as well.
 */
export function findMoves(
  gone: readonly PlacedWord[],
  words: readonly PlacedWord[],
  others: readonly PlacedWord[],
  looksMoved: (area: Box, way: Point, beside: readonly Rect[]) => boolean,
): Map<PlacedWord, Point> {
  const moves = new Map<PlacedWord, Point>();
  if (gone.length === 0 || others.length === 0) return moves;
  const left = new Set(gone);
  const [wordsIn, othersIn] = [words, others].map(indexWords);
  const places = groupBy(others, ({ text }) => text);
  const placesOf = ({ text }: PlacedWord): readonly PlacedWord[] => places.get(text) ?? [];
  const partnerOf = ({ text, size, x, y, w, h }: PlacedWord, way: Point): PlacedWord | undefined => {
    const next = { x: x + way.x, y: y + way.y };
    return othersIn(next.x, next.y, next.x + w, next.y + h).find(
      (other) => other.text === text && distance(other, next) <= size / 2,
    );
  };
  const seen = new Set<PlacedWord>();
  for (const word of gone) {
    if (seen.has(word)) continue;
    const texts = lineAround(word, wordsIn);
    const line = texts.flat();
    for (const other of line) seen.add(other);
    const { minX, minY, maxX, maxY } = padBox(boxAround(line), REACH.around * word.size);
    const stayed = wordsIn(minX, minY, maxX, maxY).filter((other) => !left.has(other));
    const guide = line
      .filter((other) => left.has(other))
      .reduce((best, other) => (placesOf(other).length < placesOf(best).length ? other : best), word);
    if (placesOf(guide).length > MOST_PLACES) continue;
    const way = placesOf(guide)
      .map((place) => ({ x: place.x - guide.x, y: place.y - guide.y }))
      .find(
        (each) => Math.abs(each.y) > word.size / 2 && [...line, ...stayed].every((other) => partnerOf(other, each)),
      );
    if (!way) continue;
    const { minY: top, maxY: bottom } = boxAround(line);
    const partners = line.map((other) => partnerOf(other, way));
    // What else can be read there has been told apart by its words.
    const beside = [
      ...wordsIn(minX, top, maxX, bottom).filter((other) => !line.includes(other)),
      ...othersIn(minX + way.x, top + way.y, maxX + way.x, bottom + way.y)
        .filter((other) => !partners.includes(other))
        .map((other) => ({ ...other, x: other.x - way.x, y: other.y - way.y })),
    ];
    if (!looksMoved({ minX, minY: top, maxX, maxY: bottom }, way, beside)) continue;
    // Among equal values nobody can tell a part that moved from one with another number, so the next text must have left.
    const hasLeft = (text?: readonly PlacedWord[]): boolean => text?.some((other) => left.has(other)) === true;
    for (const other of texts.filter((_, i) => hasLeft(texts[i - 1]) || hasLeft(texts[i + 1])).flat()) {
      const partner = partnerOf(other, way);
      if (partner) moves.set(other, way).set(partner, way);
    }
  }
  return moves;
}
