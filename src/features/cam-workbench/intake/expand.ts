/** Turns what the user handed over into the files that belong in a stack. */
import { isCamName, isImageName, isPdfName, isSessionName } from '#core/file-kinds';
import { baseName, extensionOf } from '#core/file-names';
import { crc32 } from '#core/hash';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { readZipArchive } from '#core/zip/read';
import { holdsCAMData } from '../state/readability';
import { isCompanion } from './companions';
import type { IntakeFile } from './intake-file';
import { withoutOwnMaking } from './own-making';

export interface LeftOutFile {
  name: string;
  path?: string;
  archive?: IntakeFile;
  crc32: number;
}

export interface Expansion {
  files: IntakeFile[];
  /** The reports, logs and drawings that came along. */
  leftOut: LeftOutFile[];
}

const ZIP_SIGNATURE = [0x50, 0x4b, 0x03, 0x04];
const NO_CAM_DATA = 'not Gerber, drill or netlist data';

/** Large files that travel with a job and are never worth reading. */
const FOREIGN_EXTENSIONS = new Set('dxf dwg step stp wrl svg xls xlsx doc docx ods odt rar 7z gz tgz exe'.split(' '));

export const isZipName = (name: string): boolean => extensionOf(name) === 'zip';

/** Many tools name their layers as they like, so only the content tells. This rules out the names that do tell. */
const mayBeCAMName = (name: string): boolean =>
  ![isPdfName, isImageName, isSessionName].some((isKind) => isKind(name)) && !FOREIGN_EXTENSIONS.has(extensionOf(name));

/** Office documents are archives too. */
const isArchive = ({ name, bytes }: IntakeFile): boolean =>
  isZipName(name) || (mayBeCAMName(name) && ZIP_SIGNATURE.every((byte, index) => bytes?.[index] === byte));

const textOf = ({ text, bytes }: IntakeFile): string => text ?? (bytes ? decodeUtf8(bytes) : '');

export const isCAMFile = (file: IntakeFile): boolean =>
  isCamName(file.name) || isArchive(file) || (mayBeCAMName(file.name) && holdsCAMData(textOf(file)));

/**
 * Of what the file holds, whenever it was written. A file that could not be opened is equal to none. What is never read has
 * the checksum that its archive gives it.
 */
export function checksumOf({ name, bytes, text }: Pick<IntakeFile, 'name' | 'bytes' | 'text'>): number {
  const content = bytes ?? (text === undefined ? undefined : encodeUtf8(text));
  if (!content) return Number.NaN;
  return crc32(mayBeCAMName(name) ? withoutOwnMaking(content) : content);
}

const leftOutFile = (file: IntakeFile): LeftOutFile => {
  const { name, path, archive } = file;
  return { name, path, archive, crc32: checksumOf(file) };
};

const unreadable = (file: IntakeFile, problem: string): IntakeFile => ({ ...file, text: '', problem });

function sift(file: IntakeFile): Expansion {
  if (file.problem) return { files: [file], leftOut: [] };
  const text = mayBeCAMName(file.name) ? textOf(file) : '';
  if (holdsCAMData(text)) return { files: [{ ...file, text }], leftOut: [] };
  if (isZipName(file.name)) return { files: [unreadable(file, 'an archive inside an archive')], leftOut: [] };
  return isCamName(file.name)
    ? { files: [unreadable(file, NO_CAM_DATA)], leftOut: [] }
    : { files: [], leftOut: [leftOutFile(file)] };
}

const joined = (parts: readonly Expansion[]): Expansion => ({
  files: parts.flatMap(({ files }) => files),
  leftOut: parts.flatMap(({ leftOut }) => leftOut),
});

function unpack(archive: IntakeFile, bytes: Uint8Array): Expansion {
  const { members, skipped, refused, complete } = readZipArchive(bytes, { accept: mayBeCAMName });
  const lost = skipped.map(({ path, reason }) => unreadable({ name: baseName(path), path }, reason));
  const { files, leftOut } = joined([...members, ...lost].map((member) => sift({ ...member, archive })));
  // It counts as a member of itself, so that it stays with those that could be read, and apart from other archives.
  if (!complete) files.push(unreadable({ ...archive, archive }, 'damaged archive'));
  else if (files.length === 0) files.push(unreadable({ ...archive, archive }, 'no CAM files in the archive'));
  const foreign = refused.map((member) => ({ name: baseName(member.path), archive, crc32: member.crc32 }));
  return { files, leftOut: [...leftOut, ...foreign] };
}

/** Puts the members of each archive in its place, and sets aside what is neither named nor written as CAM data. */
export function expandFiles(files: readonly (IntakeFile | null | undefined)[]): Expansion {
  const present = files.flatMap((file) => file ?? []);
  const job = joined(present.map((file) => (file.bytes && isArchive(file) ? unpack(file, file.bytes) : sift(file))));
  const companions = job.files.filter((file) => isCompanion(file, job.files));
  return {
    files: job.files.filter((file) => !companions.includes(file)),
    leftOut: [...job.leftOut, ...companions.map(leftOutFile)],
  };
}

/** What is wrong with a set that holds no readable layer at all; nothing for one that is worth staging. */
export function describeHopeless({ files }: Expansion): string | undefined {
  if (files.length === 0 || !files.every(({ problem }) => problem)) return undefined;
  return `Could not read ${files.map(({ name, problem }) => `${name} (${problem})`).join(', ')}.`;
}

export const expandUploadedCAMFiles = async (files: readonly IntakeFile[]): Promise<IntakeFile[]> =>
  expandFiles(files).files;
