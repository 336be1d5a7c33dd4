import type { Ann } from '../annotations/types';
import type { PendingRecords } from '../document/state';

export const isRedaction = (ann: Ann): boolean => ann.t === 'redact';

/** Covering is not enough for these: what lies under them must leave the file. */
export const destroysContent = (ann: Ann): boolean => isRedaction(ann) || ann.flat === true;

/** The records of each page that has any, by its index: measurements over markups. */
export function pendingPages({ ann, meas }: PendingRecords): Map<number, Ann[]> {
  const indexes = Object.keys({ ...ann, ...meas }).map(Number);
  const pages = indexes.map((index): [number, Ann[]] => [index, [...(ann[index] ?? []), ...(meas[index] ?? [])]]);
  return new Map(pages.filter(([, list]) => list.length > 0));
}
