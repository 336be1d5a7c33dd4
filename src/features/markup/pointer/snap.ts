import { createRegistry } from '#core/events';
import { boxOfPoints, boxToRect, midpoint, type Point } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import { OSNAPManager, type SnapFeature, type SnapResult } from '#engines/measure';
import { CMP, type PageAnalysis, type SlotPreview, shownPage } from '#features/compare';
import { FiducialAligner } from '../fiducial/aligner';
import { annotationAt, type CompareAnnotation, isOnPage } from '../records/annotation';
import { redactionsOn } from '../sheet';
import { QV_MEASURE } from '../state';

/** In screen pixels. */
const SNAP_RADIUS = 10;

type ShownPage = PageAnalysis | SlotPreview;

/**
 * Adds the features of one slot's drawing to `index`, in pixels of the page's raster. It is asked once for each page
 * shown, when the pointer first needs it, and gets an empty index, so that it can count them against its own limit.
 */
export type SnapSource = (index: OSNAPManager, page: ShownPage, slot: Slot) => void;

export const snapSources = createRegistry<SnapSource>();

interface PageFeatures {
  page: WeakRef<ShownPage>;
  drawing: Record<Slot, readonly SnapFeature[]>;
}

const index = new OSNAPManager(SNAP_RADIUS);
let indexedPage: PageFeatures | null = null;
let indexedMarkups: readonly CompareAnnotation[] = [];
let indexedSight = '';

/** For a source whose features have changed while the same page stayed on screen. */
export function invalidateSnapIndex(): void {
  indexedPage = null;
}

function drawingFeatures(page: ShownPage, slot: Slot): readonly SnapFeature[] {
  return snapSources.all().flatMap((source) => {
    const own = new OSNAPManager();
    source(own, page, slot);
    return own.features;
  });
}

const featuresOf = (page: ShownPage): PageFeatures => ({
  page: new WeakRef(page),
  drawing: { A: drawingFeatures(page, 'A'), B: drawingFeatures(page, 'B') },
});

function addPath(pts: readonly Point[]): void {
  for (const [place, point] of pts.entries()) {
    index.addPoint(point.x, point.y);
    if (place === 0) continue;
    const { x, y } = midpoint(pts[place - 1], point);
    index.addPoint(x, y, 'midpoint');
  }
}

function addMarkupFeatures(page: ShownPage): void {
  for (const annotation of QV_MEASURE.annotations) {
    if (annotation.kind === 'redact' || !isOnPage(annotation, page.n)) continue;
    const shown = annotationAt(annotation, page.dpi);
    if ('pts' in shown) addPath(shown.pts);
  }
  for (const area of redactionsOn(page.n, page)) {
    const { x, y, w, h } = boxToRect(boxOfPoints(area));
    index.addRect(x, y, w, h);
  }
}

const markupsAreIndexed = ({ annotations } = QV_MEASURE): boolean =>
  annotations.length === indexedMarkups.length && annotations.every((one, place) => one === indexedMarkups[place]);

/** The revisions that can be seen under the pointer. */
export function slotsInSight(isOnSecondCopy: boolean): readonly Slot[] {
  if (!CMP.cur) return SLOTS;
  if (CMP.mode === 'side') return [isOnSecondCopy ? 'B' : 'A'];
  return CMP.mode === 'A' || CMP.mode === 'B' ? [CMP.mode] : SLOTS;
}

/**
 * The snap index of what is under the pointer, brought up to date. The points that align two revisions must each lie on
 * their own drawing: markups are in the same place on both.
 */
export function snapIndex(isOnSecondCopy = false): OSNAPManager {
  const page = shownPage();
  if (!page) {
    index.clear();
    indexedPage = null;
    return index;
  }
  const isAligning = FiducialAligner.active;
  const inSight = slotsInSight(isOnSecondCopy);
  const slots = isAligning && inSight.length > 1 ? [FiducialAligner.targetLayer] : inSight;
  const sight = `${slots} ${isAligning}`;
  if (indexedPage?.page.deref() !== page) indexedPage = featuresOf(page);
  else if (sight === indexedSight && markupsAreIndexed()) return index;

  const { drawing } = indexedPage;
  index.clear();
  if (!isAligning) addMarkupFeatures(page);
  index.features = [...index.features, ...slots.flatMap((slot) => drawing[slot])];
  indexedSight = sight;
  indexedMarkups = [...QV_MEASURE.annotations];
  return index;
}

/** The mark on the point that the cursor snapped to. */
export const paintSnapMarker = (context: CanvasRenderingContext2D, snap: SnapResult, zoom: number): void =>
  index.drawSnapMarker(context, snap, zoom);
