import { type PDFDict, PDFStream } from '@cantoo/pdf-lib';
import { decodeUtf8 } from '#core/text';
import { textOf, valueAt } from '#engines/pdf/objects';
import { streamBytes } from '#engines/pdf/page-content';
import { unescaped } from '#engines/pdf/pages/xmp';

function withoutFormat(text: string): string {
  const lines = text.replace(/\s+/g, ' ').replace(/<br\s*\/?>|<\/(p|div)>/g, '\n');
  return unescaped(lines.replace(/<[^>]*>/g, '').replace(/ ?\n ?/g, '\n')).trim();
}

/** What a comment says. Some programs write it as formatted text alone. */
export function wordsOf(comment: PDFDict): string {
  const plain = textOf(valueAt(comment, 'Contents'));
  const rich = valueAt(comment, 'RC');
  if (plain || !rich) return plain;
  return withoutFormat(rich instanceof PDFStream ? decodeUtf8(streamBytes(rich)) : textOf(rich));
}
