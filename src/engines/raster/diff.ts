import { type ClassifyOptions, classifyPixels } from './classify';
import type { ComparedPixels, DiffRegion, RasterImage, Rgb } from './model';
import { detectSubstrate, substrateOf } from './pixels';
import { groupRegions, type RegionOptions } from './regions';

export interface DiffOptions extends ClassifyOptions, RegionOptions {
  /** Given for a crop of a page, or when it is known; otherwise the commonest colour. */
  background?: Rgb;
}

export interface PixelDiff extends ComparedPixels {
  regions: DiffRegion[];
}

/** The pixel pass over two images of one size. */
export function diffPixels(A: RasterImage, B: RasterImage, options: DiffOptions): PixelDiff {
  const substrate = options.background ? substrateOf(options.background) : detectSubstrate([A, B]);
  const { classes, cells } = classifyPixels(A, B, substrate.background, options);
  return { A, B, classes, ...substrate, regions: groupRegions(cells, options) };
}
