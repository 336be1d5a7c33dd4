import { matchPageText } from '#engines/raster';
import { type Finder, isByPixels } from './finder';

/** Says which words changed where the pixels differ, and finds those that the pixels hardly show. */
export const findTextChanges: Finder = (pair) => {
  const { layout, words, options } = pair;
  if (!layout.A || !layout.B || !isByPixels(pair)) return undefined;
  return { rows: matchPageText(pair, words.A, words.B, options) };
};
