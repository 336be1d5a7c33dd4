import { clipSegmentAgainstPool, merge1DIntervals } from './clip';
import { computeSegmentsBBox, segmentExtractor, tessellateEvenly } from './segments';
import { computeSteppedDiffBoxes } from './stepped-boxes';

/** The geometry under the comparison, as automation scripts know it. */
export const DXFCompareCore = {
  extractEntityPrimitiveSegments: segmentExtractor(tessellateEvenly),
  merge1DIntervals,
  clipSegmentAgainstPool,
  computeSegmentsBBox,
  computeSteppedDiffBoxes,
};
