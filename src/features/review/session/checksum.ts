import type { Slot } from '#bridge/native';
import { crc32 } from '#core/hash';
import { CAMState } from '#features/cam-workbench';
import { CMP } from '#features/compare';
import { sampleNamed } from '../samples/names';

/** Tells a slot's file from a later one of the same name. Pages that the program draws itself have none. */
export function checksumOf(slot: Slot): number | undefined {
  const bytes = CMP.rawBytes[slot];
  const isDrawnHere = CAMState._isActiveCAMSession || (!CMP.paths[slot] && sampleNamed(CMP.names[slot]) !== undefined);
  return bytes && !isDrawnHere ? crc32(bytes) : undefined;
}
