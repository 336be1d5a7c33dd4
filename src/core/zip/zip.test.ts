/*
 * Tests the ZIP writer and reader against each other and against fflate as an independent
 * implementation. Most cases take a sound archive of two members, then change a byte, cut the end
 * or lower the cap, and check what is read and what is reported as skipped.
 */
import fc from 'fast-check';
import { unzipSync, zipSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { decodeUtf8, encodeUtf8 } from '../text';
import { extractZipArchive, readZipArchive } from './read';
import { buildZipArchive } from './write';

const LAYER = encodeUtf8('X100Y100D03*\n'.repeat(200));
const twoLayers = (level: 0 | 6 = 6): Uint8Array => zipSync({ 'top.gtl': LAYER, 'bottom.gbl': LAYER }, { level });
/**
 * Without a comment the end record is the last 22 bytes and holds this offset at byte 16, hence 6
 * from the end.
 */
const directoryOffset = (archive: Uint8Array): number =>
  new DataView(archive.buffer).getUint32(archive.length - 6, true);
/**
 * Base names only, in archive order.
 */
const names = ({ members }: ReturnType<typeof readZipArchive>): string[] => members.map(({ name }) => name);

describe('ZIP archives', () => {
  it('writes what another reader reads, and reads it back without folders, hidden and empty files', async () => {
    // The CRC-32 of these nine digits is the well-known check value 0xcbf43926 expected below.
    const files = ['fab/µ.gtl', 'fab/', 'fab/.DS_Store'].map((name) => ({ name, bytes: encodeUtf8('123456789') }));
    const archive = buildZipArchive([...files, {}]);
    expect(Object.keys(unzipSync(archive))).toEqual(['fab/µ.gtl', 'fab/', 'fab/.DS_Store', 'file.bin']);
    expect(await extractZipArchive(archive)).toEqual([
      { name: 'µ.gtl', path: 'fab/µ.gtl', bytes: files[0].bytes, crc32: 0xcbf43926 },
    ]);
    expect(buildZipArchive()).toHaveLength(22);
  });

  // Bytes count from the start of the first central header, that of top.gtl. Byte 25 is the second
  // byte of the size: 2600 is 0x0a28, so zeroing it declares 40 and the content proves too long.
  it.each([
    ['encrypted', 8, 1],
    ['unsupported format', 10, 14],
    ['damaged', 16, 0x55],
    ['damaged', 25, 0],
  ])('names a member that is %s (directory byte %i) and reads the rest', (reason, field, value) => {
    const archive = twoLayers();
    archive[directoryOffset(archive) + field] = value;
    const contents = readZipArchive(archive);
    expect(contents.skipped).toEqual([{ path: 'top.gtl', reason }]);
    expect(names(contents)).toEqual(['bottom.gbl']);
  });

  it('salvages a cut archive through its local headers and says that it is incomplete', () => {
    const archive = twoLayers(0);
    // The cut takes the directory and the last 10 bytes of bottom.gbl, while top.gtl stays whole.
    const contents = readZipArchive(archive.subarray(0, directoryOffset(archive) - 10));
    expect(contents).toMatchObject({ skipped: [{ path: 'bottom.gbl', reason: 'damaged' }], complete: false });
    expect(decodeUtf8(contents.members[0].bytes)).toBe(decodeUtf8(LAYER));
  });

  it('stops at the total cap, to which unwanted members do not count', () => {
    // The first layer uses 2600 of 2601 bytes, which leaves 1 for the second.
    const maxTotalBytes = LAYER.length + 1;
    expect(readZipArchive(twoLayers(), { maxTotalBytes }).skipped).toEqual([
      { path: 'bottom.gbl', reason: 'too large' },
    ]);
    const filtered = readZipArchive(twoLayers(), { maxTotalBytes, accept: (name) => name.endsWith('.gbl') });
    expect([names(filtered), filtered.skipped]).toEqual([['bottom.gbl'], []]);
  });

  it('never throws or answers altered content, whichever byte is changed', () => {
    const intact = twoLayers();
    // An empty list passes too: losing a member is allowed, returning different content under it
    // is not.
    const holds = (at: number, value: number): boolean =>
      readZipArchive(intact.with(at, value)).members.every(({ bytes }) => decodeUtf8(bytes) === decodeUtf8(LAYER));
    fc.assert(fc.property(fc.nat(intact.length - 1), fc.nat(255), holds), { seed: 1, numRuns: 500 });
  });
});
