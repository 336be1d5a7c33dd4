/** Keeps each page's records in step with its latest comparison. */
import { invert, type Matrix, scaling, sequence, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import {
  type DiffRegion,
  pageToSheet,
  placesOf,
  type SheetRaster,
  type SlotPose,
  transformRect,
  turnedSize,
} from '#engines/raster';
import {
  CMP,
  editableContent,
  formatRegionBox,
  getEffectiveDpi,
  noteOfRegion,
  type PageResult,
  type Renumbering,
  slotPose,
  swapMotion,
} from '#features/compare';
import { unitSystem } from '#ui/unit-system';
import { carryOver, type Locator } from './carry-over';
import { DEFAULT_PAGE_SIDE, isListed, recordOfRegion } from './classify';
import {
  type DefectRecord,
  type DefectType,
  goesByPlace,
  holdsReview,
  identityOf,
  type ListedRecord,
  type Sight,
  takeIdentity,
} from './record';
import { DefectState, everyRecord, recordsEverOn, renderChecklist } from './state';

const NO_RASTER: SheetRaster = { W: DEFAULT_PAGE_SIDE, H: DEFAULT_PAGE_SIDE, dpi: 300 };

const SWAPPED_TYPES: Record<DefectType, DefectType> = { removed: 'added', added: 'removed', changed: 'changed' };

/** What each page's records were made from. */
const sources = new Map<number, { regions: readonly DiffRegion[]; raster: SheetRaster; settings: string }>();

const rasterOf = (page: number): SheetRaster => sources.get(page)?.raster ?? NO_RASTER;

/** From a page that is turned like this, and not nudged, to its raster. */
function turning(page: number, pose: SlotPose): Matrix {
  const raster = rasterOf(page);
  const points = POINTS_PER_INCH / raster.dpi;
  const size = turnedSize({ width: raster.W * points, height: raster.H * points }, pose.deg);
  return pageToSheet(size, { ...pose, dx: 0, dy: 0 }, raster);
}

/** From one revision's page to the other's, as they lie on each other now. */
function acrossPages(page: number, from: Slot): Matrix {
  const toSheet = (slot: Slot): Matrix => {
    const pose = slotPose(slot, { dpi: rasterOf(page).dpi, page });
    return sequence(turning(page, pose), translation(pose.dx, pose.dy));
  };
  return sequence(toSheet(from), invert(toSheet(otherSlot(from))));
}

/**
 * Measured on the revision's own page, a place stays the same when either side is turned, mirrored or nudged, or drawn
 * at another dpi. What only Rev B has goes by Rev B's page, all else by Rev A's.
 */
function locatorFor(page: number): Locator {
  const raster = rasterOf(page);
  const toPage = { A: invert(turning(page, slotPose('A'))), B: invert(turning(page, slotPose('B', { page }))) };
  return ({ x, y, w, h, dpi, type }) => {
    const scale = raster.dpi / dpi;
    const slot = type === 'added' ? 'B' : 'A';
    const { dx, dy } = slotPose(slot, { dpi: raster.dpi, page });
    return transformRect(toPage[slot], { x: x * scale - dx, y: y * scale - dy, w: w * scale, h: h * scale });
  };
}

/** Whatever a record depends on besides its region. */
const listSettings = ({ dpi }: SheetRaster): string =>
  [DefectState.noiseThreshold, unitSystem(), getEffectiveDpi(dpi)].join('|');

function freshRecords(page: number, regions: readonly DiffRegion[], raster: SheetRaster): ListedRecord[] {
  const [alignment, locate] = [acrossPages(page, 'A'), locatorFor(page)];
  return [...regions.entries()]
    .filter(([, region]) => isListed(region, DefectState.noiseThreshold))
    .map(([regionIndex, region], position) => {
      const boxText = formatRegionBox({ ...region, dpi: region.dpi || raster.dpi });
      const told = { ...region, note: noteOfRegion(region) };
      const record = recordOfRegion(told, { id: position + 1, regionIndex, page }, raster, boxText);
      const { fingerprint, goesByInk, isWholeSheet, holdsAnywhere } = region;
      const places = isWholeSheet ? [] : placesOf(region).map(({ x, y, w, h }) => locate({ ...record, x, y, w, h }));
      const pixels = { [record.dpi]: record.pixels };
      const sight = { type: record.type, fingerprint, goesByInk, places, pixels, alignment, holdsAnywhere };
      const content = goesByPlace(sight) ? editableContent(SLOTS.map((slot) => CMP[slot])) : undefined;
      return { ...record, _sight: { ...sight, content } };
    });
}

function resetSelection(): void {
  DefectState.currentIndex = DefectState.defects.length > 0 ? 0 : -1;
  DefectState.touchedIndex = -1;
}

/** Rebuilds the page's list, and keeps what is selected in it where it can. */
function keepingSelection(page: number, rebuild: () => void): void {
  const { defects, currentIndex, touchedIndex } = DefectState;
  rebuild();
  if (page !== DefectState._activePage) return;
  resetSelection();
  const current = positionNow(defects[currentIndex]);
  if (current >= 0) DefectState.currentIndex = current;
  DefectState.touchedIndex = positionNow(defects[touchedIndex]);
}

/** Where a difference of an earlier list stands in the present one, or -1. */
function positionNow(record?: DefectRecord): number {
  const identity = record && identityOf(record);
  return DefectState.defects.findIndex((present) => identityOf(present) === identity);
}

function rebuildPage(page: number, regions: readonly DiffRegion[], { W, H, dpi }: SheetRaster): void {
  const raster = { W, H, dpi };
  sources.set(page, { regions, raster, settings: listSettings(raster) });
  const records = freshRecords(page, regions, raster);

  const before = recordsEverOn(page);
  // On the page on screen, also an open difference may be selected or have its status list open.
  const isInUse = page === DefectState._activePage || before.some(holdsReview);
  keepingSelection(page, () => {
    DefectState.unmatched.set(page, carryOver(isInUse ? before : [], records, locatorFor(page)));
    DefectState.byPage.set(page, records);
  });
}

function activatePage(page: number): void {
  if (page === DefectState._activePage) return;
  DefectState._activePage = page;
  resetSelection();
}

/** Brings a page's records up to date with its result; cheap when nothing has changed. */
export function listPage(result: PageResult): void {
  const { n, regions } = result;
  const source = sources.get(n);
  // A page that could not be drawn says nothing about its differences, so its records stay as they are.
  const wasDrawn = result.W > 0;
  const isListed = source?.regions === regions && source.settings === listSettings(result);
  if (!isListed && wasDrawn) rebuildPage(n, regions, result);
  if (n === CMP.n) activatePage(n);
  renderChecklist();
}

/** Makes the list of the page on screen from these regions. */
export function initFromRegions(regions: readonly DiffRegion[] = []): void {
  activatePage(CMP.cur?.n ?? 1);
  rebuildPage(DefectState._activePage, regions, CMP.cur ?? NO_RASTER);
  resetSelection();
  renderChecklist();
}

export function clearAllPages(): void {
  DefectState.byPage.clear();
  DefectState.unmatched.clear();
  sources.clear();
  DefectState._activePage = 1;
  resetSelection();
  renderChecklist();
}

/** Puts kept records in place of a page's own. They are matched to its differences when it is next listed. */
export function restoreRecords(page: number, records: DefectRecord[], unmatched: DefectRecord[] = []): void {
  DefectState.byPage.set(page, records);
  DefectState.unmatched.set(page, unmatched);
  sources.delete(page);
  if (page === DefectState._activePage) resetSelection();
}

const copiesOf = (records: readonly DefectRecord[] = []): DefectRecord[] =>
  records.map((record) => {
    const copy = structuredClone(record);
    takeIdentity(copy, record);
    return copy;
  });

/** Notes the review of a page, and answers the function that puts it back, also onto a list that was made since. */
export function keepReview(page: number): () => void {
  const source = sources.get(page);
  const records = copiesOf(DefectState.byPage.get(page));
  const unmatched = copiesOf(DefectState.unmatched.get(page));
  return () => {
    const present = sources.get(page);
    keepingSelection(page, () => restoreRecords(page, copiesOf(records), copiesOf(unmatched)));
    if (present && present !== source) rebuildPage(page, present.regions, present.raster);
    else if (present) sources.set(page, present);
  };
}

/** A change in place goes by the page that is Rev A's now. */
function seenFromOtherSide({ type, places, alignment, ...sight }: Sight): Sight {
  return {
    ...sight,
    type: SWAPPED_TYPES[type],
    places: type === 'changed' && alignment ? places.map((place) => transformRect(alignment, place)) : places,
    alignment: alignment && invert(alignment),
  };
}

/** After a swap every difference is still there, seen from the other side and shifted by the reversed nudge. */
export function followSwap(): void {
  for (const page of DefectState.byPage.keys()) {
    const pixels = rasterOf(page).dpi / POINTS_PER_INCH;
    const motion = sequence(scaling(1 / pixels), swapMotion(page), scaling(pixels));
    for (const record of recordsEverOn(page)) {
      record.type = SWAPPED_TYPES[record.type];
      Object.assign(record, transformRect(motion, record));
      record._sight &&= seenFromOtherSide(record._sight);
      record._reviewed &&= { ...record._reviewed, sight: seenFromOtherSide(record._reviewed.sight) };
    }
  }
}

export function followRenumbering(numberOf: Renumbering): void {
  const renumber = <Kept>(byPage: Map<number, Kept>): void => {
    const entries = [...byPage];
    byPage.clear();
    for (const [page, kept] of entries) byPage.set(numberOf(page), kept);
  };
  for (const record of everyRecord()) record.page = numberOf(record.page);
  renumber(DefectState.byPage);
  renumber(DefectState.unmatched);
  renumber(sources);
  DefectState._activePage = CMP.n;
  resetSelection();
}
