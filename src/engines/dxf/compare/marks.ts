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

/**
 * `_bbox` and `_summary` stay: they describe the record, and the list of an earlier result may still show them. Fields are
 * emptied, since a record that had some deleted is slow to read and to copy from then on.
 */
export function clearMarks(entity: DXFEntity): void {
  if (entity._normEnt) entity._normEnt = undefined;
  if (!entity._diffKind) return;
  entity._diffKind = undefined;
  if (entity._diffBBox) entity._diffBBox = undefined;
  if (entity._commonSubSegments) entity._commonSubSegments = undefined;
  if (entity._diffSubSegments) entity._diffSubSegments = undefined;
  if (entity._diffSubIndices) entity._diffSubIndices = undefined;
}
