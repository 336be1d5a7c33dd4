import {
  decodePDFRawStream,
  PDFArray,
  PDFContentStream,
  PDFNull,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
} from '@cantoo/pdf-lib';
import { setEntries, writtenListAt } from './objects';

export function streamBytes(stream: PDFObject | undefined): Uint8Array {
  if (stream instanceof PDFContentStream) return stream.getUnencodedContents();
  return stream instanceof PDFRawStream ? decodePDFRawStream(stream).decode() : new Uint8Array();
}

/** Content streams as one text, a character to the byte. Throws on a stream that cannot be decoded. */
export const contentText = (streams: readonly (PDFObject | undefined)[]): string =>
  streams.map((stream) => new TextDecoder('latin1').decode(streamBytes(stream))).join('\n');

/** `from` is just after the opening parenthesis. */
export function endOfString(content: string, from: number): number {
  let at = from;
  for (let open = 1; open > 0 && at < content.length; at++) {
    if (content[at] === '\\') at++;
    else if (content[at] === '(') open++;
    else if (content[at] === ')') open--;
  }
  return at;
}

/** How many saved graphics states the content leaves open, and how many more it restores than it saved. */
function imbalanceOf(content: string): { open: number; excess: number } {
  // An inline image's data ends at the first EI that readable text follows; not every writer puts a blank before it.
  const tokens = /\(|%.*|(?<![^\s)\]>])(?:ID\s[\s\S]*?EI(?=\s[\s!-~]{8}|[\s!-~]{0,8}$)|[qQ](?![^\s/([<%]))/g;
  let open = 0;
  let excess = 0;
  for (let token = tokens.exec(content); token; token = tokens.exec(content)) {
    if (token[0] === '(') tokens.lastIndex = endOfString(content, tokens.lastIndex);
    else if (token[0] === 'q') open++;
    else if (token[0] === 'Q' && open > 0) open--;
    else if (token[0] === 'Q') excess++;
  }
  return { open, excess };
}

function readImbalance(page: PDFPage): { open: number; excess: number } {
  const contents = page.node.Contents();
  const streams = contents instanceof PDFArray ? contents.asArray().map((_, i) => contents.lookup(i)) : [contents];
  try {
    return imbalanceOf(contentText(streams));
  } catch {
    return { open: 0, excess: 0 };
  }
}

/**
 * Call before drawing onto a page from a file. The writer brackets the old content in one save and restore, which is
 * not enough where that content's own do not pair up: its scaling and clipping would then act on what is added.
 */
export function isolateContent(page: PDFPage): void {
  // Repeated pages may share one list of streams, and what is added to it would show on all of them.
  const streams = writtenListAt(page.node, 'Contents');
  // Some viewers show nothing of a page when one of its streams is missing.
  const present = streams.filter((stream) => (page.doc.context.lookup(stream) ?? PDFNull) !== PDFNull);
  if (streams.length > 0) setEntries(page.node, { Contents: present });
  const { open, excess } = readImbalance(page);
  if (open + excess === 0) return;
  const { context } = page.doc;
  const stream = (operators: string) => context.register(context.stream(operators));
  page.node.normalize();
  // Each restore gets a save of its own, in case of a miscount: some viewers stop drawing at a restore too many.
  page.node.wrapContentStreams(stream('q\n'.repeat(excess + open)), stream('Q\n'.repeat(open)));
}
