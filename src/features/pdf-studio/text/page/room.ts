/** How much of its line a new text may take. */
import { boxCentre, boxCorners, boxOfPoints, rectContains } from '#core/geometry';
import { intoRun, type Lettered, pointOnRun } from '#engines/pdf/text-runs';
import { listAt, type Place } from '../../annotations/page-records';
import { isTextCover } from '../../annotations/types';
import { asDrawn, BESIDE, lookClosely } from './close-up';
import { LETTER, OTHER, partsOf, pieceOf, pixelsAround } from './letter-ink';
import { isSpeck } from './letter-pieces';
import { isPlacedText, placedText } from './placed-text';
import { readsAlike } from './reading-flow';

/** In letter sizes: above the line that a text may stand on. */
const ROW = { above: 0.6, below: -0.05 };
/** In letter sizes: the most that is kept free before what is next. In a table, a line stands halfway to the next value. */
const MOST_KEPT_FREE = 0.3;

export interface Room {
  readonly from: number;
  readonly to: number;
}

/**
 * Up to what is next on its line, be it a value, the border of a cell, the line of a dimension or the edge of the sheet. It
 * begins where the text does, or before it where the text is set to the right of its cell or in the middle.
 */
export function roomAround(text: Lettered, place: Place): Room {
  const closeUp = lookClosely(text);
  const look = closeUp.look();
  const run = asDrawn(text);
  if (!look) return { from: run.x, to: closeUp.end };
  const { patch, letters } = look;
  const row = pixelsAround(patch, run, { ...ROW, before: BESIDE * run.h, after: BESIDE * run.h });
  const extentsOf = (mark: number) =>
    partsOf(
      patch,
      row.filter((pixel) => letters[0].marks[pixel] === mark),
    )
      .map((part) => pieceOf(patch, run, part))
      .filter((piece) => !isSpeck(piece, run.h))
      .map(({ extent }) => extent);

  const records = listAt(place, 'ann');
  const covers = records.filter(isTextCover);
  const drawn = extentsOf(OTHER).filter((extent) => {
    const { x, y } = boxCentre(extent);
    return !covers.some((cover) => rectContains(cover, pointOnRun(run, x, y)));
  });
  const placed = records.filter(isPlacedText).map(placedText);
  const onLine = placed.flatMap((other) => {
    const { x, y } = intoRun(run, { x: other.x, y: other.base });
    return Math.abs(y) < run.h / 2 && readsAlike(run, other) ? { minX: x, maxX: x + other.w } : [];
  });

  const { minX, maxX } = boxOfPoints([{ x: run.w / 2, y: 0 }, ...extentsOf(LETTER).flatMap(boxCorners)]);
  const others = [...drawn, ...onLine];
  const before = Math.max(...others.flatMap((other) => (other.maxX <= minX ? other.maxX : [])));
  const next = Math.min(closeUp.end - run.x, ...others.flatMap((other) => (other.minX >= maxX ? other.minX : [])));
  const [gapBefore, gapBehind] = [minX - before, next - maxX];
  const isSetToLeft = gapBefore === Infinity || gapBefore < gapBehind / 2;
  const keptFree = (gap: number): number => Math.min(gap / 2, MOST_KEPT_FREE * run.h);
  return {
    from: run.x + (isSetToLeft ? 0 : Math.min(0, before + keptFree(gapBefore))),
    to: run.x + Math.max(run.w, next - keptFree(gapBehind)),
  };
}
