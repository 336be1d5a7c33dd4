import { boxToRect, normalizeDegrees, type Point, type Rect, rectToBox, type Size } from '#core/geometry';
import {
  about,
  invert,
  type Matrix,
  multiply,
  rotation,
  scaling,
  sequence,
  transformBox,
  translation,
} from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import type { Slot } from '#core/slots';
import type { ViewMode } from './model';

/** How a slot's page is laid on the raster. The steps apply in the order of the fields. */
export interface SlotPose {
  /** 0, 90, 180 or 270, clockwise, on top of the page's own rotation. */
  deg: number;
  /** Flips the turned page left to right, in place. */
  mirrorX: boolean;
  mirrorY: boolean;
  /** Degrees clockwise about the raster centre. */
  rot: number;
  /** Raster pixels. */
  dx: number;
  dy: number;
  /** Given for a page that lies on the other revision's, and goes wherever that one goes. None of the steps apply. */
  onto?: PageUnder;
}

export interface PageUnder {
  /** From points of the page to points of the one under it. */
  map: Matrix;
  size: Size;
  pose: SlotPose;
}

export const UPRIGHT: Readonly<SlotPose> = { deg: 0, mirrorX: false, mirrorY: false, rot: 0, dx: 0, dy: 0 };

/** The raster that both pages of a pair are drawn on. */
export interface SheetRaster {
  W: number;
  H: number;
  dpi: number;
}

export interface RasterCeiling {
  /** Longest side, in pixels. */
  MAXDIM: number;
  MAXAREA: number;
}

export const RASTER_CEILINGS = {
  detail: { MAXDIM: 9000, MAXAREA: 45_000_000 },
  perf: { MAXDIM: 6144, MAXAREA: 25_000_000 },
  nativeDxf: { MAXDIM: 4600, MAXAREA: 16_000_000 },
} as const satisfies Record<string, RasterCeiling>;

/** Keeps 612 points at 300 dpi from rounding up to 2551 pixels. */
const ROUNDING_SLACK = 1e-6;

/** A page that gets less than one dot to the inch has a damaged size. A full raster of it would only cost time. */
const TOKEN_RASTER_SIDE = 1024;

export const turnedSize = (page: Size, deg: number): Size =>
  normalizeDegrees(deg) % 180 === 90 ? { width: page.height, height: page.width } : page;

/** The raster that holds every page (in points, already turned) at `dpi`, or at the most the ceiling allows. */
export function fitRaster(pages: readonly Size[], dpi: number, ceiling: RasterCeiling): SheetRaster {
  const width = Math.max(1, ...pages.map((page) => page.width)) / POINTS_PER_INCH;
  const height = Math.max(1, ...pages.map((page) => page.height)) / POINTS_PER_INCH;
  const limit = Math.min(ceiling.MAXDIM / Math.max(width, height), Math.sqrt(ceiling.MAXAREA / (width * height)));
  const fitted = Math.min(
    dpi,
    limit < 1 ? Math.min(limit, TOKEN_RASTER_SIDE / Math.max(width, height)) : Math.floor(limit),
  );
  const pixels = (inches: number): number => Math.max(1, Math.ceil(inches * fitted - ROUNDING_SLACK));
  return { W: pixels(width), H: pixels(height), dpi: fitted };
}

/**
 * From a page to the raster. The page is measured in points as its own viewer shows it (its own rotation applied,
 * y down), and lies in the raster's top left corner until it is skewed or nudged.
 */
export function pageToSheet(page: Size, pose: SlotPose, raster: SheetRaster): Matrix {
  if (pose.onto) return multiply(pageToSheet(pose.onto.size, pose.onto.pose, raster), pose.onto.map);
  const turned = turnedSize(page, pose.deg);
  return sequence(
    translation(-page.width / 2, -page.height / 2),
    rotation(pose.deg),
    scaling(pose.mirrorX ? -1 : 1, pose.mirrorY ? -1 : 1),
    translation(turned.width / 2, turned.height / 2),
    scaling(raster.dpi / POINTS_PER_INCH),
    about({ x: raster.W / 2, y: raster.H / 2 }, rotation(pose.rot)),
    translation(pose.dx, pose.dy),
  );
}

export const sheetToPage = (page: Size, pose: SlotPose, raster: SheetRaster): Matrix =>
  invert(pageToSheet(page, pose, raster));

/** The upright rectangle around a mapped one. */
export const transformRect = (matrix: Matrix, rect: Rect): Rect => boxToRect(transformBox(matrix, rectToBox(rect)));

/** Where each copy of the raster begins on the shown sheet: side by side has Rev B to the right of Rev A. */
export const paneOffsets = (mode: ViewMode, W: number): number[] => (mode === 'side' ? [0, W] : [0]);

export const shownWidth = (mode: ViewMode, W: number): number => paneOffsets(mode, W).length * W;

/** Where a slot's raster begins on the shown sheet. */
export const slotOffset = (mode: ViewMode, W: number, slot: Slot): number => (mode === 'side' && slot === 'B' ? W : 0);

/** The raster point under a point of the shown sheet, whichever half it lies in. */
export const shownToRaster = (mode: ViewMode, W: number, { x, y }: Point): Point => ({
  x: mode === 'side' && x >= W ? x - W : x,
  y,
});
