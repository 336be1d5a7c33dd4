import { fnv1a } from '#core/hash';
import { roundTo } from '#core/numbers';
import type { LeftOut } from '../model/left-out';
import type { RecordCursor } from './records';

/** Handles and references to them, which a CAD program may number anew at every save. */
const HANDLE_CODES = [
  [5, 5],
  [102, 102],
  [320, 369],
  [390, 399],
  [480, 481],
  [1005, 1005],
];
const BLOCK_NAME = 2;
/** The pictures of these types are anonymous blocks, which are numbered anew as well. */
const DRAWN_BY_BLOCK = /^ACAD_TABLE$|DIMENSION$/;
const EXTERNAL_BLOCK = 4;
const FLAGS = 70;
const ATTACHMENT_TYPES = new Set(['IMAGEDEF', 'PDFDEFINITION', 'DWFDEFINITION', 'DGNDEFINITION']);

const COMPARED_DECIMALS = 6;

const isHandle = (code: number): boolean => HANDLE_CODES.some(([first, last]) => code >= first && code <= last);

const isReal = (code: number): boolean =>
  (code >= 10 && code < 60) ||
  (code >= 110 && code < 150) ||
  (code >= 210 && code < 240) ||
  (code >= 1010 && code < 1060);

/** Off is what a missing flag means, and later versions write flags that older ones lack. */
const isFlagOff = (record: RecordCursor, position: number): boolean => {
  const code = record.codeAt(position);
  return code >= 280 && code < 300 && record.numberAt(position) === 0;
};

/** Programs differ in the last digits of a number, and in how they write the exponent. */
const valueAt = (record: RecordCursor, position: number): string | number =>
  isReal(record.codeAt(position))
    ? roundTo(record.numberAt(position) ?? 0, COMPARED_DECIMALS)
    : record.textAt(position);

function fingerprintOf(record: RecordCursor, skippedCode?: number): number {
  const embedded = record.embedded();
  let hash = embedded ? fingerprintOf(embedded) : fnv1a(record.type);
  for (let position = 0; position < record.length; position++) {
    const code = record.codeAt(position);
    if (code === skippedCode || isHandle(code) || isFlagOff(record, position)) continue;
    hash = fnv1a(`${code}=${valueAt(record, position)}\n`, hash);
  }
  return hash;
}

export function noteUnread(record: RecordCursor, leftOut: LeftOut, kind: string): void {
  const hasBlock = DRAWN_BY_BLOCK.test(record.type);
  leftOut.unread.push({
    kind,
    fingerprint: fingerprintOf(record, hasBlock ? BLOCK_NAME : undefined),
    blockName: hasBlock ? record.name(BLOCK_NAME) : '',
  });
}

/** An entity that would be shown where the file does not put it. `content` is what could be read. */
export function noteMisplaced(leftOut: LeftOut, type: string, content = ''): void {
  leftOut.unread.push({ kind: `${type} with unreadable coordinates`, fingerprint: fnv1a(content), blockName: '' });
}

/** A block that stands for another file, which it names. Its flags also say whether that file was found. */
export function noteExternalReference(record: RecordCursor, leftOut: LeftOut): void {
  if ((record.flags() & EXTERNAL_BLOCK) === 0) return;
  leftOut.unread.push({ kind: 'external reference', fingerprint: fingerprintOf(record, FLAGS), blockName: '' });
}

/** For a record outside the entities. Since R2013 the body of a solid or region is kept in a section of its own. */
export function noteAttachment(record: RecordCursor, leftOut: LeftOut): void {
  if (record.type === 'SPATIAL_FILTER') noteUnread(record, leftOut, 'block clipping');
  const isSolidBody = record.type === 'ACDSRECORD' && record.name(2) === 'ASM_Data';
  if (!isSolidBody && !ATTACHMENT_TYPES.has(record.type)) return;
  // A sum, so that their order does not count.
  leftOut.attachmentFingerprint = (leftOut.attachmentFingerprint + fingerprintOf(record)) >>> 0;
}
