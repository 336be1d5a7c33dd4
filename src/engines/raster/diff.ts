import { type ClassifyOptions, classifyPixels } from './classify';
import type { ComparedPixels, DiffRegion, RasterImage, Rgb } from './model';
import { groupRegions, type RegionOptions } from './regions';
import { substrateOf } from './substrate';

export interface DiffOptions extends ClassifyOptions, RegionOptions {
  /** The substrate's colour. */
  background: Rgb;
}

export interface PixelDiff extends ComparedPixels {
  regions: DiffRegion[];
}

/** The pixel pass over two images of one size. */
export function diffPixels(A: RasterImage, B: RasterImage, options: DiffOptions): PixelDiff {
  const substrate = substrateOf(options.background);
  const { classes, cells } = classifyPixels(A, B, substrate.background, options);
  return { A, B, classes, ...substrate, inks: options.inks, regions: groupRegions(cells, options) };
}
