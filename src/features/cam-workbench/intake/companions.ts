/** Files that travel with a job, and what of them counts. */
import { extensionOf, withoutExtension } from '#core/file-names';
import { crc32 } from '#core/hash';
import { decodeUtf8, encodeUtf8 } from '#core/text';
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

/** What a program reports of the layers that it has written, which are compared themselves. */
const LAYER_REPORT = /drl(_map\.\w+|\.rpt)$|\.(log|rep|drr|extrep|ldp|rul|apr|err|dri|gpi)$/i;

export const isLayerReport = (name: string): boolean => LAYER_REPORT.test(name);

/** The time of day with the date beside it, and the version of the program. */
const STAMPS = /.{0,30}(?<![\d:])\d?\d:[0-5]\d:[0-5]\d(?!:).{0,24}|(kicad |")version\W+\S+/gi;

/** Stands for what a file says, whenever and by whichever version of its program it was written. */
export function checksumOf({ bytes, text }: Pick<IntakeFile, 'bytes' | 'text'>): number {
  const said = text ?? decodeUtf8(bytes ?? new Uint8Array());
  const lasting = said.replace(STAMPS, '');
  return crc32(bytes && lasting === said ? bytes : encodeUtf8(lasting));
}

/** Whether nothing is lost by leaving out a file that cannot be read. `job` is all that came with it. */
export function isCompanion(file: IntakeFile, job: readonly IntakeFile[]): boolean {
  const { name, bytes, problem } = file;
  if (!problem || !bytes) return false;
  if (APPLE_DOUBLE_SIGNATURE.every((byte, index) => bytes[index] === byte)) return true;
  if (SCHEMATIC_EXPORT.test(String.fromCharCode(...bytes.subarray(0, OPENING_BYTES)))) return true;
  return extensionOf(name) === 'drl' && isEIATape(bytes) && job.some((other) => isDrillTextOf(file, other));
}
