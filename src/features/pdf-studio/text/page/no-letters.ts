/** Tells what a recogniser has taken for letters, though it is none, or other ones, by where and how large it is drawn. */
import type { Box } from '#core/geometry';
import { quantile } from '#core/numbers';

/** The figures of a value are equally wide, but for the "1". A diameter sign that was read as one is wider. */
const FIGURE = /[02-9]/;
const WIDEST_FIGURE = 1.4;
/** What holes and balloons are read as. They are as wide as high, which these letters are not quite. */
const RINGS = /^[0OoQ()]+$/;
/** What the "±" of a text that runs upwards is read as. A plus sign is lower than a figure. */
const TURNED_SIGN = /^\+[1Il|]$/;
const SAME_LENGTH_WITHIN = 0.1;
/** Of the height of the highest row. An accent or a dot is lower. */
const LEAST_ROW = 0.4;

type Rows = Pick<Box, 'minY' | 'maxY'>;

const widthOf = ({ minX, maxX }: Box): number => maxX - minX;
const heightOf = ({ minY, maxY }: Rows): number => maxY - minY;
const areAlike = (a: number, b: number): boolean => Math.abs(a / b - 1) < SAME_LENGTH_WITHIN;

const isRound = (box: Box): boolean => areAlike(widthOf(box), heightOf(box));

function hasWideFigure(letters: readonly string[], drawn: readonly Box[]): boolean {
  const widths = drawn.flatMap((box, i) => (FIGURE.test(letters[i]) ? widthOf(box) : []));
  return widths.length > 1 && widths.some((width, i) => width > WIDEST_FIGURE * quantile(widths.toSpliced(i, 1)));
}

/** `drawn` are the boxes of what looks like a letter each. */
export function areNoLetters(letters: readonly string[], drawn: readonly Box[]): boolean {
  const text = letters.join('');
  if (RINGS.test(text) && drawn.some(isRound)) return true;
  if (drawn.length !== letters.length) return false;
  const isTurnedSign = TURNED_SIGN.test(text) && areAlike(heightOf(drawn[0]), heightOf(drawn[1]));
  return isTurnedSign || hasWideFigure(letters, drawn);
}

/** Whether some of the strokes stand above others: those of two rows, or of a word that runs upwards. */
export function areInRows(strokes: readonly Box[]): boolean {
  const rows: Rows[] = [];
  for (const stroke of strokes.toSorted((a, b) => a.minY - b.minY)) {
    const last = rows.at(-1);
    if (last && stroke.minY <= last.maxY) rows.splice(-1, 1, { ...last, maxY: Math.max(last.maxY, stroke.maxY) });
    else rows.push(stroke);
  }
  const heights = rows.map(heightOf);
  return heights.filter((height) => height > LEAST_ROW * Math.max(...heights)).length > 1;
}
