/** A change that cannot be shown still has to be reviewed, so it gets a row, and a mark in the sheet's top margin. */

import type { Rect } from '#core/geometry';
import type { UnseenChange } from '#engines/dxf';
import { SANS_FONT } from '#engines/measure';
import type { DiffRegion } from '#engines/raster';
import { CMP, kindColor, type OverlayFrame, type RegionProvider, type SheetLayout } from '#features/compare';
import { describeUnseenChange } from '../state/left-out';
import { comparisonOn, shownComparison } from './doc-proxy';

/** As shares of the raster's width. */
const MARK = { side: 0.01, pitch: 0.03, inset: 0.004 };
/** Screen pixels. */
const MIN_CAPTION_SIZE = 11;

const changesOn = (layout: SheetLayout | undefined): UnseenChange[] => comparisonOn(layout)?.unseenChanges ?? [];

const shownChanges = (): UnseenChange[] => changesOn(CMP.cur?.layout);

/** Empty when the sheet shows every change. */
export function unseenChangesNotice(): string {
  const kinds = shownChanges().map(({ kind }) => kind);
  return kinds.length > 0 ? `Also changed, but not shown: ${kinds.join(', ')}.` : '';
}

/** Left of the drawing, the first leads the list: another unit is the cause of all that follows. */
function markRect(index: number, W: number): Rect {
  const [side, pitch, inset] = [MARK.side, MARK.pitch, MARK.inset].map((share) => Math.ceil(share * W));
  return { x: Math.min(inset + pitch * index, W - side), y: inset, w: side, h: side };
}

const regionOf = (change: UnseenChange, rect: Rect, dpi: number): DiffRegion => ({
  ...rect,
  dpi,
  kind: 'c',
  subBoxes: [],
  onlyA: 0,
  onlyB: 0,
  dxfType: change.kind,
  // These marks come and go with the choice of layers, and an approval must not pass to the next by its place.
  ...(change.layers && { dxfLayer: change.layers.join(', '), dxfSummary: describeUnseenChange(change) }),
  fingerprint: change.fingerprint,
  note: describeUnseenChange(change),
});

/** It applies however the sides are turned or nudged: pixels cannot tell of what is not drawn. */
export const unseenRegionProvider: RegionProvider = {
  applies: () => shownComparison() !== null,
  refine(found, { layout, W, dpi }) {
    return [...found, ...changesOn(layout).map((change, i) => regionOf(change, markRect(i, W), dpi))];
  },
};

/** Without it the marks would look like stray boxes around nothing. */
export function paintUnseenCaption(context: CanvasRenderingContext2D, { W, offsets, zoom }: OverlayFrame): void {
  const caption = unseenChangesNotice();
  if (!caption) return;
  const { x, y, h } = markRect(shownChanges().length, W);
  context.font = `600 ${Math.max(h, MIN_CAPTION_SIZE / zoom)}px ${SANS_FONT}`;
  context.fillStyle = kindColor('c');
  context.textBaseline = 'top';
  for (const offset of offsets) context.fillText(caption, offset + x, y);
}
