import { PDFDict, type PDFName, type PDFObject, PDFStream } from '@cantoo/pdf-lib';
import { dictAt, setEntries, textAt } from '../objects';
import { namesUsedBy } from '../shared-resources';

/** Colour spaces are not among them: the default ones act without being named. */
const NAMED_KINDS = ['XObject', 'Pattern', 'Font', 'Shading', 'ExtGState', 'Properties'];

/** The drawing instructions inside a form or a Type 3 font. */
export function contentOf(resource: PDFObject | undefined): PDFObject[] {
  if (resource instanceof PDFStream) return textAt(resource.dict, 'Subtype') === 'Image' ? [] : [resource];
  const glyphs = resource instanceof PDFDict ? dictAt(resource, 'CharProcs') : undefined;
  return glyphs?.keys().flatMap((name) => glyphs.lookup(name) ?? []) ?? [];
}

/** One without resources of its own draws with those of its caller. */
function borrowsResources(resource: PDFObject | undefined): boolean {
  const dict = resource instanceof PDFStream ? resource.dict : resource;
  return dict instanceof PDFDict && !dictAt(dict, 'Resources');
}

/** A copy of a resource table with only what `content` draws. Many writers give all pages one table. */
export function usedResources(resources: PDFDict, content: readonly PDFObject[]): PDFDict {
  const used = resources.clone();
  const tables = NAMED_KINDS.flatMap((kind) => {
    const offered = dictAt(resources, kind);
    if (!offered) return [];
    const kept = resources.context.obj({});
    setEntries(used, { [kind]: kept });
    return { offered, kept };
  });
  const readers: ((name: PDFName) => boolean)[] = [namesUsedBy(content)];
  for (const isUsed of readers) {
    for (const { offered, kept } of tables) {
      for (const [name, entry] of offered.entries()) {
        if (kept.has(name) || !isUsed(name)) continue;
        kept.set(name, entry);
        const resource = offered.lookup(name);
        const inner = borrowsResources(resource) ? contentOf(resource) : [];
        if (inner.length > 0) readers.push(namesUsedBy(inner));
      }
    }
  }
  return used;
}
