import { boxesOverlap, rectToBox } from '#core/geometry';
import { fixed, MM_PER_INCH } from '#core/numbers';
import { counted } from '#core/text';
import type { Finder } from './finder';

/** Settings that are coarser than a page needs can let a change through that is plain to see. */
export const findPassedOver: Finder = ({ foundCloser = [] }, found) => {
  const boxes = found.map(rectToBox);
  const missing = foundCloser.filter((region) => !boxes.some((box) => boxesOverlap(box, rectToBox(region))));
  if (missing.length === 0) return undefined;
  const largest = missing.reduce((p, q) => (q.w * q.h > p.w * p.h ? q : p));
  const [width, height] = [largest.w, largest.h].map((side) => fixed((side / largest.dpi) * MM_PER_INCH, 1));
  const places = counted(missing.length, 'difference');
  return {
    reservation: `Tol, Noise or Edge is so coarse that ${places} were passed over, the largest of ${width} × ${height} mm.`,
  };
};
