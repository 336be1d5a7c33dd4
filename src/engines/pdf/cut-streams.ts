import { type PDFContext, PDFName, PDFNumber, PDFRawStream } from '@cantoo/pdf-lib';

/** Enough of a stream's end to find it again in the file. */
const TAIL_BYTES = 32;

function byteAfter(file: Uint8Array, tail: Uint8Array): number | undefined {
  for (let at = file.indexOf(tail[0]); at >= 0; at = file.indexOf(tail[0], at + 1)) {
    const next = file[at + tail.length];
    if ((next === 0x0d || next === 0x0a) && tail.every((byte, i) => file[at + i] === byte)) return next;
  }
  return undefined;
}

/**
 * Where a stream's length is an object of its own, the writer looks for "endstream" instead and drops the line end
 * before it. One compressed stream in 256 happens to end in such a byte, and would be saved without it.
 */
export function restoreCutStreams(context: PDFContext, file: Uint8Array): void {
  for (const [ref, stream] of context.enumerateIndirectObjects()) {
    if (!(stream instanceof PDFRawStream) || !stream.dict.has(PDFName.of('Filter'))) continue;
    const { contents, dict } = stream;
    const length = dict.lookup(PDFName.Length);
    if (!(length instanceof PDFNumber) || length.asNumber() !== contents.length + 1) continue;
    const last = byteAfter(file, contents.subarray(-TAIL_BYTES));
    if (last === undefined) continue;
    const whole = new Uint8Array(contents.length + 1).fill(last);
    whole.set(contents);
    context.assign(ref, PDFRawStream.of(dict, whole));
  }
}
