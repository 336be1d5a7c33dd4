/** What the Compare view asks about a sheet that shows DXF drawings. */

import { multiply } from '#core/matrix';
import { MM_PER_INCH, POINTS_PER_INCH, positiveOr } from '#core/numbers';
import { DEFAULT_BOX_MILS, entityFingerprints, isLightBackground, UNITS } from '#engines/dxf';
import {
  drawingFitProviders,
  exclusionProviders,
  hasNativeDXF,
  overlayPainters,
  pageProblemProviders,
  type RegionProvider,
  regionProviders,
  sheetScaleProviders,
  sheetSessions,
  unsavedSourceTests,
} from '#features/compare';
import { snapSources } from '#features/markup';
import { isUnsaved } from '../state/drawing-record';
import { describeShift } from '../state/frame';
import { DXFState } from '../state/state';
import { alignDrawings } from './align';
import { isSheetOutdated, proxyIn, registrationOf, shownComparison } from './doc-proxy';
import { entityRegions, pixelsBesideIgnored } from './entity-regions';
import { describeLength, exclusions } from './exclusions';
import { paintGrid } from './grid';
import { fitToSheet, SHEET_SIZE } from './page-geometry';
import { holdsOnSheet } from './registration';
import { reRenderActiveDXFLayers } from './render';
import { addSheetSnaps } from './snap-source';
import { paintUnseenCaption, unseenRegionProvider } from './unseen-changes';

const showsDXFSession = (): boolean => DXFState._isActiveDXFSession && hasNativeDXF();

const PIXELS_ALONE =
  'The drawings lie apart in their files and are turned onto each other on the sheet only, so their entities ' +
  '(layers, fine moves, covered lines) were not compared. Reset the alignment, and turn one drawing in DXF Studio.';

/**
 * Uses the same `holdsOnSheet` test as `pageProblem`, so a pair turned down here for its turn gets
 * the explanation there.
 */
function showsComparedPair(): boolean {
  const comparison = shownComparison();
  return comparison !== null && proxyIn('A')?.slot === 'A' && holdsOnSheet(comparison);
}

function pageProblem(): string | null {
  const comparison = shownComparison();
  return comparison && !holdsOnSheet(comparison) ? PIXELS_ALONE : null;
}

const entityRegionProvider: RegionProvider = {
  applies: showsComparedPair,
  coversText: true,
  // `refine` reads this setting from `DXFState` and not from its arguments, so the key has to
  // carry it.
  cacheKey: () => String(DXFState.highlightBoxMils),
  refine(pixelRegions, { layout: { A, B }, dpi, W, H, ignore }) {
    const proxy = proxyIn('A');
    const registration = A && registrationOf(A.page);
    // The regions found from pixels stand as they are when a side is absent, no registration
    // holds, or the layout was made from another document than the present proxy.
    if (!proxy || !registration || !B || A.document !== proxy) return pixelRegions;
    const { comparison, isExact } = registration;
    // Another comparison may have taken over the marks on the entities, so they are restored
    // before `entityRegions` gets the diff.
    const diff = comparison.withMarks();
    const { matrix } = fitToSheet(proxy.sharedBounds);
    // Where the registration is exact, Rev B is placed through A's matrix, because the sides then
    // lie as they were compared. Otherwise each side keeps its own placement.
    const placement = {
      dpi,
      W,
      H,
      ignore,
      toRaster: { A: multiply(A.toSheet, matrix), B: multiply((isExact ? A : B).toSheet, matrix) },
      toMils: UNITS[proxy.dxfParser.unitName].toMils,
      boxMils: positiveOr(DXFState.highlightBoxMils, DEFAULT_BOX_MILS),
      fingerprints: { A: entityFingerprints(comparison.revA), B: entityFingerprints(comparison.revB) },
    };
    const regions = entityRegions(diff, placement);
    // True when entities were added or removed but none of them yields a region, as with 3 added,
    // 0 removed and an empty `regions`.
    const allIgnored = regions.length === 0 && diff.added.length + diff.removed.length > 0;
    // Without an exact registration the entities do not account for every differing pixel, so the
    // pixel regions stay beside them.
    if (!isExact || allIgnored) return [...pixelRegions, ...regions];
    if (ignore.length === 0) return regions;
    // The further pass with nothing ignored supplies the regions as they would be without the
    // ignored areas, for `pixelsBesideIgnored` to set against the ones that were kept.
    return [
      ...regions,
      ...pixelsBesideIgnored(pixelRegions, regions, entityRegions(diff, { ...placement, ignore: [] })),
    ];
  },
};

function pixelsPerInch(rasterDpi: number): number | undefined {
  const proxy = proxyIn('A') ?? proxyIn('B');
  if (!proxy || !DXFState._isActiveDXFSession) return undefined;
  const pixelsPerUnit = (fitToSheet(proxy.sharedBounds).scale * rasterDpi) / POINTS_PER_INCH;
  // Converts from drawing units to real inches. At 0.5 points per unit and 144 dpi a unit takes
  // 0.5 * 144 / 72 = 1 pixel, so a millimetre drawing gives 25.4 pixels per inch and an inch
  // drawing gives 1.
  return (pixelsPerUnit / UNITS[proxy.dxfParser.unitName].toMM) * MM_PER_INCH;
}

function describeSettings(): string[] {
  const comparison = shownComparison();
  if (!comparison) return [];
  const { tol = 0, offsetB } = comparison.options;
  // A radius that changes by the tolerance changes the diameter by twice that: with 0.1, a radius
  // going from 5 to 5.1 takes the diameter from 10 to 10.2. Doubling comes before rounding.
  const [length, twice] = [tol, 2 * tol].map((value) => describeLength(value, comparison.revA));
  const tolerance = `Vector tolerance ${length}: moves up to that, and diameters that changed by up to ${twice}, are not listed`;
  return offsetB?.dx || offsetB?.dy ? [tolerance, describeShift(offsetB, comparison.revA)] : [tolerance];
}

export function provideSheetServices(): void {
  exclusionProviders.add(exclusions);
  pageProblemProviders.add(pageProblem);
  // This provider can replace the list it is given, while `unseenRegionProvider` appends to its
  // own, so the marks for unseen changes belong after it.
  regionProviders.add(entityRegionProvider);
  regionProviders.add(unseenRegionProvider);
  overlayPainters.add(paintGrid);
  overlayPainters.add(paintUnseenCaption);
  sheetScaleProviders.add({ kind: 'dxf', pixelsPerInch });
  drawingFitProviders.add({
    pageSize: SHEET_SIZE,
    fit(_, slot) {
      const proxy = proxyIn(slot);
      return proxy ? fitToSheet(proxy.sharedBounds).matrix : undefined;
    },
  });
  snapSources.add(addSheetSnaps);
  unsavedSourceTests.add((slot) => isUnsaved(proxyIn(slot)?.dxfParser ?? null));
  sheetSessions.add({
    isActive: showsDXFSession,
    isDark: () => !isLightBackground(DXFState.background),
    isOutdated: isSheetOutdated,
    describeSettings,
    alignSources: alignDrawings,
    redraw: reRenderActiveDXFLayers,
  });
}
