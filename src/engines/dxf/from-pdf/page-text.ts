import { type Box, type Point, toDegrees } from '#core/geometry';
import { multiply, transformBox } from '#core/matrix';
import { FONT_SIZE } from '../text/lettering';
import { matrixOf, type Sheet } from './source-page';

export interface TextRun {
  text: string;
  origin: Point;
  /** Of a capital. */
  height: number;
  /** Degrees. */
  rotation: number;
  /** All that the glyphs may cover on the sheet. */
  extent: Box;
}

const DEFAULT_FONT_SIZE = 10;
/** In font sizes below the baseline. */
const DESCENT = 0.2;

/** The extent of an item in font sizes from its origin. Without a measured width every glyph counts as a full square. */
function glyphExtent(item: object, text: string, fontSize: number): Box {
  if ('dir' in item && item.dir === 'ttb') return { minX: -1, minY: -text.length, maxX: 1, maxY: 1 };
  const width = 'width' in item && typeof item.width === 'number' ? item.width / fontSize : 0;
  return { minX: 0, minY: -DESCENT, maxX: width || text.length, maxY: 1 - DESCENT };
}

const lettersOf = (text: string): string => text.normalize('NFKC').replace(/\s+/g, '');

/**
 * The items that are not on a hidden layer. An item does not say on which layer it is, but items and operators give the
 * same letters in the same order.
 */
export function shownItems(items: readonly object[], runs: Iterable<{ text: string; isHidden: boolean }>): object[] {
  const hidden: boolean[] = [];
  let letters = '';
  for (const { text, isHidden } of runs) {
    const run = lettersOf(text);
    letters += run;
    for (let i = 0; i < run.length; i++) hidden.push(isHidden);
  }
  if (!hidden.includes(true)) return [...items];
  let position = 0;
  return items.filter((item) => {
    const wanted = 'str' in item && typeof item.str === 'string' ? lettersOf(item.str) : '';
    const found = wanted ? letters.indexOf(wanted, position) : -1;
    if (found < 0) return true;
    position = found + wanted.length;
    return !hidden[found];
  });
}

/** The renderer lists marked-content brackets among the items; they carry no string. */
export function* textRuns(items: readonly object[], sheet: Sheet): Generator<TextRun> {
  for (const item of items) {
    const text = 'str' in item && typeof item.str === 'string' ? item.str : '';
    const textMatrix = 'transform' in item ? matrixOf(item.transform) : undefined;
    if (text.trim() === '' || !textMatrix) continue;
    const matrix = multiply(sheet.fromUserSpace, textMatrix);
    const [a, b, , , x, y] = matrix;
    const fontSize = Math.hypot(textMatrix[0], textMatrix[1]) || DEFAULT_FONT_SIZE;
    yield {
      text,
      origin: { x, y },
      height: (Math.hypot(a, b) || DEFAULT_FONT_SIZE) / FONT_SIZE,
      rotation: toDegrees(Math.atan2(b, a)),
      extent: transformBox(matrix, glyphExtent(item, text, fontSize)),
    };
  }
}
