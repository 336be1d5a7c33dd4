import { type Box, boxIntersection, type Rect, rectToBox } from '#core/geometry';
import { type ClassifyOptions, classifyPixels } from './classify';
import { type ComparedPixels, type DiffRegion, type RasterImage, type Rgb, UNCHANGED } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';
import { groupRegions, joinAlongEdges, type RegionOptions } from './regions';
import { substrateOf } from './substrate';

export interface DiffOptions extends ClassifyOptions, RegionOptions {
  /** The substrate's colour. */
  background: Rgb;
}

export interface PixelDiff extends ComparedPixels {
  regions: DiffRegion[];
}

/** The pixel pass over two images of one size. A class map that is given holds nothing but `UNCHANGED`. */
export function diffPixels(
  A: RasterImage,
  B: RasterImage,
  options: DiffOptions,
  classes = new Uint8Array(A.width * A.height),
): PixelDiff {
  const substrate = substrateOf(options.background);
  const cells = classifyPixels(A, B, classes, substrate.background, options);
  const regions = groupRegions(cells, options);
  // Two scans never agree on the edges of their lines.
  const beyondEdges = regions.filter(({ isLineEdges }) => !isLineEdges);
  const listed = options.softens ? joinAlongEdges(beyondEdges, A, options.dpi) : regions;
  return { A, B, classes, ...substrate, inks: options.inks, regions: listed };
}

/** Marks each pixel in which a pair differs, however faintly. On images that may be noise, so there only what counts. */
export function markDifferences(
  marks: Uint8Array,
  { A, B, classes }: ComparedPixels,
  { tol, images = [{ x: 0, y: 0, w: A.width, h: A.height }] }: Pick<DiffOptions, 'tol' | 'images'>,
): void {
  const [a, b] = [A, B].map(pixelsOf);
  const isOnImage = (i: number): boolean => {
    const [column, row] = [i % A.width, Math.floor(i / A.width)];
    return images.some(({ x, y, w, h }) => column >= x && column <= x + w && row >= y && row <= y + h);
  };
  for (let i = 0; i < a.length; i++) {
    if (a[i] === b[i]) continue;
    if (classes[i] !== UNCHANGED || channelDistance(a[i], b[i]) > tol || !isOnImage(i)) marks[i] = 1;
  }
}

/** Makes two images equal in the marked pixels, which leaves what else they differ in. */
export function leaveOutMarked([A, B]: readonly RasterImage[], marks: Uint8Array): void {
  const [a, b] = [A, B].map(pixelsOf);
  for (let i = 0; i < a.length; i++) if (marks[i]) b[i] = a[i];
}

export function anyDifferIn(box: Box, { A: { width, height }, classes }: ComparedPixels): boolean {
  const { minX, minY, maxX, maxY } = boxIntersection(box, { minX: 0, minY: 0, maxX: width, maxY: height });
  for (let y = Math.floor(minY); y < maxY; y++) {
    for (let x = Math.floor(minX); x < maxX; x++) if (classes[y * width + x] !== UNCHANGED) return true;
  }
  return false;
}

/** Whether one of the revisions is blank all over an area. */
export function isOneSided(area: Rect, { A, B, background }: ComparedPixels, tol: number): boolean {
  const ground = packPixel(background);
  const sheet = { minX: 0, minY: 0, maxX: A.width, maxY: A.height };
  const { minX, minY, maxX, maxY } = boxIntersection(rectToBox(area), sheet);
  const [left, right] = [Math.floor(minX), Math.ceil(maxX)];
  return [A, B].map(pixelsOf).some((pixels) => {
    for (let y = Math.floor(minY); y < maxY; y++) {
      // A plain loop: where thousands of parts were moved, their areas cover the sheet many times over.
      for (let i = y * A.width + left; i < y * A.width + right; i++) {
        if (pixels[i] !== ground && channelDistance(pixels[i], ground) > tol) return false;
      }
    }
    return true;
  });
}
