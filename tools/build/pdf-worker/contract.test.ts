/** What the rest of the program relies on from the PDF renderer's worker as it is built. Run this first after an upgrade. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { deflateSync } from 'node:zlib';
import { PDFDocument, PDFName, PDFRef, StandardFonts } from '@cantoo/pdf-lib';
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { workerSource } from './index.ts';

const DECODERS = fileURLToPath(new URL('../../../node_modules/pdfjs-dist/wasm/', import.meta.url));
const folder = mkdtempSync(join(tmpdir(), 'orvane-worker-'));

beforeAll(async () => {
  const path = join(folder, 'worker.mjs');
  writeFileSync(path, workerSource());
  // The library takes a worker that is there already.
  const { limits } = await import(/* @vite-ignore */ pathToFileURL(path).href);
  limits.operations = 3000;
}, 60_000);
afterAll(() => rmSync(folder, { recursive: true }));

type Objects = (document: PDFDocument) => Record<string, PDFRef>;

async function pageOf(content: string | PDFRef, objects: Objects = () => ({})) {
  const document = await PDFDocument.create();
  const { context } = document;
  const { node } = document.addPage([600, 800]);
  for (const [name, object] of Object.entries(objects(document))) node.setXObject(PDFName.of(name), object);
  node.setFontDictionary(PDFName.of('F'), (await document.embedFont(StandardFonts.Helvetica)).ref);
  const Encoding = { BaseEncoding: 'WinAnsiEncoding', Differences: [97, 'afii57664', 'afii57665'] };
  const recognised = { Type: 'Font', Subtype: 'Type1', BaseFont: 'GlyphLessFont', Encoding };
  node.setFontDictionary(PDFName.of('R'), context.register(context.obj(recognised)));
  const stream = typeof content === 'string' ? context.register(context.stream(content)) : content;
  node.set(PDFName.of('Contents'), stream);
  const data = await document.save();
  const pdf = await getDocument({ data, verbosity: 0, maxImageSize: -1, wasmUrl: DECODERS }).promise;
  return pdf.getPage(1);
}

/** What the worker hands over for a page: the marks that it has filed, and the paths that it draws. */
async function drawn(...content: Parameters<typeof pageOf>) {
  const page = await pageOf(...content);
  const { fnArray, argsArray } = await page.getOperatorList();
  const paths: Float32Array[] = argsArray.flatMap((args, at) => (fnArray[at] === OPS.constructPath ? args[1] : []));
  const marks = [...page.objs].filter(([, object]) => object === null).map(([id]) => id.split('_')[0]);
  return { marks: [...new Set(marks)], paths, count: fnArray.length };
}

const image =
  (entries: object, bytes = new Uint8Array(4)): Objects =>
  ({ context }) => {
    const all = { Subtype: 'Image', Width: 32, Height: 8, BitsPerComponent: 8, ColorSpace: 'DeviceGray', ...entries };
    return { X: context.register(context.stream(bytes, all)) };
  };
const mask = { ImageMask: true, BitsPerComponent: 1, ColorSpace: undefined };
const brokenOff = deflateSync(Uint8Array.from({ length: 32 }, (_, at) => at * at)).subarray(0, 20);
const fax = { Filter: 'CCITTFaxDecode', BitsPerComponent: 1, DecodeParms: { K: -1, Columns: 32 } };

it.each<[mark: string | undefined, what: string, ...page: Parameters<typeof pageOf>]>([
  ['lost', 'a mask that cannot be decoded', '/X Do', image({ ...mask, Filter: 'JPXDecode' })],
  ['lost', 'a small inline image that cannot be decoded', 'BI /W 2/H 1/BPC 8/CS/G/F[/AHx/DCT] ID 0080> EI'],
  ['lost', 'a compressed mask that breaks off', '/X Do', image({ ...mask, Filter: 'FlateDecode' }, brokenOff)],
  ['short', 'half a JPEG', '/X Do', image({ Filter: 'DCTDecode' }, Uint8Array.of(255, 216, 255, 218, 1, 2))],
  // Each row of a fax that is like the one above it takes one bit.
  ['short', 'two of eight rows of a fax', '/X Do', image(fax, Uint8Array.of(0b11000000))],
  [undefined, 'a whole fax', '/X Do', image(fax, Uint8Array.of(0b11111111))],
  ['missing', 'a drawing that the file does not hold', '/X Do', () => ({ X: PDFRef.of(999) })],
  ['missing', 'content that the file does not hold', PDFRef.of(999)],
  ['cutout', 'what is cut out by letters of a missing font', 'BT /F 50 Tf 7 Tr 20 20 Td (12.5) Tj ET 0 0 9 9 re f'],
])('files as %s: %s', async (mark, _what, ...page) => {
  const { marks } = await drawn(...page);
  // An image that cannot be decoded is filed under its own name.
  expect(marks.filter((found) => found !== 'img')).toEqual(mark ? [mark] : []);
});

it.each([
  ['of a right count', 3],
  ['of a wrong count', 9],
])('gives a page that is missing from the file its number in a tree %s', async (_what, count) => {
  const document = await PDFDocument.create();
  const [, missing] = [100, 200, 300].map((width) => document.addPage([width, 100]).ref);
  document.catalog.Pages().set(PDFName.of('Count'), document.context.obj(count));
  document.context.delete(missing);
  const pdf = await getDocument({ data: await document.save(), verbosity: 0 }).promise;
  const widths = Array.from({ length: pdf.numPages }, (_, at) =>
    pdf.getPage(at + 1).then(
      ({ view }) => view[2],
      ({ message }) => message,
    ),
  );
  expect(await Promise.all(widths)).toEqual([100, 'It is missing from the file.', 300]);
});

it('ends forms that draw each other for ever', async () => {
  const { marks, count } = await drawn('/F9 Do', ({ context }) => {
    let form = context.register(context.stream('0 0 m 1 1 l S', { Subtype: 'Form', BBox: [0, 0, 9, 9] }));
    for (let level = 0; level < 9; level++) {
      const Resources = { XObject: { F: form } };
      form = context.register(context.stream('/F Do '.repeat(10), { Subtype: 'Form', BBox: [0, 0, 9, 9], Resources }));
    }
    return { F9: form };
  });
  expect(marks).toEqual(['endless']);
  expect(count).toBeLessThan(4000);
});

it('gives a dot a length and a filled line a width, and hands paths over in one piece of memory', async () => {
  const { paths } = await drawn('5 5 m 5 5 l S q 1 0 0 1 8000 0 cm 5 5 m 5 5 l S Q 2 0 0 2 0 0 cm 5 5 m 5 9 l f');
  const [dot, movedDot, line] = paths.map((path) => [...path]);
  expect(dot).toEqual([0, 5, 5, 1, 5 + 1 / 256, 5]);
  expect(Math.fround(movedDot[4] + 8000)).toBeGreaterThan(Math.fround(movedDot[1] + 8000));
  expect(line).toEqual([0, 4.9375, 5, 1, 5.0625, 5, 1, 5.0625, 9, 1, 4.9375, 9]);
  expect(new Set(paths.map(({ buffer }) => buffer)).size).toBe(1);
});

it.each<[what: string, content: string, texts: object[]]>([
  ['hidden texts', '/F 10 Tf 3 Tr (A) Tj 0 Tr 0 -50 Td (B) Tj', [{ isHidden: true }, { isHidden: false }]],
  ['cells that blanks set apart', '/F 10 Tf (12   34) Tj', [{ str: '12' }, { str: '34' }]],
  [
    'gaps within a text',
    '/F 10 Tf [(ONE) -300 (TWO)] TJ',
    [{ str: 'ONE TWO', gaps: [expect.objectContaining({ blank: 0, isApart: false })] }],
  ],
  ['letters that are set wider', '/F 10 Tf 1.5 Tc (WIDE TEXT) Tj', [{ str: 'WIDE TEXT', spacing: 1.5 }]],
  ['texts with a negative size', '/F -10 Tf (1 1) Tj', [{ width: expect.closeTo(13.9) }]],
  ['a micro sign', '/F 10 Tf (\\265m) Tj', [{ str: 'µm' }]],
  ['recognised words', '/R 10 Tf (AB ) Tj', [{ str: 'AB', isRecognised: true, width: 20.01 }]],
  ['recognised Hebrew', '/R 10 Tf (ab ) Tj', [{ str: 'אב' }]],
])('reads %s', async (_what, content, texts) => {
  const page = await pageOf(`BT 1 0 0 1 50 400 Tm ${content} ET`);
  const { items } = await page.getTextContent();
  expect(items.filter((item) => 'str' in item && item.str.trim())).toEqual(
    texts.map((text) => expect.objectContaining(text)),
  );
});

it('names fonts, and ends marked content where the file does', async () => {
  const page = await pageOf('BT /F 10 Tf /Span BMC (A) Tj ET BT 50 300 Td (B) Tj ET EMC');
  await page.getOperatorList();
  expect([...page.commonObjs].map(([, font]) => font.name)).toEqual(['Helvetica']);
  const { items } = await page.getTextContent({ includeMarkedContent: true });
  expect(items.findIndex((item) => 'type' in item && item.type === 'endMarkedContent')).toBe(items.length - 1);
});
