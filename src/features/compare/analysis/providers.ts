import { createRegistry } from '#core/events';
import type { Rect } from '#core/geometry';
import type { ComparedPixels, DiffRegion, SheetRaster } from '#engines/raster';
import type { SheetLayout } from './sheet-layout';

export interface RegionRequest extends SheetRaster {
  n: number;
  layout: SheetLayout;
  /** The ignored areas of this page, in raster pixels. */
  ignore: readonly Rect[];
}

/** A comparison that knows more than pixels do: of DXF entities, or of CAM features. */
export interface RegionProvider {
  /** Whether the slots, as they are now turned and nudged, show what this provider compared. */
  applies(): boolean;
  /** Whatever its regions depend on besides the slot documents and the analysis settings. */
  cacheKey?(): string;
  /** The positional text comparison is left out while this provider applies. */
  coversText?: boolean;
  /** The regions to list in place of those found so far. They are put in order afterwards. */
  refine(found: DiffRegion[], request: RegionRequest, pixels: ComparedPixels): DiffRegion[];
  /** Whether a page is known to be the same in both revisions, so that a scan need not draw it. */
  isKnownEqual?(n: number): boolean;
}

export const regionProviders = createRegistry<RegionProvider>();

export const activeRegionProviders = (): RegionProvider[] =>
  regionProviders.all().filter((provider) => provider.applies());

/** Says why a page lacks part of its sources, as when a layer file could not be read. It then never counts as clean. */
export const pageProblemProviders = createRegistry<(page: number) => string | null>();

export const providedProblems = (page: number): string[] =>
  pageProblemProviders.all().flatMap((provider) => provider(page) ?? []);

export interface PageLabel {
  short: string;
  full: string;
}

/** Names pages in the page bar; answers nothing for a page it has no name for. */
export const pageLabelProviders = createRegistry<(page: number) => PageLabel | undefined>();

export function pageLabel(page: number): PageLabel {
  for (const provider of pageLabelProviders.all()) {
    const label = provider(page);
    if (label) return label;
  }
  return { short: String(page), full: `Page ${page}` };
}

/** Heads a page in a report: its number, and its name when it has one. */
export function pageTitle(page: number): string {
  const { full } = pageLabel(page);
  return full === `Page ${page}` ? full : `Page ${page}: ${full}`;
}
