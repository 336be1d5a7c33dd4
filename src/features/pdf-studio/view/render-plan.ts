import { clamp, type Size } from '#core/geometry';
import { CSS_PIXELS_PER_POINT, type FitMode } from '../document/state';

/** Budgets in device pixels. */
const CANVAS_CEILING = 60_000_000;
const COMFORTABLE_CANVAS = 12_500_000;
const SHARP_CANVAS = 22_000_000;
const SUPERSAMPLE_CANVAS = 20_000_000;
/** The browser leaves a canvas with a longer side blank. */
const MAX_CANVAS_SIDE = 65_000;

/** In points, some 35 metres: a damaged size, or a page of which no canvas could show any detail. It gets a small one. */
const ENDLESS_PAGE_SIDE = 100_000;
const TOKEN_CANVAS_SIDE = 2048;

/** Beyond this many CSS pixels per point, lines are wide enough to need less oversampling. */
const CLOSE_UP = 1.35;
const MAX_SUPERSAMPLE_SCALE = 4;
/** Drawing down from a picture that is barely larger only blurs. */
const SUPERSAMPLE_GAIN = 0.88;

export interface RenderPlan {
  /** Device pixels per CSS pixel. */
  density: number;
  /** The page canvas, in device pixels. */
  target: Size;
  /** The scale to render at; the picture is drawn down to `target` when `supersampled`. */
  scale: number;
  supersampled: boolean;
}

function densityFor(cssArea: number, k: number, pixelRatio: number): number {
  const densityAt = (budget: number): number => Math.sqrt(budget / Math.max(1, cssArea));
  let density = Math.max(pixelRatio, k > CLOSE_UP ? 2 / Math.sqrt(k / CLOSE_UP) : 2);
  const asked = cssArea * density ** 2;
  density = Math.min(density, densityAt(CANVAS_CEILING));
  if (asked > COMFORTABLE_CANVAS) {
    density = Math.max(Math.min(pixelRatio, 1.5), density * Math.sqrt(COMFORTABLE_CANVAS / asked));
  }
  density = Math.min(density, densityAt(CANVAS_CEILING));
  const wanted = k < CLOSE_UP ? Math.max(2.25 * pixelRatio, 2.5) : Math.max(1.75 * pixelRatio, 2);
  return Math.max(density, Math.min(wanted, densityAt(SHARP_CANVAS)));
}

/** How to draw a page of this size in points at `k` CSS pixels per point. */
export function planRender({ width, height }: Size, k: number, pixelRatio: number): RenderPlan {
  const side = Math.max(width, height);
  const maxScale = (side > ENDLESS_PAGE_SIDE ? TOKEN_CANVAS_SIDE : MAX_CANVAS_SIDE) / side;
  const density = Math.min(densityFor(width * height * k * k, k, pixelRatio), maxScale / k);
  const direct = k * density;
  const high = Math.min(MAX_SUPERSAMPLE_SCALE, maxScale, Math.sqrt(SUPERSAMPLE_CANVAS / Math.max(1, width * height)));
  const supersampled = direct < SUPERSAMPLE_GAIN * high;
  return {
    density,
    target: { width: Math.max(1, Math.round(width * direct)), height: Math.max(1, Math.round(height * direct)) },
    scale: supersampled ? high : direct,
    supersampled,
  };
}

/** CSS pixels kept free around a fitted page, for the ruler and the floating page bar among others. */
const FIT_MARGIN = { width: 48, height: 116 };
const MIN_FIT_ROOM = 60;
const MIN_FIT_ZOOM = 0.1;
const MAX_FIT_ZOOM: Record<FitMode, number> = { page: 3, width: 4 };

/** Nothing when the view is hidden or too small to fit anything into. */
export function fitZoom(page: Size, view: Size, mode: FitMode): number | undefined {
  const roomWidth = view.width - FIT_MARGIN.width;
  const roomHeight = view.height - FIT_MARGIN.height;
  if (roomWidth < MIN_FIT_ROOM || roomHeight < MIN_FIT_ROOM) return undefined;
  const byWidth = roomWidth / (page.width * CSS_PIXELS_PER_POINT);
  const byHeight = roomHeight / (page.height * CSS_PIXELS_PER_POINT);
  return clamp(mode === 'width' ? byWidth : Math.min(byWidth, byHeight), MIN_FIT_ZOOM, MAX_FIT_ZOOM[mode]);
}
