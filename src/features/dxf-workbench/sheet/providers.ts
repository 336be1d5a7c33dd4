/** What the Compare view asks about a sheet that shows DXF drawings. */

import { multiply } from '#core/matrix';
import { MM_PER_INCH, POINTS_PER_INCH, positiveOr } from '#core/numbers';
import { DEFAULT_BOX_MILS, entityFingerprints, isLightBackground, UNITS } from '#engines/dxf';
import {
  drawingFitProviders,
  exclusionProviders,
  hasNativeDXF,
  overlayPainters,
  type RegionProvider,
  regionProviders,
  sheetScaleProviders,
  sheetSessions,
  slotPose,
} from '#features/compare';
import { snapSources } from '#features/markup';
import { DXFState } from '../state/state';
import { proxyIn, shownComparison, slotsAreTurnedAlike } from './doc-proxy';
import { entityRegions } from './entity-regions';
import { exclusions } from './exclusions';
import { paintGrid } from './grid';
import { fitToSheet, SHEET_SIZE } from './page-geometry';
import { reRenderActiveDXFLayers } from './render';
import { addSheetSnaps } from './snap-source';
import { paintUnseenCaption, unseenRegionProvider } from './unseen-changes';

const showsDXFSession = (): boolean => DXFState._isActiveDXFSession && hasNativeDXF();

/** Once a side is skewed or nudged, the entities no longer say what differs on the sheet. */
function showsComparedPair(): boolean {
  if (!shownComparison() || proxyIn('A')?.slot !== 'A') return false;
  const [a, b] = [slotPose('A'), slotPose('B')];
  return slotsAreTurnedAlike() && a.rot === 0 && b.rot === 0 && Math.hypot(b.dx, b.dy) < 1;
}

const entityRegionProvider: RegionProvider = {
  applies: showsComparedPair,
  coversText: true,
  cacheKey: () => String(DXFState.highlightBoxMils),
  refine(pixelRegions, { layout, dpi, W, H, ignore }) {
    const proxy = proxyIn('A');
    if (!proxy?.comparison || layout.A?.document !== proxy) return pixelRegions;
    const diff = proxy.comparison.withMarks();
    const regions = entityRegions(diff, {
      dpi,
      W,
      H,
      ignore,
      toRaster: multiply(layout.A.toSheet, fitToSheet(proxy.sharedBounds).matrix),
      toMils: UNITS[proxy.dxfParser.unitName].toMils,
      boxMils: positiveOr(DXFState.highlightBoxMils, DEFAULT_BOX_MILS),
      fingerprints: { A: entityFingerprints(proxy.comparison.revA), B: entityFingerprints(proxy.comparison.revB) },
    });
    const allIgnored = regions.length === 0 && diff.added.length + diff.removed.length > 0;
    return allIgnored ? pixelRegions : regions;
  },
};

function pixelsPerInch(rasterDpi: number): number | undefined {
  const proxy = proxyIn('A') ?? proxyIn('B');
  if (!proxy || !DXFState._isActiveDXFSession) return undefined;
  const pixelsPerUnit = (fitToSheet(proxy.sharedBounds).scale * rasterDpi) / POINTS_PER_INCH;
  return (pixelsPerUnit / UNITS[proxy.dxfParser.unitName].toMM) * MM_PER_INCH;
}

export function provideSheetServices(): void {
  exclusionProviders.add(exclusions);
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
  sheetSessions.add({
    isActive: showsDXFSession,
    isDark: () => !isLightBackground(DXFState.background),
    isOutdated: () => hasNativeDXF() && DXFState._studioDirty,
    redraw: reRenderActiveDXFLayers,
  });
}
