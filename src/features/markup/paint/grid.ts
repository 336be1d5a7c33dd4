/*
 * Draws a grid over the visible part of a page, in raster pixels. The calibrator's unit and the
 * frame's dpi set the spacing, and the visible box cut to the sheet sets how far the lines run.
 * Minor and major lines are gathered into separate paths, in colours picked for a dark or a light
 * backdrop.
 */
import { CMP, type OverlayFrame, screenFilter } from '#features/compare';
import { QV_MEASURE } from '../state';
import { type Brush, stroke } from './brush';

/** In raster pixels. */
const LEAST_STEP = 25;
const MAJOR_EVERY = 5;
const COLORS = {
  dark: { minor: 'rgba(56, 189, 248, 0.38)', major: 'rgba(56, 189, 248, 0.65)' },
  light: { minor: 'rgba(2, 132, 199, 0.35)', major: 'rgba(2, 132, 199, 0.62)' },
};

function gridStep(dpi: number): number {
  const { calibrator } = QV_MEASURE;
  // With 0.1 pixels to the mil, 200 mils give 20, which is raised to 25; with 0.3 they give 60.
  const unitsPerStep = calibrator.unit === 'mils' ? 200 : 10;
  return Math.max(LEAST_STEP, Math.round(calibrator.pxPerUnitAt(dpi) * unitsPerStep));
}

const isBackdropDark = (): boolean =>
  CMP.mode === 'over' || CMP.mode === 'diff' || CMP.cur?.isDarkSubstrate === true || screenFilter() === 'blue';

function* linesBetween(min: number, max: number, step: number, major: boolean): Generator<number> {
  // Counting from the page's origin keeps the lines in place while the view pans: from 60 with a
  // step of 25, the first index is 3, at 75.
  for (let index = Math.ceil(min / step); index * step <= max; index++) {
    if ((index % MAJOR_EVERY === 0) === major) yield index * step;
  }
}

export function paintGrid(brush: Brush, { W, H, dpi }: OverlayFrame): void {
  const { context, visible } = brush;
  const step = gridStep(dpi);
  const [left, right] = [Math.max(0, visible.minX), Math.min(W, visible.maxX)];
  const [top, bottom] = [Math.max(0, visible.minY), Math.min(H, visible.maxY)];
  // A sheet wholly out of view turns the clipped range round.
  if (left > right || top > bottom) return;
  const colors = COLORS[isBackdropDark() ? 'dark' : 'light'];
  // The major pass comes second, so its lines lie on top where they cross minor ones.
  for (const major of [false, true]) {
    context.beginPath();
    for (const x of linesBetween(left, right, step, major)) {
      context.moveTo(x, top);
      context.lineTo(x, bottom);
    }
    for (const y of linesBetween(top, bottom, step, major)) {
      context.moveTo(left, y);
      context.lineTo(right, y);
    }
    stroke(brush, major ? colors.major : colors.minor, major ? 1.6 : 1);
  }
}
