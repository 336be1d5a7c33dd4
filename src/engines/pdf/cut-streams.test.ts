/*
 * Checks that loading keeps a stream's last byte where that byte is itself a line end.
 */
import { PDFRawStream, PDFRef } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { loadPdf } from './load-save';

test.each([
  ['data\r', '\n'],
  ['data\n', ''],
  ['data', '\r\n'],
])('a stream of %j before a line end of %j is read whole', async (data, lineEnd) => {
  // The length is a reference to object 4, which brings on the cut: for "data" with a carriage
  // return it says 5, while 4 bytes were kept.
  const file = `%PDF-1.4
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [] /Count 0 >> endobj
3 0 obj << /Filter /FlateDecode /Length 4 0 R >> stream\n${data}${lineEnd}endstream endobj
4 0 obj ${data.length} endobj
trailer << /Root 1 0 R >>`;
  const stream = (await loadPdf(encodeUtf8(file))).context.lookup(PDFRef.of(3));
  expect(stream instanceof PDFRawStream && decodeUtf8(stream.contents)).toBe(data);
});
