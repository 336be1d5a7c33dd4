import { boxesOverlap, type Point, padBox, type Rect, rectToBox } from '#core/geometry';
import { SANS_FONT } from '#engines/measure';
import { type DiffKind, type DiffRegion, paneOffsets, placesOf, shownWidth, zoneToRaster } from '#engines/raster';
import type { PageResult } from '../analysis/results';
import { HANDLES, handlePosition } from '../ignore/zone-geometry';
import { zoneEditing } from '../ignore/zones';
import { compareParams } from '../params';
import { CMP, ignoreZonesOn, reviewsByRegion, shownPage } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { pageOffsets } from './halves';
import { drawScreenLayer, fullSheetLens, type SheetLens } from './screen-layer';

/** Screen pixels. A marker stands off its region, so that it hides nothing and shows at any zoom. */
export const MARKER_MARGIN_PX = 4;
const LINE_PX = 1.5;
const SELECTED_LINE_PX = 3;
const TAG_PX = 14;
const TAG_LETTER_PX = 7;
const HANDLE_PX = 7;

/** More tags than this in view would hide the drawing, and only those that are flagged are left. */
const MOST_TAGS = 60;
/** An image cannot be zoomed to bring its tags out, and they are what ties it to the exported lists. */
const MOST_TAGS_IN_IMAGE = 200;
/** Sub-boxes are a few sheet pixels large; further out they are only a smear. */
const SUB_BOXES_FROM_ZOOM = 0.5;
/** In an image, markers are sized as on a screen that shows the sheet this many pixels wide. */
const NOMINAL_IMAGE_WIDTH = 1800;

const CHANGED_COLOR = '#d97706';
const SELECTED_COLOR = '#2563eb';
const ZONE_COLOR = '#64748b';
const ZONE_FILL = 'rgb(100 116 139 / 0.2)';
const TAG_TEXT_COLOR = '#ffffff';
const REVIEWED_ALPHA = 0.45;
const REVIEWED_TAG_ALPHA = 0.8;

export const kindColor = (kind: DiffKind): string => ({ r: CMP.tintA, a: CMP.tintB, c: CHANGED_COLOR })[kind];

function drawTag(context: CanvasRenderingContext2D, text: string, x: number, y: number, zoom: number): void {
  context.save();
  context.translate(x, y);
  context.scale(1 / zoom, 1 / zoom);
  context.font = `600 ${TAG_PX - 4}px ${SANS_FONT}`;
  context.textBaseline = 'middle';
  context.fillRect(0, -TAG_PX, context.measureText(text).width + 6, TAG_PX);
  context.fillStyle = TAG_TEXT_COLOR;
  context.fillText(text, 3, -TAG_PX / 2 + 0.5);
  context.restore();
}

/** Adds a tag's place to those taken: on its corner, or a line higher where it would cover a neighbour's number. */
function placeTag({ x, y }: Point, text: string, zoom: number, taken: Rect[]): Rect {
  const [w, h] = [((text.length + 1) * TAG_LETTER_PX) / zoom, TAG_PX / zoom];
  const places = [1, 2].map((line) => ({ x, y: y - line * h, w, h }));
  const isFree = (place: Rect) =>
    !taken.some((tag) => boxesOverlap(padBox(rectToBox(place), -1 / zoom), rectToBox(tag)));
  const place = places.find(isFree) ?? places[0];
  taken.push(place);
  return place;
}

function drawSubBoxes(context: CanvasRenderingContext2D, { subBoxes }: DiffRegion, zoom: number): void {
  context.lineWidth = 1 / zoom;
  for (const { x, y, w, h, kind } of subBoxes) {
    context.strokeStyle = kindColor(kind);
    context.strokeRect(x, y, w, h);
  }
}

function drawRegions(
  context: CanvasRenderingContext2D,
  { n, regions }: PageResult,
  lens: SheetLens,
  selected: number,
  mostTags = MOST_TAGS,
): void {
  const { zoom } = lens;
  const margin = MARKER_MARGIN_PX / zoom;
  const inReach = padBox(lens.visible, (MARKER_MARGIN_PX + TAG_PX) / zoom);
  const inView = [...regions.keys()].filter((index) => boxesOverlap(rectToBox(regions[index]), inReach));
  const reviews = reviewsByRegion(n);
  const tags: Rect[] = [];
  for (const index of inView) {
    const region = regions[index];
    const { isCleared: reviewed = false, isFlagged = false } = reviews.get(index) ?? {};
    const isSelected = index === selected;
    context.globalAlpha = reviewed && !isSelected ? REVIEWED_ALPHA : 1;
    if (zoom >= SUB_BOXES_FROM_ZOOM) drawSubBoxes(context, region, zoom);
    context.strokeStyle = isSelected ? SELECTED_COLOR : kindColor(region.kind);
    context.fillStyle = context.strokeStyle;
    context.lineWidth = (isSelected ? SELECTED_LINE_PX : LINE_PX) / zoom;
    context.setLineDash(reviewed ? [4 / zoom, 3 / zoom] : []);
    const places = placesOf(region);
    for (const { x, y, w, h } of places) context.strokeRect(x - margin, y - margin, w + 2 * margin, h + 2 * margin);
    context.setLineDash([]);
    if (isSelected || isFlagged || inView.length <= mostTags) {
      const text = `${index + 1}${reviewed ? ' ✓' : isFlagged ? ' ✗' : ''}`;
      const corner = { x: places[0].x - margin - context.lineWidth / 2, y: places[0].y - margin };
      const { x, y, h } = placeTag(corner, text, zoom, tags);
      context.globalAlpha = reviewed && !isSelected ? REVIEWED_TAG_ALPHA : 1;
      drawTag(context, text, x, y + h, zoom);
    }
  }
  context.globalAlpha = 1;
}

function drawZone(context: CanvasRenderingContext2D, rect: Rect, zoom: number, withHandles: boolean): void {
  context.fillStyle = ZONE_FILL;
  context.strokeStyle = ZONE_COLOR;
  context.lineWidth = LINE_PX / zoom;
  context.setLineDash([6 / zoom, 4 / zoom]);
  context.fillRect(rect.x, rect.y, rect.w, rect.h);
  context.strokeRect(rect.x, rect.y, rect.w, rect.h);
  context.setLineDash([]);
  context.fillStyle = ZONE_COLOR;
  drawTag(context, 'Ignored', rect.x, rect.y, zoom);
  if (!withHandles) return;
  const side = HANDLE_PX / zoom;
  context.fillStyle = SELECTED_COLOR;
  for (const handle of HANDLES) {
    const { x, y } = handlePosition(rect, handle);
    context.fillRect(x - side / 2, y - side / 2, side, side);
  }
}

function onEachHalf(
  context: CanvasRenderingContext2D,
  offsets: readonly number[],
  { zoom, visible }: SheetLens,
  draw: (lens: SheetLens) => void,
): void {
  for (const offset of offsets) {
    context.save();
    context.translate(offset, 0);
    draw({ zoom, visible: { ...visible, minX: visible.minX - offset, maxX: visible.maxX - offset } });
    context.restore();
  }
}

/** Redraws the difference markers and the ignore zones for the present view. */
export function markers(): void {
  const { mk } = sheetElements();
  const page = shownPage();
  if (!page) {
    resizeCanvas(mk, 0, 0);
    return;
  }
  drawScreenLayer(mk, devicePixelRatio, (context, whole) =>
    onEachHalf(context, pageOffsets(), whole, (lens) => {
      for (const zone of ignoreZonesOn(page.n)) {
        drawZone(context, zoneToRaster(zone, page.dpi), lens.zoom, CMP.ignMode || zone.id === zoneEditing.selectedId);
      }
      if (zoneEditing.draft) drawZone(context, zoneEditing.draft, lens.zoom, false);
      if (CMP.cur && compareParams.lM) drawRegions(context, CMP.cur, lens, CMP.sel);
    }),
  );
}

/** Draws the markers and ignore zones of a page at sheet scale, for an export. */
export function drawMarkersToSheetCanvas(context: CanvasRenderingContext2D, page = CMP.cur): void {
  if (!page) return;
  const { n, W, H, dpi } = page;
  const zoom = Math.min(1, NOMINAL_IMAGE_WIDTH / Math.max(W, H));
  const whole = { ...fullSheetLens(shownWidth(CMP.mode, W), H), zoom };
  onEachHalf(context, paneOffsets(CMP.mode, W), whole, (lens) => {
    for (const zone of ignoreZonesOn(n)) drawZone(context, zoneToRaster(zone, dpi), zoom, false);
    if (compareParams.lM) drawRegions(context, page, lens, -1, MOST_TAGS_IN_IMAGE);
  });
}
