import type { DXFEntity } from '../model/entities';
import { type DXFBlock, isAnonymousBlockName } from '../model/tables';
import { type Reference, type Scope, scaleAndOffsetEnt } from './normalize';

export const comparedBlockName = (name: string): string => (isAnonymousBlockName(name) ? '*' : name.toUpperCase());

/** A record of a block that takes part in a comparison. */
export interface BlockRecord {
  own: DXFEntity;
  moved: DXFEntity;
  layerKey: string;
  position: number;
}

/** The block of a dimension is only its picture: its definition points and its layers vary from program to program. */
export function blockRecords(
  block: DXFBlock | null | undefined,
  usedBy: Reference['type'],
  scope: Scope,
): BlockRecord[] {
  const isPicture = usedBy === 'DIMENSION';
  return (block?.entities ?? [])
    .map((own, position) => ({
      own,
      moved: scaleAndOffsetEnt(own, scope.frame),
      layerKey: isPicture ? '' : (scope.layerKeyOf?.(own.layer) ?? ''),
      position,
    }))
    .filter(({ own }) => !isPicture || own.type !== 'POINT');
}
