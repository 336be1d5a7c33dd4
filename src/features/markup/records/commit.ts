import type { IgnoreZone } from '#engines/raster';
import { CMP } from '#features/compare';
import { type PlacedWork, QV_MEASURE } from '../state';
import type { CompareAnnotation } from './annotation';
import { setAnnotations } from './edits';
import { idsOf, keepPlaced } from './placed';

let savePoints = 0;

export const savePointCount = (): number => savePoints;

export function committed(annotation: CompareAnnotation): CompareAnnotation {
  if (!annotation._uncommitted) return annotation;
  const { _uncommitted, ...final } = annotation;
  return final;
}

/** What was placed since the last save point and is still on the sheet, as far as it is meant. */
export function workWhere(isMeant: (part: Partial<Pick<IgnoreZone, 'id' | 'page'>>) => boolean): PlacedWork {
  const { uncommittedAnns, uncommittedTallies, uncommittedIgnores, tally } = QV_MEASURE;
  return {
    anns: uncommittedAnns.filter(isMeant),
    tallies: tally.items.filter((badge) => uncommittedTallies.includes(badge.id) && isMeant(badge)),
    ignores: CMP.ignore.filter((zone) => uncommittedIgnores.includes(zone.id) && isMeant(zone)),
  };
}

export const uncommittedCount = (): number => idsOf(workWhere(() => true)).length;

/** Sets a save point: Cancel will leave everything that is on the sheet now. */
export function commitWork(): void {
  savePoints++;
  keepPlaced();
  QV_MEASURE.uncommittedTallies = [];
  QV_MEASURE.uncommittedIgnores = [];
  setAnnotations(QV_MEASURE.annotations.map(committed));
}
