/*
 * Keeps unfinished points, aligner picks and the cursor in step with the page on screen. The place
 * last shown is remembered and compared at each painting, and the difference in page or resolution
 * is applied to the points. Refits, swaps and turns move the points through the matrix they
 * supply, and a new job drops everything pending. Points left on one other page are kept for a
 * return to it.
 */
import type { Point } from '#core/geometry';
import { type Matrix, scaling, transformPoint } from '#core/matrix';
import {
  type Anchored,
  documentsChanged,
  jobBegun,
  onPresentFit,
  onSwappedSheet,
  onTurnedSheet,
  painted,
  scaleChanged,
  sheetsTurned,
  shownPage,
  slotsSwapped,
} from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { scalePoint } from '../records/annotation';
import { presentPlace } from '../records/edits';
import { inPixels } from '../records/refit';
import { QV_MEASURE, type ToolName } from '../state';

interface Place extends Anchored {
  page: number;
  dpi: number;
}

interface PendingPoints extends Place {
  tool: ToolName | null;
  points: Point[];
}

const scaled = (points: readonly Point[], scale: number): Point[] => points.map((point) => scalePoint(point, scale));

function movePicks(move: Matrix): void {
  const moved = (points: readonly Point[]): Point[] => points.map((point) => transformPoint(move, point));
  QV_MEASURE.points = moved(QV_MEASURE.points);
  for (const picks of ['pointsA', 'pointsB'] as const) FiducialAligner[picks] = moved(FiducialAligner[picks]);
}

/**
 * Keeps pending points on the page where they were picked, and at their place when its raster changes resolution or its
 * CAD drawing is fitted anew.
 */
export function followShownPage(): void {
  let known: Place | undefined;
  let leftBehind: PendingPoints | undefined;

  function turnTo(page: number): void {
    const { activeTool: tool, points } = QV_MEASURE;
    // Read first, because the next lines may overwrite or clear what was left behind.
    const returning = leftBehind?.page === page ? leftBehind : undefined;
    // Only one page's points are kept: leaving another page with points pending replaces the
    // earlier ones.
    if (known && points.length > 0) leftBehind = { ...known, tool, points };
    else if (returning) leftBehind = undefined;
    const isWanted = returning !== undefined && returning.tool === tool;
    // The points are brought to the resolution of the page being left, since the painting handler
    // then scales all points to the new one. Points from 150 dpi, with a 300 dpi page being left,
    // are doubled here and halved there.
    QV_MEASURE.points = isWanted && known ? scaled(returning.points, known.dpi / returning.dpi) : [];
  }

  function follow(relaid: typeof onPresentFit): void {
    // Nothing is moved before a first page is known. The move is turned into pixels at the
    // resolution the points are held in.
    known &&= relaid(known, (place, move) => {
      movePicks(inPixels(move, place.dpi));
      return place;
    });
    // Points left on another page have their own dpi and are moved apart from the live ones.
    leftBehind &&= relaid(leftBehind, (pending, move) => ({
      ...pending,
      points: pending.points.map((point) => transformPoint(inPixels(move, pending.dpi), point)),
    }));
  }

  jobBegun.on(() => {
    leftBehind = undefined;
    QV_MEASURE.points = [];
    Object.assign(FiducialAligner, { pointsA: [], pointsB: [] });
  });
  documentsChanged.on(() => follow(onPresentFit));
  scaleChanged.on(() => follow(onPresentFit));
  slotsSwapped.on(() => follow(onSwappedSheet));
  sheetsTurned.on((turn) => follow(onTurnedSheet(turn)));
  painted.on(() => {
    const shown = shownPage();
    // Most paintings change neither page nor resolution and end here.
    if (!shown || (shown.n === known?.page && shown.dpi === known.dpi)) return;
    const { n: page, dpi } = shown;
    // Must come before `known` is replaced, as it needs the place being left.
    if (known && page !== known.page) turnTo(page);
    // The first page has nothing to compare with and gets a scale of 1. Going from 150 to 300 dpi
    // gives 2, so a point at 40 moves to 80.
    const scale = dpi / (known?.dpi ?? dpi);
    known = presentPlace();
    if (scale === 1) return;
    movePicks(scaling(scale));
    QV_MEASURE.cursorImg = scalePoint(QV_MEASURE.cursorImg, scale);
  });
}
