import { createRegistry } from '#core/events';
import { boxOfPoints, boxToRect, midpoint, type Point } from '#core/geometry';
import { OSNAPManager } from '#engines/measure';
import { type PageAnalysis, type SlotPreview, shownPage } from '#features/compare';
import { annotationAt, type CompareAnnotation, isOnPage } from '../records/annotation';
import { redactionsOn } from '../sheet';
import { QV_MEASURE } from '../state';

/** In screen pixels. */
const SNAP_RADIUS = 10;
const MAX_REGIONS = 200;

type ShownPage = PageAnalysis | SlotPreview;

/**
 * Adds a drawing's own features to `index`, in pixels of the page's raster. It is asked once for each page shown,
 * when the pointer first needs it, and gets an empty index, so that it can count its features against its own limit.
 */
export type SnapSource = (index: OSNAPManager, page: ShownPage) => void;

export const snapSources = createRegistry<SnapSource>();

const index = new OSNAPManager(SNAP_RADIUS);

/** The index begins with the `count` features of this page; those of the markups follow. */
let indexedPage: { page: WeakRef<ShownPage>; count: number } | null = null;
let indexedMarkups: readonly CompareAnnotation[] = [];

/** For a source whose features have changed while the same page stayed on screen. */
export function invalidateSnapIndex(): void {
  indexedPage = null;
}

function addPageFeatures(page: ShownPage): void {
  index.addRect(0, 0, page.W, page.H);
  const regions = 'regions' in page ? page.regions.slice(0, MAX_REGIONS) : [];
  for (const { x, y, w, h } of regions) index.addRect(x, y, w, h);
  for (const source of snapSources.all()) {
    const own = new OSNAPManager();
    source(own, page);
    for (const { x, y, type } of own.features) index.addPoint(x, y, type);
  }
}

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

/** The snap index of the page on screen, brought up to date. */
export function snapIndex(): OSNAPManager {
  const page = shownPage();
  if (!page || indexedPage?.page.deref() !== page) {
    index.clear();
    indexedPage = null;
    if (!page) return index;
    addPageFeatures(page);
    indexedPage = { page: new WeakRef(page), count: index.features.length };
  } else if (markupsAreIndexed()) {
    return index;
  }
  index.features = index.features.slice(0, indexedPage.count);
  addMarkupFeatures(page);
  indexedMarkups = [...QV_MEASURE.annotations];
  return index;
}
