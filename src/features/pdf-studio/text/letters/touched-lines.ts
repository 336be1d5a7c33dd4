/** The lines so close to the letters of a run that they are drawn again over its cover. */
import { groupBy } from '#core/collections';
import { type Box, boxCorners, boxesOverlap, boxIntersection, boxOfPoints, boxToRect, padBox } from '#core/geometry';
import { median } from '#core/numbers';
import { intoRun, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { parseHexColor } from '#engines/raster';
import { rimOf } from './covers';
import { type DrawnPiece, FLAT, LONGEST_STROKE } from './painted-letters';
import type { Mark } from './painting';
import { contrast, type Patch, pixelsAround, pointAt } from './pixels';

/** Of a line: a hairline may lie between two rows of pixels, and a dashed line has gaps. */
const LEAST_SHOWN = 0.4;
const LEAST_SOLID = 0.9;

/**
 * Where a straight line shows, to a part of a pixel: other programs then round what lies there as they do the line itself.
 * Nothing when it is hidden or has gaps.
 */
function shownBox(patch: Patch, { box, colour = '' }: Mark): Box | undefined {
  const isLevel = box.maxX - box.minX > box.maxY - box.minY;
  const [along, across] = isLevel ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const [marginX, marginY] = isLevel ? [0, 1 / patch.scale] : [1 / patch.scale, 0];
  const { x, y, w, h } = boxToRect(box);
  const area = { x: x - marginX, base: y + h + marginY, w: w + 2 * marginX, h: h + 2 * marginY };
  const ink = parseHexColor(colour);
  const pixels = pixelsAround(patch, area, { above: 1, below: 0 }).map((pixel) => ({
    at: pointAt(patch, pixel),
    level: contrast(patch, pixel, ink),
  }));
  const most = Math.max(...pixels.map(({ level }) => level));
  const slices = [...groupBy(pixels, ({ at }) => at[along]).values()];
  const shown = slices.flatMap((slice) => {
    const shares = slice.map(({ level }) => 1 - level / most);
    if (!shares.some((share) => share > LEAST_SHOWN)) return [];
    const width = shares.reduce((sum, share) => sum + share, 0);
    return { width, middle: slice.reduce((sum, { at }, i) => sum + at[across] * shares[i], 0) / width };
  });
  if (shown.length === 0 || shown.length < LEAST_SOLID * slices.length) return undefined;
  const middle = median(shown.map((slice) => slice.middle));
  const half = median(shown.map(({ width }) => width)) / patch.scale / 2;
  return isLevel
    ? { ...box, minY: middle - half, maxY: middle + half }
    : { ...box, minX: middle - half, maxX: middle + half };
}

/** In letter sizes, as is `FLAT`. */
const BAR = { mostAbove: 0.25, into: 0.02, beyond: 0.3 };

/**
 * The bars over a run's letters, which say that its signal is negated, and the lines that they touch, as an underscore does
 * the wire that its label stands on, as far as their cover goes. Other programs move lines to whole pixels, and so may put
 * one beside a cover under it. `rest` was drawn without the letters.
 */
export function linesTouched(run: Run, own: readonly DrawnPiece[], marks: readonly Mark[], rest: Patch): Mark[] {
  const letters = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const numbers = new Set(own.map(({ number }) => number));
  const rim = rimOf(run.h);
  return marks.flatMap((mark) => {
    const line = boxOfPoints(boxCorners(mark.box).map((corner) => intoRun(run, corner)));
    const isFlat = line.maxY - line.minY < FLAT.height * run.h;
    if (!isFlat || mark.colour === undefined || numbers.has(mark.number)) return [];
    const above = (letters.minY - line.maxY) / run.h;
    const beyond = Math.max(letters.minX - line.minX, line.maxX - letters.maxX) / run.h;
    const isBar = above > -BAR.into && above < BAR.mostAbove && beyond < BAR.beyond && mark.colour === own[0].colour;
    const isLong = line.maxX - line.minX > LONGEST_STROKE * run.h;
    if (!isBar && !(isLong && own.some(({ extent }) => boxesOverlap(extent, padBox(line, rim))))) return [];
    const { minX, maxX } = boxIntersection(line, padBox(letters, rim));
    const part = boxCorners({ ...line, minX, maxX }).map(({ x, y }) => pointOnRun(run, x, y));
    const box = shownBox(rest, { ...mark, box: isBar ? mark.box : boxOfPoints(part) });
    return box ? { ...mark, box } : [];
  });
}
