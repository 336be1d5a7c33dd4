import { CMP } from '#features/compare';
import { QV_MEASURE } from '../state';
import type { CompareAnnotation } from './annotation';
import { setAnnotations } from './edits';

let savePoints = 0;

export const savePointCount = (): number => savePoints;

export function committed(annotation: CompareAnnotation): CompareAnnotation {
  if (!annotation._uncommitted) return annotation;
  const { _uncommitted, ...final } = annotation;
  return final;
}

/** What was placed since the last save point and is still on the sheet. */
export const uncommittedWork = () => ({
  anns: QV_MEASURE.uncommittedAnns,
  tallies: QV_MEASURE.tally.items.filter(({ id }) => QV_MEASURE.uncommittedTallies.includes(id)),
  ignores: CMP.ignore.filter(({ id }) => QV_MEASURE.uncommittedIgnores.includes(id)),
});

export function uncommittedCount(): number {
  const { anns, tallies, ignores } = uncommittedWork();
  return anns.length + tallies.length + ignores.length;
}

/** Sets a save point: Cancel will leave everything that is on the sheet now. */
export function commitWork(): void {
  savePoints++;
  QV_MEASURE.uncommittedTallies = [];
  QV_MEASURE.uncommittedIgnores = [];
  setAnnotations(QV_MEASURE.annotations.map(committed));
}
