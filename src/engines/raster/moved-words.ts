import Flatbush from 'flatbush';
import { groupBy } from '#core/collections';
import { boxAround, distance, type Point, padBox } from '#core/geometry';
import type { PlacedWord } from './page-text';

/** In letter sizes. */
const REACH = {
  /** Words that stand closer together are one text. */
  text: 1,
  /** From one cell of a line to the next. */
  cell: 40,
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

/** The word and all that stands on its line with no more than `gap` between one and the next. */
function lineAround({ x, y, w, h }: PlacedWord, gap: number, wordsIn: WordSearch): PlacedWord[] {
  const middle = y + h / 2;
  let [start, end, count] = [x, x + w, 0];
  for (;;) {
    const line = wordsIn(start - gap, middle, end + gap, middle);
    if (line.length === count) return line;
    count = line.length;
    start = Math.min(...line.map((word) => word.x));
    end = Math.max(...line.map((word) => word.x + word.w));
  }
}

/**
 * Which way words went that are `gone` from their places, and those of the others that they became. It is told only where
 * a whole line of several texts lies higher or lower, as in a table that got another line, and nothing around it stayed
 * behind: a value that left its label, a signal on the next pin or a part with another number has not moved, but changed.
 */
export function findMoves(
  gone: readonly PlacedWord[],
  words: readonly PlacedWord[],
  others: readonly PlacedWord[],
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
    const line = lineAround(word, REACH.cell * word.size, wordsIn);
    const leftLine = line.filter((other) => left.has(other));
    for (const other of leftLine) seen.add(other);
    const text = new Set(lineAround(word, REACH.text * word.size, wordsIn));
    if (leftLine.every((other) => text.has(other))) continue;
    const { minX, minY, maxX, maxY } = padBox(boxAround(line), REACH.around * word.size);
    const stayed = wordsIn(minX, minY, maxX, maxY).filter((other) => !left.has(other));
    const guide = leftLine.reduce((best, other) => (placesOf(other).length < placesOf(best).length ? other : best));
    if (placesOf(guide).length > MOST_PLACES) continue;
    const way = placesOf(guide)
      .map((place) => ({ x: place.x - guide.x, y: place.y - guide.y }))
      .find(
        (each) => Math.abs(each.y) > word.size / 2 && [...line, ...stayed].every((other) => partnerOf(other, each)),
      );
    if (!way) continue;
    for (const other of line) {
      const partner = partnerOf(other, way);
      if (partner) moves.set(other, way).set(partner, way);
    }
  }
  return moves;
}
