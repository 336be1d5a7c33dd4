/** How much of its line a new text may take. */
import { boxOfPoints, rectContains } from '#core/geometry';
import { intoRun, isPartOf, type Lettered, pointOnRun } from '#engines/pdf/text-runs';
import { listAt, type Place } from '../../annotations/page-records';
import { isTextCover } from '../../annotations/types';
import { asWritten } from '../page/page-text';
import { isPlacedText, placedText } from '../page/placed-text';
import { asDrawn, BESIDE, lookClosely, sightOf } from './close-up';
import { LETTER, OTHER, PAPER } from './pixels';

/** In letter sizes: above the line that a text may stand on. */
const ROW = { above: 0.6, below: -0.05 };
/** In letter sizes. */
const CAPITAL = 0.7;
/** In letter sizes: the most that is kept free before what is next. In a table, a line stands halfway to the next value. */
const MOST_KEPT_FREE = 0.3;
/** In letter sizes: what stands closer behind, as "±0.15" does, belongs to the value, which then grows away from it. */
const ABUTS = 0.2;
/** In letter sizes: as far as the border of a tight cell reaches into its value. */
const TOUCHED = 0.1;

/** Along the text, from its start on. */
interface Room {
  readonly from: number;
  readonly to: number;
}

const stepsBetween = (from: number, to: number, step: number): number[] =>
  Array.from({ length: Math.max(1, Math.round((to - from) / step)) }, (_, i) => from + (i + 0.5) * step);

/**
 * Up to what is next on its line, be it a value, the border of a cell, the line of a dimension or the edge of the sheet. It
 * begins where the text does, or before it where the text is set to the right of its cell or in the middle.
 */
export function roomAround(text: Lettered, place: Place): Room {
  const { patch, letters } = sightOf(text);
  const run = asDrawn(text);
  const end = lookClosely(text).end - intoRun(text, { x: run.x, y: run.base }).x;
  if (!patch || !letters) return { from: 0, to: end };
  const { marks } = letters[0];
  const records = listAt(place, 'ann');
  const covers = records.filter(isTextCover).filter(({ over }) => !over || !isPartOf(over, asWritten(text)));

  const markAt = (x: number, y: number): number => {
    const at = pointOnRun(run, x, y);
    const [column, row] = [Math.floor((at.x - patch.x) * patch.scale), Math.floor((at.y - patch.y) * patch.scale)];
    const isInside = column >= 0 && column < patch.width && row >= 0 && row < patch.height;
    const mark = isInside ? marks[row * patch.width + column] : PAPER;
    return mark === OTHER && covers.some((cover) => rectContains(cover, at)) ? PAPER : mark;
  };
  const columns = stepsBetween(-BESIDE * run.h, run.w + BESIDE * run.h, 1 / patch.scale);
  const rows = stepsBetween(-ROW.above * run.h, ROW.below * run.h, 1 / patch.scale).map((y) =>
    columns.map((x) => markAt(x, y)),
  );
  const isOfText = columns.map((_, i) => rows.some((row) => row[i] === LETTER));
  const [first, last] = [isOfText.indexOf(true), isOfText.lastIndexOf(true)];
  const [minX, maxX] = first < 0 ? [run.w / 2, run.w / 2] : [columns[first], columns[last]];
  // A wire runs on through a text from end to end, and bounds no room.
  const besideWires = rows.filter((row) => row.slice(Math.max(0, first - 2), last + 3).includes(PAPER));
  const drawn = columns
    .filter((_, i) => besideWires.some((row) => row[i] === OTHER))
    .map((x) => ({ minX: x, maxX: x }));
  const placed = records.filter(isPlacedText).map(placedText);
  // One that is turned may stand on the line as well.
  const onLine = placed
    .map((other) => {
      const corners = [0, other.w].flatMap((x) => [0, -CAPITAL * other.h].map((y) => pointOnRun(other, x, y)));
      return boxOfPoints(corners.map((corner) => intoRun(run, corner)));
    })
    .filter(({ minY, maxY }) => maxY > -ROW.above * run.h && minY < ROW.below * run.h);

  const others = [...drawn, ...onLine];
  const touched = TOUCHED * run.h;
  const before = Math.max(...others.flatMap((other) => (other.maxX <= minX + touched ? other.maxX : [])));
  const next = Math.min(end, ...others.flatMap((other) => (other.minX >= maxX - touched ? other.minX : [])));
  const [gapBefore, gapBehind] = [minX - before, next - maxX];
  const isSetToLeft = gapBefore === Infinity ? gapBehind >= ABUTS * run.h : gapBefore < gapBehind / 2;
  const keptFree = (gap: number): number => Math.min(gap / 2, MOST_KEPT_FREE * run.h);
  return {
    from: isSetToLeft ? 0 : Math.min(0, Math.max(before, -BESIDE * run.h) + keptFree(gapBefore)),
    // Its cell may cut the text off before its end.
    to: Math.max(first < 0 ? run.w : maxX, next - keptFree(gapBehind)),
  };
}
