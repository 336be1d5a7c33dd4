/*
 * Announces that the page's differences are to be listed anew and supplies the counts and wording
 * that sum up a result.
 */
import { counted } from '#core/text';
import type { DiffKind } from '#engines/raster';
import type { PageResult } from '../analysis/results';
import { compareChanged, pageListed } from '../events';
import { CMP, reviewedOn } from '../state';

/** Lists the differences of the page on screen, and tells whoever keeps a list of their own. */
export function renderList(): void {
  if (CMP.cur) pageListed.emit(CMP.cur);
  compareChanged.emit();
}

export const countOfKind = ({ regions }: PageResult, kind: DiffKind): number =>
  regions.filter((region) => region.kind === kind).length;

/**
 * Marks whose index has no region are not counted: with 3 regions, marks 0, 2 and 5 give 2.
 */
export const reviewedCount = ({ n, regions }: PageResult): number =>
  [...reviewedOn(n)].filter((index) => index in regions).length;

/**
 * The problem is tested first, so a page that failed with no regions is not reported as having no
 * differences.
 */
export function describeResult({ regions, problem, onlyIn }: PageResult): string {
  if (problem !== null) return 'Not compared whole';
  if (onlyIn !== null) return `Only in Rev ${onlyIn}`;
  return regions.length > 0 ? counted(regions.length, 'difference') : 'No differences';
}
