import { Inflate } from 'fflate';
import { baseName } from '../file-names';
import { crc32 } from '../hash';
import { listCentralDirectory, listLocalHeaders, type ZipEntry, type ZipListing } from './entries';
import { FLAG, LOCAL_HEADER, METHOD } from './records';

export interface ZipMember {
  /** The last step of `path`. */
  name: string;
  path: string;
  bytes: Uint8Array;
  /** Only for a member found through the central directory. */
  crc32?: number;
}

/** Worded to follow the member's name in a message. */
export type SkipReason = 'damaged' | 'encrypted' | 'unsupported format' | 'too large';

export interface ZipContents {
  members: ZipMember[];
  /** Members that were wanted but could not be read; the user must be told of them. */
  skipped: { path: string; reason: SkipReason }[];
  /** Members that `accept` refused, unread. */
  refused: { path: string; crc32: number }[];
  /** False when the archive is so damaged that members may be missing from both lists. */
  complete: boolean;
}

export interface ZipReadOptions {
  /** Asked with each base name before anything is unpacked. */
  accept?: (name: string) => boolean;
  maxTotalBytes?: number;
}

const MAX_TOTAL_BYTES = 512 * 1024 * 1024;
/** Deflate expands at most about a thousandfold, so one slice overshoots a false size by 16 MB at worst. */
const INFLATE_SLICE = 16 * 1024;
const MAX_DEFLATE_RATIO = 1032;
const ZIP64_SIZE_MARK = 0xffffffff;

const isFolderOrHidden = (name: string): boolean => name === '' || name.startsWith('.');

function inflateExactly(packed: Uint8Array, size: number): Uint8Array | undefined {
  const content = new Uint8Array(size);
  let filled = 0;
  const inflater = new Inflate((chunk) => {
    if (filled + chunk.length > size) throw new RangeError('Longer than declared');
    content.set(chunk, filled);
    filled += chunk.length;
  });
  try {
    for (let at = 0; at < packed.length; at += INFLATE_SLICE) {
      inflater.push(packed.subarray(at, at + INFLATE_SLICE), at + INFLATE_SLICE >= packed.length);
    }
  } catch {
    return undefined;
  }
  return filled === size ? content : undefined;
}

/** The most work that unpacking the entry can be, whatever size it declares. */
const costOf = ({ size, packedSize }: ZipEntry): number =>
  Math.max(size, packedSize, Math.min(packedSize, INFLATE_SLICE) * MAX_DEFLATE_RATIO);

function refusalOf(entry: ZipEntry, allowance: number): SkipReason | undefined {
  if (entry.flags & FLAG.encrypted) return 'encrypted';
  const isZip64 = entry.size === ZIP64_SIZE_MARK || entry.packedSize === ZIP64_SIZE_MARK;
  if (isZip64 || (entry.method !== METHOD.stored && entry.method !== METHOD.deflated)) return 'unsupported format';
  return Math.max(entry.size, entry.packedSize) > allowance ? 'too large' : undefined;
}

function unpack(
  archive: Uint8Array,
  { dataStart, packedSize, size, method, crc32: checksum }: ZipEntry,
): Uint8Array | undefined {
  if (dataStart === undefined) return undefined;
  const packed = archive.subarray(dataStart, dataStart + packedSize);
  const content = method === METHOD.stored ? new Uint8Array(packed) : inflateExactly(packed, size);
  return content?.length === size && crc32(content) === checksum ? content : undefined;
}

function readListed(archive: Uint8Array, listing: ZipListing, options: ZipReadOptions): ZipContents {
  const { accept = () => true, maxTotalBytes = MAX_TOTAL_BYTES } = options;
  const contents: ZipContents = { members: [], skipped: [], refused: [], complete: listing.complete };
  let allowance = maxTotalBytes;
  for (const entry of listing.entries) {
    const { path } = entry;
    const name = baseName(path);
    if (isFolderOrHidden(name)) continue;
    if (!accept(name)) {
      contents.refused.push({ path, crc32: entry.crc32 });
      continue;
    }

    const refusal = refusalOf(entry, allowance);
    const bytes = refusal ? undefined : unpack(archive, entry);
    // Failures are charged too, or a directory full of lies about one stream would never end.
    if (!refusal) allowance -= bytes ? Math.max(bytes.length, entry.packedSize) : costOf(entry);
    if (!bytes) contents.skipped.push({ path, reason: refusal ?? 'damaged' });
    else if (bytes.length > 0) contents.members.push({ name, path, bytes, crc32: entry.crc32 });
  }
  return contents;
}

/** Every member whose size and checksum hold, and an account of the rest. Never throws. */
export function readZipArchive(archive: Uint8Array, options: ZipReadOptions = {}): ZipContents {
  const beginsWithPK = archive[0] === 0x50 && archive[1] === 0x4b;
  if (!beginsWithPK || archive.length < LOCAL_HEADER.size)
    return { members: [], skipped: [], refused: [], complete: false };

  const listed = readListed(archive, listCentralDirectory(archive), options);
  if (listed.members.length > 0) return listed;

  const walked = readListed(archive, listLocalHeaders(archive), options);
  if (walked.members.length === 0 && listed.complete) return listed;
  return { ...walked, members: walked.members.map(({ name, path, bytes }) => ({ name, path, bytes })) };
}

/** The readable members alone. */
export const extractZipArchive = async (archive: Uint8Array): Promise<ZipMember[]> => readZipArchive(archive).members;
