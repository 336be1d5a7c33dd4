import { rectToBox, type Size } from '#core/geometry';
import { type InkStyle, paneOffsets, placesOf, shownWidth, type ViewMode } from '#engines/raster';
import { contextOf, createCanvas, encodeCanvas, releaseCanvas } from '#platform/canvas';
import { paintSheet, toImageData } from '#platform/pixel-diff';
import type { PageAnalysis, SlotPreview } from '../analysis/results';
import { drawMarkersToSheetCanvas } from '../sheet/markers';
import { drawOverlay } from '../sheet/overlay';
import { inkStyle } from '../sheet/paint';
import { fullSheetLens } from '../sheet/screen-layer';
import { CMP } from '../state';

export interface SheetImageOptions {
  /** The view's own mode and ink unless given. */
  mode?: ViewMode;
  style?: InkStyle;
  /** A report is printed, so it shows placed markups only, on white; an image shows what the screen does. */
  target?: 'image' | 'report';
  /** Draws the difference markers and ignore zones of a compared page. */
  markers?: boolean;
  /** A larger sheet is scaled down to fit. */
  within?: Size;
  /** Draws last, on the scaled image; `scale` is its pixels to one of the sheet. */
  finish?(context: CanvasRenderingContext2D, scale: number): void;
  /** Makes it a JPEG of this quality, from 0 to 1, in place of a PNG. */
  jpegQuality?: number;
}

export interface SheetImage extends Size {
  bytes: Uint8Array;
}

/** About the screen pixels at which a whole sheet is read. */
const READING_SIZE = { width: 1500, height: 1000 };

/** Darker than on screen: a large sheet's hairlines must survive being printed on a small page. */
const PRINTED_COMMON_INK = { tintC: '#475569', opC: 100 };

const styleOf = ({ style = inkStyle(), target }: SheetImageOptions): InkStyle =>
  target === 'report' ? { ...style, ...PRINTED_COMMON_INK, onPaper: true } : style;

const scaleToFit = ({ width, height }: Size, within?: Size): number =>
  within ? Math.min(1, within.width / width, within.height / height) : 1;

function drawSheet(page: PageAnalysis | SlotPreview, options: SheetImageOptions): HTMLCanvasElement {
  const { n, dpi, W, H } = page;
  const { target = 'image' } = options;
  const mode = 'image' in page ? page.slot : (options.mode ?? CMP.mode);
  const canvas = createCanvas(shownWidth(mode, W), H);
  const context = contextOf(canvas, { willReadFrequently: true });
  if ('image' in page) context.putImageData(toImageData(page.image), 0, 0);
  else paintSheet(context, page, mode, styleOf(options), CMP.phase);
  if (options.markers && 'regions' in page) drawMarkersToSheetCanvas(context, page);
  const keepClear = 'regions' in page ? page.regions.flatMap(placesOf).map(rectToBox) : [];
  const frame = { page: n, dpi, W, H, offsets: paneOffsets(mode, W), target, keepClear };
  // Labels and line widths are sized for the whole sheet in view, or a callout on a large sheet could not be read.
  const zoom = scaleToFit(canvas, READING_SIZE);
  drawOverlay(context, { ...fullSheetLens(canvas.width, H), ...frame, zoom });
  return canvas;
}

function scaledCopy(sheet: HTMLCanvasElement, scale: number): HTMLCanvasElement {
  const [width, height] = [sheet.width, sheet.height].map((side) => Math.max(1, Math.round(side * scale)));
  const copy = createCanvas(width, height);
  const context = contextOf(copy, { willReadFrequently: true });
  context.imageSmoothingQuality = 'high';
  context.drawImage(sheet, 0, 0, width, height);
  return copy;
}

/**
 * The one way a compared or previewed page becomes an image file. The overlay painters always run, and before any
 * scaling, so no export can leave a redaction out or let what it covers bleed past its edge.
 */
export async function sheetImage(
  page: PageAnalysis | SlotPreview,
  options: SheetImageOptions = {},
): Promise<SheetImage> {
  const { within, finish, jpegQuality } = options;
  const sheet = drawSheet(page, options);
  const scale = scaleToFit(sheet, within);
  const canvas = scale < 1 ? scaledCopy(sheet, scale) : sheet;
  try {
    finish?.(contextOf(canvas), scale);
    const bytes = await encodeCanvas(canvas, jpegQuality ? 'image/jpeg' : 'image/png', jpegQuality);
    return { bytes, width: canvas.width, height: canvas.height };
  } finally {
    releaseCanvas(sheet);
    releaseCanvas(canvas);
  }
}
