import type { ComparisonMarks, DXFEntity } from '../model/entities';

type HiddenMark = '_normEnt' | '_diffSubSegments' | '_commonSubSegments' | '_diffBBox';

/** Not enumerable, so that it is neither serialised nor carried into a copy of the record. */
export function setHiddenMark<Name extends HiddenMark>(
  entity: DXFEntity,
  name: Name,
  value: ComparisonMarks[Name],
): void {
  Object.defineProperty(entity, name, { value, configurable: true, writable: true, enumerable: false });
}

/** `_bbox` and `_summary` stay: they describe the record, and the list of an earlier result may still show them. */
export function clearMarks(entity: DXFEntity): void {
  if (entity._normEnt) delete entity._normEnt;
  if (!entity._diffKind) return;
  delete entity._diffBBox;
  delete entity._commonSubSegments;
  delete entity._diffSubSegments;
  delete entity._diffSubIndices;
  delete entity._diffKind;
}
