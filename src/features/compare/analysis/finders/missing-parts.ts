import { SLOTS } from '#core/slots';
import { providedProblems } from '../providers';
import type { DrawnPair } from '../results';
import type { Finder } from './finder';

/** Only a damaged page size drives the raster below this, where a whole drawing vanishes into one pixel. */
const LEAST_USEFUL_DPI = 1;

/** What was not drawn cannot be compared. */
export function describeMissing({ n, dpi, omissions }: Pick<DrawnPair, 'n' | 'dpi' | 'omissions'>): string {
  const lines = SLOTS.flatMap((slot) => (omissions[slot] ? `Rev ${slot} ${omissions[slot]}.` : []));
  if (dpi < LEAST_USEFUL_DPI) lines.push('The page is too large to be drawn in any detail.');
  return [...lines, ...providedProblems(n)].join(' ');
}

export const findMissingParts: Finder = (pair) => ({ reservation: describeMissing(pair) });
