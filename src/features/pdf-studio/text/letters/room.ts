/** How much of its line a new text may take. */
import { boxCentre, boxCorners, boxOfPoints, rectContains } from '#core/geometry';
import { intoRun, isPartOf, type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { listAt, type Place } from '../../annotations/page-records';
import { isTextCover } from '../../annotations/types';
import { asWritten } from '../page/page-text';
import { isPlacedText, placedText } from '../page/placed-text';
import { readsAlike } from '../page/runs';
import { asDrawn, BESIDE, lookClosely, sightOf } from './close-up';
import { LETTER, OTHER, PAPER, type Patch, partsOf, pieceOf, pointAt } from './pixels';
import { isSpeck } from './scanned-letters';

/** In letter sizes: above the line that a text may stand on. */
const ROW = { above: 0.6, below: -0.05 };
/** In letter sizes: the most that is kept free before what is next. In a table, a line stands halfway to the next value. */
const MOST_KEPT_FREE = 0.3;
/** In letter sizes: as far as the border of a tight cell reaches into its value. */
const TOUCHED = 0.1;

type Ends = readonly [left: number, right: number];

/** Along the text, from its start on. */
export interface Room {
  readonly from: number;
  readonly to: number;
}

/** What is marked along a run, as if it were level, and how that lies on it. */
function rowAlong(patch: Patch, marks: Uint8Array, run: Run): Patch & { readonly marks: Uint8Array } {
  const { scale } = patch;
  const [width, height] = [run.w + 2 * BESIDE * run.h, (ROW.above + ROW.below) * run.h].map((length) =>
    Math.max(1, Math.round(length * scale)),
  );
  const row = { data: [], width, height, x: -BESIDE * run.h, y: -ROW.above * run.h, scale };
  const along = new Uint8Array(width * height);
  for (const pixel of along.keys()) {
    const at = pointAt(row, pixel);
    const { x, y } = pointOnRun(run, at.x, at.y);
    const [column, line] = [Math.floor((x - patch.x) * scale), Math.floor((y - patch.y) * scale)];
    const isInside = column >= 0 && column < patch.width && line >= 0 && line < patch.height;
    if (isInside) along[pixel] = marks[line * patch.width + column];
  }
  return { ...row, marks: along };
}

/** The ink of lines that run through a text from end to end, such as a wire, and bound no room. */
function linesThrough(marks: Uint8Array, width: number, [left, right]: Ends): Set<number> {
  const stretches: number[][] = [];
  for (const [pixel, mark] of marks.entries()) {
    if (mark === PAPER) continue;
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
  const { patch, letters } = sightOf(text);
  const run = asDrawn(text);
  const end = lookClosely(text).end - intoRun(text, { x: run.x, y: run.base }).x;
  if (!patch || !letters) return { from: 0, to: end };
  const { marks, ...row } = rowAlong(patch, letters[0].marks, run);
  const level = { x: 0, base: 0, w: run.w, h: run.h };
  const extentsOf = (mark: number, spared: ReadonlySet<number> = new Set()) =>
    partsOf(
      row,
      [...marks.keys()].filter((pixel) => marks[pixel] === mark && !spared.has(pixel)),
    )
      .map((part) => pieceOf(row, level, part))
      .filter((piece) => !isSpeck(piece, run.h))
      .map(({ extent }) => extent);

  const { minX, maxX } = boxOfPoints([{ x: run.w / 2, y: 0 }, ...extentsOf(LETTER).flatMap(boxCorners)]);
  const columnAt = (along: number): number => (along - row.x) * row.scale;
  const lines = linesThrough(marks, row.width, [columnAt(minX) - 1, columnAt(maxX) + 1]);

  const records = listAt(place, 'ann');
  const covers = records.filter(isTextCover).filter(({ over }) => !over || !isPartOf(over, asWritten(text)));
  const drawn = extentsOf(OTHER, lines).filter((extent) => {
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
  const next = Math.min(end, ...others.flatMap((other) => (other.minX >= maxX - touched ? other.minX : [])));
  const [gapBefore, gapBehind] = [minX - before, next - maxX];
  const isSetToLeft = gapBefore === Infinity || gapBefore < gapBehind / 2;
  const keptFree = (gap: number): number => Math.min(gap / 2, MOST_KEPT_FREE * run.h);
  return {
    from: isSetToLeft ? 0 : Math.min(0, before + keptFree(gapBefore)),
    to: Math.max(run.w, next - keptFree(gapBehind)),
  };
}
