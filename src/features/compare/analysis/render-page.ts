import { boxCorners, boxEncloses, padBox, type Rect, rectToBox, type Size } from '#core/geometry';
import { IDENTITY, type Matrix, multiply, scaling, transformBox, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import {
  detectSubstrate,
  parseHexColor,
  type RasterImage,
  type Rgb,
  type SheetRaster,
  type Substrate,
  substrateOf,
} from '#engines/raster';
import { readCanvas } from '#platform/canvas';
import { imageAreasOn } from '#platform/image-areas';
import { secureZeroSlice } from '#platform/memory';
import type { PageGround, SlotPage } from '../slots/document';
import { drawImagesExactly } from './exact-images';
import { withScratchCanvas } from './scratch-canvases';
import type { PlacedPage, SheetLayout } from './sheet-layout';

const PAPER = '#ffffff';

/** A page whose ground is further than this from the colour around it, in any channel, would show its edge as ink. */
const VISIBLE_EDGE = 16;

export type PagePlace = Pick<PlacedPage, 'size' | 'toSheet' | 'hasExactImages' | 'layers'>;

interface DrawablePage extends PagePlace {
  page: SlotPage;
  document: PageGround;
}

export const cssColor = ([red, green, blue]: Rgb): string => `rgb(${red} ${green} ${blue})`;

/** Covers everything around the page, and `overlap` pixels of its edge. */
export function fillAroundPage(
  context: CanvasRenderingContext2D,
  { size, toSheet }: PagePlace,
  color: string,
  { sheetToCanvas = IDENTITY, overlap = 0 }: { sheetToCanvas?: Matrix; overlap?: number } = {},
): void {
  const toCanvas = multiply(sheetToCanvas, toSheet);
  const outline = new Path2D();
  for (const corner of boxCorners(rectToBox({ x: 0, y: 0, w: size.width, h: size.height }))) {
    const { x, y } = transformPoint(toCanvas, corner);
    outline.lineTo(x, y);
  }
  outline.closePath();
  const around = new Path2D(outline);
  around.rect(0, 0, context.canvas.width, context.canvas.height);
  context.fillStyle = color;
  context.fill(around, 'evenodd');
  if (overlap === 0) return;
  context.strokeStyle = color;
  context.lineWidth = 2 * overlap;
  context.stroke(outline);
}

/** Draws a page at its place on a raster of that dpi; `sheetToCanvas` picks and magnifies a part of the raster. */
export async function drawPage(
  context: CanvasRenderingContext2D,
  placed: DrawablePage,
  dpi: number,
  signal: AbortSignal,
  sheetToCanvas: Matrix = IDENTITY,
): Promise<void> {
  signal.throwIfAborted();
  const scale = (dpi / POINTS_PER_INCH) * sheetToCanvas[0];
  const transform = multiply(multiply(sheetToCanvas, placed.toSheet), scaling(1 / scale));
  const exact = placed.hasExactImages ? drawImagesExactly(context, transform) : null;
  const task = placed.page.render({
    canvasContext: context,
    viewport: placed.page.getViewport({ scale }),
    transform: exact?.transform ?? transform,
    background: placed.document.background ?? PAPER,
    layers: placed.layers,
  });
  const cancel = () => task.cancel();
  signal.addEventListener('abort', cancel);
  try {
    await task.promise;
  } finally {
    signal.removeEventListener('abort', cancel);
    exact?.end();
  }
  signal.throwIfAborted();
}

/** A canvas that the browser could not allocate gives no picture, or a transparent one. */
async function readPixels(context: CanvasRenderingContext2D, memory: ArrayBuffer): Promise<RasterImage> {
  const { width, height } = context.canvas;
  const data = new Uint8ClampedArray(memory);
  const isRead = await readCanvas(context.canvas, memory).then(
    () => true,
    () => false,
  );
  if (!isRead || context.isContextLost() || data.at(-1) === 0) {
    throw new Error(`there is not enough memory for a raster of ${width} × ${height} pixels`);
  }
  return { width, height, data };
}

export interface RasterisedPage {
  image: RasterImage;
  /** Where it shows scans and photographs, in pixels. */
  imageAreas: readonly Rect[];
}

/** Beside a scan that fills its page, if it is one. */
function areasAroundScan({ size, toSheet }: PagePlace, images: readonly Rect[], { width, height }: Size): Rect[] {
  const page = transformBox(toSheet, rectToBox({ x: 0, y: 0, w: size.width, h: size.height }));
  if (!images.some((image) => boxEncloses(padBox(rectToBox(image), 1), page))) return [];
  return [
    { x: 0, y: 0, w: width, h: page.minY },
    { x: 0, y: page.maxY, w: width, h: height - page.maxY },
    { x: 0, y: 0, w: page.minX, h: height },
    { x: page.maxX, y: 0, w: width - page.maxX, h: height },
  ].filter(({ w, h }) => w > 0 && h > 0);
}

async function rasterise(
  context: CanvasRenderingContext2D,
  placed: DrawablePage,
  dpi: number,
  signal: AbortSignal,
  memory: ArrayBuffer,
): Promise<RasterisedPage> {
  const surround = placed.document.background ?? PAPER;
  await drawPage(context, placed, dpi, signal);
  // A page may have content beyond its own edges, which no viewer shows.
  fillAroundPage(context, placed, surround);
  const image = await readPixels(context, memory);
  const imageAreas = imageAreasOn(context.canvas);
  if (placed.document.background) return { image, imageAreas };
  const ground = detectSubstrate([{ ...placed, image }]).background;
  if (parseHexColor(surround).every((channel, i) => Math.abs(channel - ground[i]) <= VISIBLE_EDGE)) {
    return { image, imageAreas };
  }
  fillAroundPage(context, placed, cssColor(ground), { overlap: 1.5 });
  // The tint of a scan is no more a difference beside it than on it.
  const around = areasAroundScan(placed, imageAreas, context.canvas);
  return { image: await readPixels(context, memory), imageAreas: [...imageAreas, ...around] };
}

/** Reads the picture into `memory`, which has four bytes for each pixel. */
export function rasterisePage(
  placed: DrawablePage,
  { W, H, dpi }: SheetRaster,
  signal: AbortSignal,
  memory: ArrayBuffer,
): Promise<RasterisedPage> {
  // Whatever comes of the drawing, nothing of an earlier page is left in there.
  secureZeroSlice(new Uint8Array(memory));
  return withScratchCanvas(W, H, (context) => rasterise(context, placed, dpi, signal, memory));
}

type Images = Partial<Record<Slot, RasterImage>>;

const picturedPages = (layout: SheetLayout, images: Images) =>
  SLOTS.flatMap((slot) => {
    const [placed, image] = [layout[slot], images[slot]];
    return placed && image ? { ...placed, image } : [];
  });

/** The substrate of the pages of a sheet: as their documents all know it, else as their pictures show it. */
export function sheetSubstrate(layout: SheetLayout, images: Images): Substrate {
  const pages = picturedPages(layout, images);
  const [known, ...others] = new Set(pages.map(({ document }) => document.substrate ?? document.background));
  return known && others.length === 0 ? substrateOf(parseHexColor(known)) : detectSubstrate(pages);
}

/**
 * Where a difference in shade may be noise: on the images of pages that are drawn. Nothing is known of other pages, and
 * a CAD sheet has its exact comparison, and tints of its own.
 */
export const noisyAreas = (layout: SheetLayout, images: Record<Slot, readonly Rect[]>): readonly Rect[] | undefined =>
  SLOTS.every((slot) => layout[slot]?.page.source) ? [...images.A, ...images.B] : undefined;
