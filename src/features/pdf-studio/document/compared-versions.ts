/** Compare can hold a version of a document that is not the one in its file, and a report has to say so. */
import { sameBytes } from '#core/bytes';
import { SLOTS, type Slot } from '#core/slots';
import { CMP, nameSourceFile } from '#features/compare';
import type { StudioDocument } from './state';

const notInFile = new WeakSet<Uint8Array>();

export const markNotInFile = (version: Uint8Array): void => void notInFile.add(version);

export function showsUnsavedVersion(slot: Slot): boolean {
  const version = CMP.rawBytes[slot];
  return version !== null && notInFile.has(version);
}

/** Call once the version has been written to the document's file. */
export function followSavedVersion({ name, path }: StudioDocument, written: Uint8Array): void {
  notInFile.delete(written);
  for (const slot of SLOTS) {
    const version = CMP.rawBytes[slot];
    if (version === written) nameSourceFile(slot, name, path ?? '');
    else if (version && path && CMP.paths[slot] === path && !sameBytes(version, written)) markNotInFile(version);
  }
}
