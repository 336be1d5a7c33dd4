/** What the resources of a page are, and which of them a content names. */
import { PDFDict, PDFName, type PDFObject, PDFStream } from '@cantoo/pdf-lib';
import { dictAt, textAt, valueAt } from './objects';
import { contentText } from './page-content';

/** Colour spaces are not among them: the default ones act without being named. */
export const NAMED_KINDS = ['XObject', 'Pattern', 'Font', 'Shading', 'ExtGState', 'Properties'];

/** The drawing instructions inside a form, a tiling pattern or a Type 3 font. */
export function contentOf(resource: PDFObject | undefined): PDFObject[] {
  if (resource instanceof PDFStream) return textAt(resource.dict, 'Subtype') === 'Image' ? [] : [resource];
  const glyphs = resource instanceof PDFDict ? dictAt(resource, 'CharProcs') : undefined;
  return glyphs?.keys().flatMap((name) => glyphs.lookup(name) ?? []) ?? [];
}

/** What using a resource draws. Without `resources` of its own it draws with those of its caller. */
export function drawingIn(resource: PDFObject | undefined): { content: PDFObject[]; resources?: PDFDict } {
  const softMask = resource instanceof PDFDict ? valueAt(dictAt(resource, 'SMask'), 'G') : undefined;
  const drawn = softMask ?? resource;
  const dict = drawn instanceof PDFStream ? drawn.dict : drawn;
  return { content: contentOf(drawn), resources: dict instanceof PDFDict ? dictAt(dict, 'Resources') : undefined };
}

/** Whatever looks like a name counts, and content that cannot be read may use anything: in doubt a resource stays. */
export function namesUsedBy(streams: readonly PDFObject[]): (name: PDFName) => boolean {
  try {
    const tokens = new Set(contentText(streams).match(/\/[^\s\0/[\]()<>{}%]*/g));
    const names = new Set([...tokens].map((token) => PDFName.of(token.slice(1))));
    return (name) => names.has(name) || name.asString().includes('#');
  } catch {
    return () => true;
  }
}
