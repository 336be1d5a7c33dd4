import { lieOnOtherGrounds } from '#engines/raster';
import type { Finder } from './finder';

/** Papers of scans are brought to one shade before they are compared, but no blueprint to that of a white print. */
const MOST_TONE = 128;

/** One difference as large as the sheet swallows all others, and approving it would approve them unseen. */
export const findOtherGrounds: Finder = ({ A, B, layout, options: { softens, tol } }) => {
  const [a, b] = [layout.A, layout.B];
  if (!a || !b || (a.document.background && b.document.background)) return undefined;
  const pages = [
    { ...a, image: A },
    { ...b, image: B },
  ] as const;
  if (!lieOnOtherGrounds(pages, softens ? MOST_TONE : tol)) return undefined;
  return {
    reservation:
      'Rev A and Rev B are drawn on backgrounds of different colours, so the whole sheet differs and hides other changes.',
  };
};
