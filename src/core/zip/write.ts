/*
 * Builds a whole ZIP archive in memory, storing every member as it is. One pass over the files
 * collects each member's header, name and data, and alongside them its directory entry, which
 * needs the offset reached so far. The directory and the end record follow once all offsets are
 * known. Headers are lists of byte values that must add up to the sizes in the records module.
 */
import { joinBytes } from '../collections';
import { crc32 } from '../hash';
import { encodeUtf8 } from '../text';
import { CENTRAL_HEADER, END_RECORD, FLAG, LOCAL_HEADER, METHOD } from './records';

export interface ZipInput {
  name?: string;
  bytes?: Uint8Array;
}

const VERSION = 20;
const DOS_EPOCH_YEAR = 1980;

const u16 = (value: number): number[] => [value & 0xff, (value >>> 8) & 0xff];
const u32 = (value: number): number[] => [...u16(value), ...u16(value >>> 16)];
const zeros = (count: number): number[] => new Array<number>(count).fill(0);
const record = (...fields: number[][]): Uint8Array => Uint8Array.from(fields.flat());
const totalLength = (parts: Uint8Array[]): number => parts.reduce((sum, part) => sum + part.length, 0);

/**
 * Seconds are halved to fit five bits, so 13:45:30 packs as 13, 45, 15. Years before 1980 count as
 * 1980.
 */
function dosTimeAndDate(now: Date): number[] {
  const years = Math.max(0, now.getFullYear() - DOS_EPOCH_YEAR) & 0x7f;
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1);
  const date = (years << 9) | ((now.getMonth() + 1) << 5) | now.getDate();
  return [...u16(time), ...u16(date)];
}

/** The run of fields that the local and the central header have in common. */
function describeMember(name: Uint8Array, bytes: Uint8Array, stamp: number[]): number[] {
  const size = u32(bytes.length);
  const extraLength = u16(0);
  const how = [u16(VERSION), u16(FLAG.utf8Names), u16(METHOD.stored)];
  return [...how, stamp, u32(crc32(bytes)), size, size, u16(name.length), extraLength].flat();
}

/**
 * An archive of stored (uncompressed) members: at most 65,535 of them, and under 4 GiB in all. It ends in the comment.
 */
export function buildZipArchive(files: readonly ZipInput[] = [], comment = ''): Uint8Array {
  const stamp = dosTimeAndDate(new Date());
  const members: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const file of files) {
    const name = encodeUtf8(file.name || 'file.bin');
    const bytes = file.bytes ?? new Uint8Array();
    const description = describeMember(name, bytes, stamp);
    // Comment length, disk number and both attribute fields: 2 + 2 + 2 + 4 bytes, which bring the
    // central header to 46.
    const commentDiskAndAttributes = zeros(10);
    members.push(record(u32(LOCAL_HEADER.signature), description), name, bytes);
    directory.push(
      record(u32(CENTRAL_HEADER.signature), u16(VERSION), description, commentDiskAndAttributes, u32(offset)),
      name,
    );
    // Must equal the bytes just pushed to `members`, or later entries point to the wrong place.
    offset += LOCAL_HEADER.size + name.length + bytes.length;
  }
  const count = u16(files.length);
  const disks = zeros(4);
  // After the loop, `offset` is where the directory begins.
  const sizes = [u32(totalLength(directory)), u32(offset)];
  const closing = encodeUtf8(comment);
  const end = record(u32(END_RECORD.signature), disks, count, count, ...sizes, u16(closing.length));
  return joinBytes([...members, ...directory, end, closing]);
}
