/*
 * Runs the quick scan of the raw bytes and the full search by page over the same files, and
 * expects them to agree. Streams are spoiled in several ways, and put where a page can draw from:
 * its content, a form and a stamp.
 */
import { PDFDocument, PDFName } from '@cantoo/pdf-lib';
import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { pagesWithDamagedContent } from './damaged-pages';
import { mayHoldDamagedContent } from './damaged-streams';

const lines = Array.from({ length: 200 }, (_, i) => `${i} 0 m ${(i * 37) % 200} 200 l S`).join('\n');
const sound = zlibSync(new TextEncoder().encode(lines));
/**
 * Level 0 stores the bytes uncompressed, so a flipped one still unpacks without an error and shows
 * in the checksum alone.
 */
const stored = zlibSync(new TextEncoder().encode(lines), { level: 0 });
const withByteFlipped = (stream: Uint8Array, at: number) => stream.map((byte, i) => (i === at ? byte ^ 0x55 : byte));

/** A blank page, one with the stream as its content, one with it in a form, and one with it in a stamp. */
async function fileWith(stream: Uint8Array): Promise<Uint8Array> {
  // The blank page comes first, so a bad stream is expected on pages 2, 3 and 4.
  const document = await PDFDocument.create();
  const { context } = document;
  const add = (entries = {}) => context.register(context.stream(stream, { Filter: 'FlateDecode', ...entries }));
  document.addPage();
  document.addPage().node.set(PDFName.of('Contents'), add());
  document.addPage().node.setXObject(PDFName.of('Frame'), add({ Subtype: 'Form' }));
  const stamp = document.addPage().node;
  stamp.set(PDFName.of('Annots'), context.obj([{ Subtype: 'Stamp', AP: { N: add({ Subtype: 'Form' }) } }]));
  return document.save();
}

// The first four lose no content and must pass: two bytes of padding or a missing checksum of four
// bytes are forgiven. Flipping byte 0 spoils the header, and flipping byte 20 the compressed data
// itself.
test.each<[string, Uint8Array, number[]]>([
  ['sound', sound, []],
  ['empty', new Uint8Array(), []],
  ['padded', Uint8Array.of(...sound, 13, 10), []],
  ['without its checksum', sound.slice(0, -4), []],
  ['cut short', sound.slice(0, sound.length / 2), [2, 3, 4]],
  ['without a header', withByteFlipped(sound, 0), [2, 3, 4]],
  ['garbled', withByteFlipped(sound, 20), [2, 3, 4]],
  ['wrong only by its checksum', withByteFlipped(stored, 100), [2, 3, 4]],
])('finds the damaged pages when a stream is %s', async (_, stream, pages) => {
  const file = await fileWith(stream);
  expect(await mayHoldDamagedContent(file)).toBe(pages.length > 0);
  expect([...(await pagesWithDamagedContent(file))]).toEqual(pages);
});

test('looks under the text that a stream is written as', async () => {
  const document = await PDFDocument.create();
  const { context } = document;
  for (const stream of [sound, sound.slice(0, sound.length / 2)]) {
    // The closing bracket marks the end of hexadecimal data.
    const text = `${Buffer.from(stream).toString('hex')}>`;
    const content = context.stream(text, { Filter: ['ASCIIHexDecode', 'FlateDecode'] });
    document.addPage().node.set(PDFName.of('Contents'), context.register(content));
  }
  // The quick scan says yes to any stream written as text, so here the full search alone tells the
  // sound page 1 from the cut page 2.
  const file = await document.save();
  expect(await mayHoldDamagedContent(file)).toBe(true);
  expect([...(await pagesWithDamagedContent(file))]).toEqual([2]);
});
