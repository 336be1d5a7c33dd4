/** Files that are named like layers and travel with a job without being any. */
import { extensionOf, withoutExtension } from '#core/file-names';
import { detectLayerType } from '#engines/cam';
import type { IntakeFile } from './intake-file';

const EIA_END_OF_BLOCK = 0x80;
/** The resource fork that macOS stores beside a file on a foreign disk or in an archive. */
const APPLE_DOUBLE_SIGNATURE = [0x00, 0x05, 0x16, 0x07];
/** The netlist (.net) and the footprint list (.cmp) of a schematic. */
const SCHEMATIC_EXPORT = /^\s*(\(export\s+\(version|Cmp-Mod V\d)/;
const OPENING_BYTES = 64;

const hasOddParity = (byte: number): boolean => byte.toString(2).replaceAll('0', '').length % 2 === 1;

/** The paper-tape code of EIA RS-244, in which every character has an odd number of holes. Blank tape is zero. */
const isEIATape = (bytes: Uint8Array): boolean =>
  bytes.includes(EIA_END_OF_BLOCK) && bytes.every((byte) => byte === 0 || hasOddParity(byte));

/** Some tools write every drill program twice: as a tape, "Ctl.DRL", and as text, "Ctl.TXT" or "Ctl-RoundHoles.TXT". */
function isDrillTextOf(tape: IntakeFile, other: IntakeFile): boolean {
  const isNamedAlike = other.name.toLowerCase().startsWith(withoutExtension(tape.name).toLowerCase());
  const isBeside = !other.problem && other.archive === tape.archive;
  return isNamedAlike && isBeside && detectLayerType(other.name, other.text).category === 'drill';
}

/** Whether a file that cannot be read is no lost layer. `job` is all that came with it. */
export function isCompanion(file: IntakeFile, job: readonly IntakeFile[]): boolean {
  const { name, bytes, problem } = file;
  if (!problem || !bytes) return false;
  if (APPLE_DOUBLE_SIGNATURE.every((byte, index) => bytes[index] === byte)) return true;
  if (SCHEMATIC_EXPORT.test(String.fromCharCode(...bytes.subarray(0, OPENING_BYTES)))) return true;
  return extensionOf(name) === 'drl' && isEIATape(bytes) && job.some((other) => isDrillTextOf(file, other));
}
