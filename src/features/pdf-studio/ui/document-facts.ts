/*
 * Turns a document's state into the short texts shown on the inspector card and in the size
 * readout. A document without bytes counts as not loaded, so it gets placeholders or an empty
 * string instead of a size.
 */
import type { Size } from '#core/geometry';
import { fixed, MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import { countPending, type StudioDocument } from '../document/state';

const KB = 1024;
const NONE = '—';

/**
 * The switch to MB comes at exactly 1,048,576 bytes; one byte less still reads "1024 KB", and
 * under 512 bytes rounds to "0 KB".
 */
const fileSize = (bytes: number): string =>
  bytes >= KB * KB ? `${fixed(bytes / KB / KB, 2)} MB` : `${Math.round(bytes / KB)} KB`;

/**
 * Takes points. A4 at 595×842 is 8.264×11.694 inches, which gives 210×297 mm (8.3×11.7").
 */
function pageSize({ width, height }: Size): string {
  const inches = [width / POINTS_PER_INCH, height / POINTS_PER_INCH];
  const inMillimetres = inches.map((side) => fixed(side * MM_PER_INCH, 0)).join('×');
  return `${inMillimetres} mm (${inches.map((side) => fixed(side, 1)).join('×')}")`;
}

/** Replies belong to their comment and are not counted. */
export const countThreads = ({ comments }: StudioDocument): number => comments.filter(({ irt }) => !irt).length;

export const sizeLine = ({ bytes, n }: StudioDocument): string =>
  bytes ? `${Math.round(bytes.length / KB)} KB · ${n} page${n === 1 ? '' : 's'}` : '';

/** What the inspector card says about a document. */
export function describeDocument(document: StudioDocument) {
  const { bytes, name, path, vp, n } = document;
  return {
    name: bytes ? name : 'No Document Loaded',
    place: bytes ? (path ?? 'In-Memory Studio Buffer') : 'Open or drop a PDF to inspect',
    pageSize: vp ? pageSize(vp) : NONE,
    pages: n,
    fileSize: bytes ? fileSize(bytes.length) : NONE,
    markups: countPending(document) + countThreads(document),
  };
}
