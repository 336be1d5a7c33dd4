import { painted, shownPage } from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { scalePoint } from '../records/annotation';
import { QV_MEASURE } from '../state';

/** Keeps pending points and fiducial picks at their place on the page when its raster changes resolution. */
export function followRasterResolution(): void {
  let knownDpi: number | undefined;
  painted.on(() => {
    const dpi = shownPage()?.dpi;
    if (dpi === undefined || dpi === knownDpi) return;
    const scale = dpi / (knownDpi ?? dpi);
    knownDpi = dpi;
    QV_MEASURE.points = QV_MEASURE.points.map((point) => scalePoint(point, scale));
    QV_MEASURE.cursorImg = scalePoint(QV_MEASURE.cursorImg, scale);
    for (const picks of ['pointsA', 'pointsB'] as const) {
      FiducialAligner[picks] = FiducialAligner[picks].map((point) => scalePoint(point, scale));
    }
  });
}
