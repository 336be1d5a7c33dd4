import { decodeUtf8 } from '../text';
import { CENTRAL_HEADER, END_RECORD, FLAG, LOCAL_HEADER } from './records';

/** What the archive says about one member. None of it has been checked yet. */
export interface ZipEntry {
  path: string;
  flags: number;
  method: number;
  crc32: number;
  packedSize: number;
  size: number;
  /** Where the data begins; missing when there is no telling. */
  dataStart?: number;
}

export interface ZipListing {
  entries: ZipEntry[];
  /** False when there may be members that the listing does not name. */
  complete: boolean;
}

const LONGEST_COMMENT = 0xffff;

class Archive {
  private readonly view: DataView;

  constructor(readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  u16(at: number): number {
    return this.view.getUint16(at, true);
  }

  u32(at: number): number {
    return this.view.getUint32(at, true);
  }

  holds(record: { signature: number; size: number }, at: number): boolean {
    return at + record.size <= this.bytes.length && this.u32(at) === record.signature;
  }

  /** Both kinds of header hold these fields in the same order, from the flags on. */
  entry(flagsAt: number, nameAt: number): ZipEntry {
    return {
      path: decodeUtf8(this.bytes.subarray(nameAt, nameAt + this.u16(flagsAt + 20))),
      flags: this.u16(flagsAt),
      method: this.u16(flagsAt + 2),
      crc32: this.u32(flagsAt + 8),
      packedSize: this.u32(flagsAt + 12),
      size: this.u32(flagsAt + 16),
    };
  }

  /** The local name and extra field need not be as long as the central ones. */
  dataStart(localHeader: number): number {
    return localHeader + LOCAL_HEADER.size + this.u16(localHeader + 26) + this.u16(localHeader + 28);
  }
}

function findEndRecord(archive: Archive): number | undefined {
  const last = archive.bytes.length - END_RECORD.size;
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) {
    if (archive.holds(END_RECORD, at)) return at;
  }
  return undefined;
}

export function listCentralDirectory(bytes: Uint8Array): ZipListing {
  const archive = new Archive(bytes);
  const end = findEndRecord(archive);
  if (end === undefined) return { entries: [], complete: false };

  const count = archive.u16(end + 10);
  const entries: ZipEntry[] = [];
  let at = archive.u32(end + 16);
  while (entries.length < count && archive.holds(CENTRAL_HEADER, at)) {
    const localHeader = archive.u32(at + 42);
    const dataStart = archive.holds(LOCAL_HEADER, localHeader) ? archive.dataStart(localHeader) : undefined;
    entries.push({ ...archive.entry(at + 8, at + CENTRAL_HEADER.size), dataStart });
    at += CENTRAL_HEADER.size + archive.u16(at + 28) + archive.u16(at + 30) + archive.u16(at + 32);
  }
  return { entries, complete: entries.length === count };
}

/** For an archive whose directory is lost: walks from one local header to the next. */
export function listLocalHeaders(bytes: Uint8Array): ZipListing {
  const archive = new Archive(bytes);
  const entries: ZipEntry[] = [];
  let at = 0;
  while (archive.holds(LOCAL_HEADER, at)) {
    const entry = archive.entry(at + 6, at + LOCAL_HEADER.size);
    const dataStart = archive.dataStart(at);
    entries.push(entry.flags & FLAG.sizesFollowData ? entry : { ...entry, dataStart });
    at = dataStart + entry.packedSize;
  }
  return { entries, complete: archive.holds(CENTRAL_HEADER, at) };
}
