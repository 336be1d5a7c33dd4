import { crc32 } from '#core/hash';
import type { Slot } from '#core/slots';
import { CAMState } from '#features/cam-workbench';
import { CMP } from '#features/compare';
import { sampleNamed } from '../samples/names';

const checksums = new WeakMap<Uint8Array, number>();

/** Tells a slot's file from a later one of the same name. Pages that the program draws itself have none. */
export function checksumOf(slot: Slot): number | undefined {
  const bytes = CMP.rawBytes[slot];
  const isDrawnHere = CAMState._isActiveCAMSession || (!CMP.paths[slot] && sampleNamed(CMP.names[slot]) !== undefined);
  if (!bytes || isDrawnHere) return undefined;
  if (!checksums.has(bytes)) checksums.set(bytes, crc32(bytes));
  return checksums.get(bytes);
}
