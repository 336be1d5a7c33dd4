/** How much of its line a new text may take. */
import { boxCentre, boxCorners, boxOfPoints, rectContains } from '#core/geometry';
import { intoRun, isPartOf, type Lettered, pointOnRun } from '#engines/pdf/text-runs';
import { listAt, type Place } from '../../annotations/page-records';
import { isTextCover } from '../../annotations/types';
import { asDrawn, BESIDE, lookClosely, sightOf } from './close-up';
import { LETTER, OTHER, PAPER, partsOf, pieceOf, pixelsAround } from './letter-ink';
import { isSpeck } from './letter-pieces';
import { asWritten } from './page-text';
import type { Patch } from './painted';
import { isPlacedText, placedText } from './placed-text';
import { readsAlike } from './reading-flow';

/** In letter sizes: above the line that a text may stand on. */
const ROW = { above: 0.6, below: -0.05 };
/** In letter sizes: the most that is kept free before what is next. In a table, a line stands halfway to the next value. */
const MOST_KEPT_FREE = 0.3;
/** In letter sizes: as far as the border of a tight cell reaches into its value. */
const TOUCHED = 0.1;

type Ends = readonly [left: number, right: number];

export interface Room {
  readonly from: number;
  readonly to: number;
}

/** The ink of lines that run through a text from end to end, such as a wire, and bound no room. `row` goes from left to right. */
function linesThrough({ width }: Patch, marks: Uint8Array, row: readonly number[], [left, right]: Ends): Set<number> {
  const stretches: number[][] = [];
  for (const pixel of row) {
    if (marks[pixel] === PAPER) continue;
    const last = stretches.at(-1);
    if (last?.at(-1) === pixel - 1 && pixel % width > 0) last.push(pixel);
    else stretches.push([pixel]);
  }
  return new Set(
    stretches.filter((stretch) => stretch[0] % width < left && stretch[stretch.length - 1] % width > right).flat(),
  );
}

/**
 * Up to what is next on its line, be it a value, the border of a cell, the line of a dimension or the edge of the sheet. It
 * begins where the text does, or before it where the text is set to the right of its cell or in the middle.
 */
export function roomAround(text: Lettered, place: Place): Room {
  const { end } = lookClosely(text);
  const { patch, letters } = sightOf(text);
  const run = asDrawn(text);
  if (!patch || !letters) return { from: run.x, to: end };
  const row = pixelsAround(patch, run, { ...ROW, before: BESIDE * run.h, after: BESIDE * run.h });
  const { marks } = letters[0];
  const extentsOf = (mark: number, among: readonly number[] = row) =>
    partsOf(
      patch,
      among.filter((pixel) => marks[pixel] === mark),
    )
      .map((part) => pieceOf(patch, run, part))
      .filter((piece) => !isSpeck(piece, run.h))
      .map(({ extent }) => extent);

  const { minX, maxX } = boxOfPoints([{ x: run.w / 2, y: 0 }, ...extentsOf(LETTER).flatMap(boxCorners)]);
  const columnAt = (along: number): number => (run.x + along - patch.x) * patch.scale;
  const lines = linesThrough(patch, marks, row, [columnAt(minX) - 1, columnAt(maxX) + 1]);

  const records = listAt(place, 'ann');
  const covers = records.filter(isTextCover).filter(({ over }) => !over || !isPartOf(over, asWritten(text)));
  const beside = row.filter((pixel) => !lines.has(pixel));
  const drawn = extentsOf(OTHER, beside).filter((extent) => {
    const { x, y } = boxCentre(extent);
    return !covers.some((cover) => rectContains(cover, pointOnRun(run, x, y)));
  });
  const placed = records.filter(isPlacedText).map(placedText);
  const onLine = placed.flatMap((other) => {
    const { x, y } = intoRun(run, { x: other.x, y: other.base });
    return Math.abs(y) < run.h / 2 && readsAlike(run, other) ? { minX: x, maxX: x + other.w } : [];
  });

  const others = [...drawn, ...onLine];
  const touched = TOUCHED * run.h;
  const before = Math.max(...others.flatMap((other) => (other.maxX <= minX + touched ? other.maxX : [])));
  const next = Math.min(end - run.x, ...others.flatMap((other) => (other.minX >= maxX - touched ? other.minX : [])));
  const [gapBefore, gapBehind] = [minX - before, next - maxX];
  const isSetToLeft = gapBefore === Infinity || gapBefore < gapBehind / 2;
  const keptFree = (gap: number): number => Math.min(gap / 2, MOST_KEPT_FREE * run.h);
  return {
    from: run.x + (isSetToLeft ? 0 : Math.min(0, before + keptFree(gapBefore))),
    to: run.x + Math.max(run.w, next - keptFree(gapBehind)),
  };
}
