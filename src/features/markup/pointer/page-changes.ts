import type { Point } from '#core/geometry';
import { painted, shownPage } from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { scalePoint } from '../records/annotation';
import { QV_MEASURE, type ToolName } from '../state';

interface PendingPoints {
  page: number;
  dpi: number;
  tool: ToolName | null;
  points: Point[];
}

const scaled = (points: readonly Point[], scale: number): Point[] => points.map((point) => scalePoint(point, scale));

/** Keeps pending points on the page where they were picked, and at their place when its raster changes resolution. */
export function followShownPage(): void {
  let known: { page: number; dpi: number } | undefined;
  let leftBehind: PendingPoints | undefined;

  function turnTo(page: number): void {
    const { activeTool: tool, points } = QV_MEASURE;
    const returning = leftBehind?.page === page ? leftBehind : undefined;
    if (known && points.length > 0) leftBehind = { ...known, tool, points };
    else if (returning) leftBehind = undefined;
    const isWanted = returning !== undefined && returning.tool === tool;
    QV_MEASURE.points = isWanted && known ? scaled(returning.points, known.dpi / returning.dpi) : [];
  }

  painted.on(() => {
    const shown = shownPage();
    if (!shown || (shown.n === known?.page && shown.dpi === known.dpi)) return;
    const { n: page, dpi } = shown;
    if (known && page !== known.page) turnTo(page);
    const scale = dpi / (known?.dpi ?? dpi);
    known = { page, dpi };
    if (scale === 1) return;
    QV_MEASURE.points = scaled(QV_MEASURE.points, scale);
    QV_MEASURE.cursorImg = scalePoint(QV_MEASURE.cursorImg, scale);
    for (const picks of ['pointsA', 'pointsB'] as const) {
      FiducialAligner[picks] = scaled(FiducialAligner[picks], scale);
    }
  });
}
