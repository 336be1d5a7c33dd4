/**
 * Every sheet goes through a scanner in its own way. So a scanned page has a place of its own on the other revision's,
 * and neither the nudge nor the skew of the other pages moves it.
 */
import { type Size, toDegrees } from '#core/geometry';
import { invert, type Matrix, multiply, sequence, transformPoint } from '#core/matrix';
import { fixed, MM_PER_INCH, POINTS_PER_INCH, roundTo } from '#core/numbers';
import { crossed, type Slot } from '#core/slots';
import {
  type ComparedPixels,
  pageToSheet,
  type Shift,
  type SlotPose,
  shareOfLoneInk,
  turnedSize,
  UPRIGHT,
} from '#engines/raster';
import type { DrawnPair } from '../analysis/results';
import type { PlacedPage } from '../analysis/sheet-layout';
import { CMP, type OwnPlace } from '../state';

/** Scanning programs cut a page into strips, and leave a narrow margin. */
const SHARE_OF_PAGE = 0.8;
/** In points: half a postcard. Half the ink of a smaller picture can well be new. */
const LEAST_SIDE = 200;

/** Whether one side of a page shows a scan or a photograph, and hardly anything else. */
export function isScan(
  { imageAreas, layout, dpi }: Pick<DrawnPair, 'imageAreas' | 'layout' | 'dpi'>,
  slot: Slot,
): boolean {
  const placed = layout[slot];
  if (!placed?.page.source || Math.min(placed.size.width, placed.size.height) < LEAST_SIDE) return false;
  const pixels = placed.size.width * placed.size.height * (dpi / POINTS_PER_INCH) ** 2;
  return imageAreas[slot].reduce((sum, { w, h }) => sum + w * h, 0) >= SHARE_OF_PAGE * pixels;
}

/** In pixels: within it the lines of two scans of one sheet meet, once they are aligned. */
const LINE_REACH = 2;
/** Scans of one sheet stay below 0.1 once they are aligned, and reach 0.5 when they are not. */
const MOST_LONE_INK = 0.3;

export const lieApart = (pixels: ComparedPixels): boolean => shareOfLoneInk(pixels, LINE_REACH) > MOST_LONE_INK;

/** Bold lines still touch where two scans are slightly askew, but a quarter of their ink lies beside that of the other. */
export const lieAskew = (pixels: ComparedPixels): boolean => shareOfLoneInk(pixels, 0) > 0.25;

export const isScannedPage = (page: DrawnPair | null): boolean =>
  page !== null && (page.n in CMP.ownPlaces || isScan(page, 'A') || isScan(page, 'B'));

/** Where Rev B lies once it has moved on the sheet, in its pixels: from its `present` place, or as it was drawn. */
export function movedPlace(page: DrawnPair, move: Matrix, present?: OwnPlace): OwnPlace | undefined {
  const { A, B } = page.layout;
  if (!A || !B) return undefined;
  const toSheetA = pageToSheet(A.size, A.pose, page);
  const toSheet = present ? multiply(toSheetA, present.map) : B.toSheet;
  return { map: sequence(toSheet, move, invert(toSheetA)), sizes: { A: A.size, B: B.size } };
}

/** Moves Rev B on the sheet of a scanned page. Answers false for a page that lies as all others do. */
export function moveScannedPage(page: DrawnPair | null, move: Matrix): boolean {
  const moved = page && isScannedPage(page) ? movedPlace(page, move, CMP.ownPlaces[page.n]) : undefined;
  if (page && moved) CMP.ownPlaces = { ...CMP.ownPlaces, [page.n]: moved };
  return moved !== undefined;
}

/** The scanned pages' places after their slots have changed sides. */
export const exchangedPlaces = (): Record<number, OwnPlace> =>
  Object.fromEntries(
    Object.entries(CMP.ownPlaces).map(([n, { map, sizes }]) => [n, { map: invert(map), sizes: crossed(sizes) }]),
  );

/** How a page lies on the sheet beside where it would by itself, in points. */
export function motionOf({ size, pose }: Pick<PlacedPage, 'size' | 'pose'>, sheet: Size): Matrix {
  const raster = { W: sheet.width, H: sheet.height, dpi: POINTS_PER_INCH };
  const alone: SlotPose = { ...pose, onto: undefined, rot: 0, dx: 0, dy: 0 };
  return multiply(pageToSheet(size, pose, raster), invert(pageToSheet(size, alone, raster)));
}

export interface Displacement extends Shift {
  /** Degrees clockwise. */
  turn: number;
  /** Across and down. */
  growth: readonly [number, number];
}

/** Where a scanned page of Rev B lies, next to one that is not aligned. Its middle is shifted so many points. */
function displacementOf(n: number, A: SlotPose, B: SlotPose): Displacement | undefined {
  const page = CMP.ownPlaces[n];
  if (!page) return undefined;
  const { map, sizes } = page;
  const pose = { ...B, onto: { map, size: sizes.A, pose: A } };
  const sheet = turnedSize(sizes.A, A.deg);
  const motion = motionOf({ size: sizes.B, pose }, sheet);
  const middle = { x: sheet.width / 2, y: sheet.height / 2 };
  const { x, y } = transformPoint(motion, middle);
  const [a, b, c, d] = motion;
  return {
    dx: x - middle.x,
    dy: y - middle.y,
    turn: roundTo(toDegrees(Math.atan2(b, a)), 2) || 0,
    growth: [Math.hypot(a, b), Math.hypot(c, d)],
  };
}

/** The same of the page on screen. */
export function shownDisplacement(): Displacement | undefined {
  const { A, B } = CMP.cur?.layout ?? {};
  return CMP.cur && A && B ? displacementOf(CMP.cur.n, A.pose, B.pose) : undefined;
}

/** In words and in sizes on paper. */
export function describeScannedPage(n: number): string {
  const pose = { ...UPRIGHT, deg: CMP.degA, mirrorX: CMP.mirrorXA, mirrorY: CMP.mirrorYA };
  const own = { ...UPRIGHT, deg: CMP.degB, mirrorX: CMP.mirrorXB, mirrorY: CMP.mirrorYB };
  const displacement = displacementOf(n, pose, own);
  if (!displacement) return '';
  const { dx, dy, turn, growth } = displacement;
  const [right, down] = [dx, dy].map((by) => fixed((by / POINTS_PER_INCH) * MM_PER_INCH, 2));
  const [across, along] = growth.map((by) => fixed(by * 100, 2));
  return `Rev B shifted (${right}, ${down}) mm, turned ${turn}°, scaled ${across} × ${along} %`;
}
