/**
 * A CAD drawing has no page of its own: it is fitted onto one, and anew when its frame or its mirroring changes.
 * Whatever the reviewer puts on such a sheet remembers the fit it was put on, and so can follow the drawing.
 */
import * as v from 'valibot';
import { createRegistry } from '#core/events';
import type { Size } from '#core/geometry';
import { determinant, invert, type Matrix, sequence, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { type DrawingAnchor, pageToSheet, turnedSize } from '#engines/raster';
import { slotPose } from './alignment/pose';
import { motionOf } from './alignment/scanned-pages';
import type { SheetTurn } from './events';
import { compareParams } from './params';
import { CMP } from './state';

interface DrawingFitProvider {
  /** In points. */
  pageSize: Size;
  /** Without a page, for what lies on all of them. */
  fit(page: number | null, slot: Slot): Matrix | undefined;
  /** The other pages that hold some of what this one shows. */
  pagesSharingWith?(page: number): number[];
}

/** Whoever joins raises `documentsChanged` or `scaleChanged` with every new fit. */
export const drawingFitProviders = createRegistry<DrawingFitProvider>();

const providerOf = (page: number | null, slot: Slot) => drawingFitProviders.all().find(({ fit }) => fit(page, slot));

/** From a slot's drawing to points of its page as shown; nothing for a PDF or an image. */
export const drawingFit = (page: number | null, slot: Slot): Matrix | undefined =>
  providerOf(page, slot)?.fit(page, slot);

export const pagesSharingWith = (page: number): number[] =>
  drawingFitProviders.all().flatMap((provider) => provider.pagesSharingWith?.(page) ?? []);

/** From the page under one fit to the page under another; nothing when they are the same. */
const refitBetween = (before: Matrix, now: Matrix): Matrix | undefined =>
  before.every((value, index) => value === now[index]) ? undefined : sequence(invert(before), now);

const finite = v.pipe(v.number(), v.finite());

export const FitSchema = v.pipe(
  v.tuple([finite, finite, finite, finite, finite, finite]),
  v.check((matrix) => determinant(matrix) !== 0 && invert(matrix).every(Number.isFinite)),
  v.readonly(),
);

export const AnchorSchema = v.object({ slot: v.picklist(SLOTS), fit: FitSchema, pose: FitSchema });

function anchorOn(page: number | null, slot: Slot): DrawingAnchor | undefined {
  const [provider, fit] = [providerOf(page, slot), drawingFit(page, slot)];
  if (!provider || !fit) return undefined;
  const { dx, dy, ...turns } = slotPose(slot);
  const { width: W, height: H } = turnedSize(provider.pageSize, turns.deg);
  const points = POINTS_PER_INCH / compareParams.nudgeDpi;
  const pose = { ...turns, dx: dx * points, dy: dy * points };
  return { slot, fit, pose: pageToSheet(provider.pageSize, pose, { W, H, dpi: POINTS_PER_INCH }) };
}

export interface Anchored {
  page?: number | null;
  anchor?: DrawingAnchor;
}

/**
 * The item where its drawing lies now; `moved` is given the way there, in points of the sheet. One that has no anchor
 * yet, or whose drawing was closed, stays and is anchored as the sheet is.
 */
export function onPresentFit<Item extends Anchored>(item: Item, moved: (item: Item, move: Matrix) => Item): Item {
  const { page = null, anchor } = item;
  const fit = anchor && drawingFit(page, anchor.slot);
  if (!anchor || !fit) {
    const present = anchorOn(page, 'A') ?? anchorOn(page, 'B');
    return present ? { ...item, anchor: present } : item;
  }
  const refit = refitBetween(anchor.fit, fit);
  if (!refit) return item;
  return { ...moved(item, sequence(invert(anchor.pose), refit, anchor.pose)), anchor: { ...anchor, fit } };
}

/** What was Rev A lies aligned to the other revision now. This is its way there, in points of the sheet. */
export function swapMotion(page: number | null = null): Matrix {
  const sizes = page === null ? undefined : CMP.ownPlaces[page]?.sizes;
  if (page !== null && sizes)
    return motionOf({ size: sizes.B, pose: slotPose('B', { dpi: POINTS_PER_INCH, page }) }, sizes.A);
  const { dx, dy, nudgeDpi } = compareParams;
  const points = POINTS_PER_INCH / nudgeDpi;
  return translation(dx * points, dy * points);
}

/** The item after it has moved on the sheet together with its drawing. */
function movedAlong<Item extends Anchored>(item: Item, move: Matrix, moved: (item: Item, move: Matrix) => Item): Item {
  const { anchor } = item;
  const followed = moved(item, move);
  return anchor ? { ...followed, anchor: { ...anchor, pose: sequence(anchor.pose, move) } } : followed;
}

/** The item after the slots have changed sides: it goes with what was Rev A. */
export function onSwappedSheet<Item extends Anchored>(item: Item, moved: (item: Item, move: Matrix) => Item): Item {
  const followed = movedAlong(item, swapMotion(item.page), moved);
  const { anchor } = followed;
  return anchor ? { ...followed, anchor: { ...anchor, slot: otherSlot(anchor.slot) } } : followed;
}

/** How an item follows the sheets that were turned. */
export const onTurnedSheet =
  (turn: SheetTurn): typeof onPresentFit =>
  (item, moved) =>
    movedAlong(item, turn(item.page ?? CMP.n), moved);
