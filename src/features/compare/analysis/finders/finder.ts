import type { Slot } from '#core/slots';
import type { DiffRegion, PlacedWord } from '#engines/raster';
import type { AnalysisJob } from '../job';
import type { ComparedPair } from '../results';
import type { PageAnnotations } from './annotations';

/** A page pair that was drawn, read and compared by its pixels. */
export interface PagePair extends ComparedPair {
  job: AnalysisJob;
  words: Record<Slot, PlacedWord[]>;
  annotations: PageAnnotations;
}

export interface Finding {
  /** The rows to list in place of those found so far. */
  rows?: DiffRegion[];
  /** Why the page was not compared whole. It then never counts as free of differences. */
  reservation?: string;
  /** For the status line: what explains a list that does not seem to fit the sheet. */
  notice?: string;
}

/** Looks for one kind of difference, and answers nothing where there is none. */
export type Finder = (
  pair: PagePair,
  found: DiffRegion[],
  signal: AbortSignal,
) => Finding | undefined | Promise<Finding | undefined>;

/** Whether nothing knows the page better than its pixels do: a comparison of entities knows them wherever they lie. */
export const isByPixels = ({ job }: PagePair): boolean => !job.providers.some(({ coversText }) => coversText);
