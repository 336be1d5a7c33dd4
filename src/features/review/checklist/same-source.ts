/** Who has picked one file twice, or was sent the old one under a new name, holds no revision against another. */
import { sameBytes } from '#core/bytes';
import { areOfOneContent } from '#features/cam-workbench';
import { CMP, providedExclusions } from '#features/compare';
import { DXFState, isSameFile } from '#features/dxf-workbench';

function holdSameFiles(): boolean {
  const { A, B, rawBytes } = CMP;
  if (!A || !B) return false;
  if (rawBytes.A && rawBytes.B) return sameBytes(rawBytes.A, rawBytes.B);
  if (A.isNativeDXF && B.isNativeDXF) return isSameFile(DXFState.parsedA, DXFState.parsedB);
  // What lies beside the layers of a board can differ alone.
  return areOfOneContent() && providedExclusions().length === 0;
}

let known = { gen: -1, isSame: false };

/** Cheap until the slots change. */
export function describeSameSource(): string[] {
  if (known.gen !== CMP.gen) known = { gen: CMP.gen, isSame: holdSameFiles() };
  return known.isSame ? ['Rev A and Rev B are the same file, byte for byte.'] : [];
}
